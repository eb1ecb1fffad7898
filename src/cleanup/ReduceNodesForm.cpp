// Takes superfluous nodes out of the selected curves.
#include <QPlainTextEdit>

#include "base/Translate.h"
#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"
#include "ui/Form.h"
#include "ui/WaitForm.h"

namespace cleanup {

namespace {

// Returns how many shapes were passed over.
int ReduceSelectedCurves(double tolerance, Progress& progress) {
  DocumentJob job;
  const IVGShapeRange shapes = ActiveDocument().Selection();
  int lost = 0, done = 0;
  for (const IVGShape& shape : shapes) {
    if (!progress.Step(static_cast<double>(done++) / shapes.Count())) {
      job.TakeBack();
      return 0;
    }
    try {
      shape.Curve().ReduceNodes(tolerance);
    } catch (const HostError&) {  // Whatever is no curve refuses too.
      ++lost;
    }
  }
  if (lost == shapes.Count()) job.TakeBack();
  return lost;
}

}  // namespace

class TReduceNodes2014Fm : public TForm {
 public:
  TReduceNodes2014Fm() : TForm("Reduce nodes") {
    auto parameters = Group("Parameters");
    parameters.Length("Tolerance", "Tolerance", &tolerance_, {0, 100});
    parameters.Units("ecUnits", {"mm", "M", "inch", "cm"}, 2);
    QPlainTextEdit* notes = Memo("Memo1", {}, &notes_, {.lines = 5});
    QPalette readable = notes->palette();
    readable.setColor(QPalette::Text, readable.color(QPalette::Active, QPalette::Text));
    notes->setPalette(readable);
    notes->setEnabled(false);
    Buttons(OK);
  }

  bool Confirm() override {
    int lost = 0;
    const bool worked = RunStoppable("Reduce nodes", [&](Progress& progress) {
      lost = ReduceSelectedCurves(tolerance_, progress);
    });
    if (lost > 0) {
      ShowError(TranslateText("Lost shapes:") + " " + std::to_string(lost) + "\r" +
                TranslateText(texts::kUngroupAndConvert));
    }
    return worked;
  }

 private:
  double tolerance_ = 0.01;
  std::string notes_ = TranslateText("Note: this function will process ONLY simple curves.") +
                       "\n" + TranslateText(texts::kUngroupAndConvert);
};

void StartReduceNodes(int) {
  if (RequireSelection()) TReduceNodes2014Fm().Run();
}

}  // namespace cleanup
