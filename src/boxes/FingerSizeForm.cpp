// The window that changes the size of fingers. Its preview marks the sides that it has found.
#include "base/Rounding.h"
#include "boxes/FingerSize.h"
#include "boxes/LoadOutlinesForm.h"
#include "ui/Form.h"
#include "ui/Preview.h"

namespace boxes {

class TFingerJointChangeFingerFm : public TForm {
 public:
  explicit TFingerJointChangeFingerFm(TZelkShapes selected)
      : TForm("Finger joint size", {.keepsPlace = true, .size = {948, 569}}),
        SelectedShapes(std::move(selected)),
        WorkingShapes(PrepareWorkingShapes(SelectedShapes)) {
    PCC = Column().Fill("PCC", new TZelkPreviewImage);
    Rows options = Column().Group("Options");
    options.Length("OldFingerSize", "Old finder size", &oldSize_, {0.1, 1000});
    options.Length("NewFingerSize", "New finger size", &newSize_, {0.1, 1000});
    options.Button("HolesCreateButton", "Detect finder size", [this] { Detect(); });
    options.Check("AutoDetectFingerSize", "Autodetect finger size", &detects_);
    options.Check("LeaveOriginal", "Leave original", &leavesOriginal_);
    options.Units("ecUnits", {"mm", "M", "inch", "cm"}, 2);
    Action("ButtonApply", "Apply", [this] { Apply(); });
    Buttons(OK, Close.Named("ButtonCancel"));
  }

  void Loaded() override {
    PCC->Show(WorkingShapes, OwnPen);
    if (detects_) Detect();
  }

  bool Confirm() override {
    TZelkShapes shapes = WorkingShapes;
    if (!AgreesTo(ChangeFingerSize(shapes, oldSize_, newSize_))) return false;
    WriteChangedShapes(shapes, leavesOriginal_);
    return true;
  }

 private:
  static PreviewPen OwnPen(const TZelkOneShape& shape, const TZelkOnePath&) {
    return {PreviewColor(shape.Color), std::max(1, static_cast<int>(Round(shape.Color.Width)))};
  }
  static PenRule Pen(PreviewPen pen) {
    return [pen](const TZelkOneShape&, const TZelkOnePath&) { return pen; };
  }

  static bool AgreesTo(const ChangedOutlines& outlines) {
    if (outlines.changed > 0 && outlines.missed == 0) return true;
    const std::string what =
        outlines.missed > 0
            ? TranslateText(
                  "Outlines that would keep their old fingers or slots, and no longer fit:") +
                  " " + std::to_string(outlines.missed)
            : TranslateText("Nothing would change: check the old and the new finger size.");
    return ShowMessage(MessageKind::kQuestion, what + "\r" + TranslateText("Continue?"),
                       Buttons::kYesNo) == Answer::kYes;
  }

  void Detect() {
    const std::optional<double> size = DetectFingerSize(WorkingShapes);
    if (!size) return;
    oldSize_ = *size;
    ShowVariables();
    TZelkShapes found;
    for (const TZelkOneSegment& side : FingerSides(WorkingShapes, *size)) {
      found.AddShapeLine(side.StartNode, side.EndNode);
    }
    PCC->Replace(WorkingShapes, OwnPen);
    PCC->Add(found, Pen({{224, 0, 0}, 4}));
  }

  // The old outlines lie behind the new ones, in grey.
  void Apply() {
    TZelkShapes changed = WorkingShapes;
    ChangeFingerSize(changed, oldSize_, newSize_);
    PCC->Replace(SelectedShapes, Pen({{221, 221, 221}}));
    PCC->Add(changed, OwnPen);
  }

  const TZelkShapes SelectedShapes, WorkingShapes;
  double oldSize_ = 5, newSize_ = 5;
  bool detects_ = true, leavesOriginal_ = false;
  TZelkPreviewImage* PCC;
};

void StartFingerJointSize(int) {
  if (auto shapes = LoadOutlines()) TFingerJointChangeFingerFm(std::move(*shapes)).Run();
}

}  // namespace boxes
