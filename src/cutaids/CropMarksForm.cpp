#include "bridge/HostState.h"
#include "cutaids/CropMarkRowsForm.h"
#include "ui/Form.h"

namespace cutaids {

namespace {

// Marks look largest round small work, but two methods need room for them.
TRectDbl SampleWork(CropMethod method) {
  if (method == CropMethod::kVersa) return {0, 12, 50, 0};
  if (method == CropMethod::kContourCutting) return {0, 32, 32, 0};
  return {0, 12, 12, 0};
}

TZelkOneCurve MarksSample(int item) {
  const auto method = static_cast<CropMethod>(item);
  TZelkOneCurve sample;
  for (const CropMarkGroup& marks : CropMarksRound(SampleWork(method), {.method = method})) {
    for (const CropMark& mark : marks) {
      for (TZelkOnePath path : mark.curve.Path) {
        if (mark.outline == 0) path.Color.Fill = 0;
        sample.AddPath(path);
      }
    }
  }
  return sample;
}

}  // namespace

class TCropMarks2014Fm : public TForm {
 public:
  TCropMarks2014Fm() : TForm("Create simple cropmarks") {
    auto* method = Choice("Method", {.title = "Method", .picture = 28, .sample = MarksSample},
                          kCropMethodNames, &marks_.method);
    auto options = Group("Options");
    auto* width = AddCropMarkRows(*this, options, method, marks_);
    options.Choice("ProcessEach", "Process each", {"Selection", "Shape"}, &eachShape_);
    options.Units("ecUnits", {"mm", "M", "inch", "cm"}, 1)->Extra({width}, 2);
    Buttons(OK.Named("Button1"));
  }

  bool Confirm() override {
    MarkSelection(marks_, eachShape_);
    return true;
  }

 private:
  CropMarkSettings marks_;
  bool eachShape_ = false;
};

void StartCropMarks(int) {
  if (RequireSelection()) TCropMarks2014Fm().Run();
}

}  // namespace cutaids
