// The window of the finger joints along shapes.
#include "boxes/LoadOutlinesForm.h"
#include "boxes/walls/FingerShape.h"
#include "bridge/WriteShapes.h"
#include "ui/Form.h"
#include "ui/Preview.h"

namespace boxes {

class TFingerJointShapeFm : public TForm {
 public:
  explicit TFingerJointShapeFm(TZelkShapes loaded)
      : TForm("Finger joint shape", {.keepsPlace = true, .size = {790, 595}}),
        floors_(std::move(loaded)) {
    PreviewImage = Column().Fill("PreviewImage", new TZelkPreviewImage);
    AddOptions(Column().Group("Options"));
    Action("ButtonApply", "Apply", [this] { Apply(); });
    ButtonOK = AddButton(OK);
    Buttons(Cancel);
  }

  void Loaded() override {
    floors_ = RegroupShapes(std::move(floors_), options_.keepShapes);
    ShowFloorsAlone();
  }

  // Walls that are older than the numbers would not fit their sheet.
  bool Confirm() override {
    Apply();
    CreateShapeInDocument(result_);
    return true;
  }

 private:
  void AddOptions(Rows rows) {
    rows.Length("FMaterialWidth", "Material width", &options_.thickness, {1, 60});
    rows.Length("FDepth", "Depth", &options_.depth, {10, 10000});
    rows.Check("FLockDepth", "Add lock to depth", &options_.locks);
    auto* slots = rows.Check("FSlots", "Create slots", &options_.reliefCuts);
    auto* cuts = rows.Whole("FSplineCount", "Spline count", &options_.cutsPerQuarter, {1, 4});
    auto* dashes = rows.Whole("FDashCount", "Dash count", &options_.dashes, {1, 4});
    auto* gap = rows.Length("FDashBetween", "Between dashes", &options_.dashGap, {0.5, 1000});
    EnableWhen({cuts, dashes, gap}, slots);
    rows.Check("FFingers", "Create fingers", &options_.fingers);
    rows.Length("FMinFinger", "Minimum finger", &options_.minFinger, {3, 1000});
    rows.Length("FMaxFinger", "Maximum finger", &options_.maxFinger, {3, 1000});
    rows.Whole("FBending", "Bending compensation, %", &options_.bendingPercent, {0, 100});
    rows.Check("FSeparateFingers", "Separate fingers", &options_.separateFingers);
    rows.Number("FTHAngle", "Min. angle to process", &options_.cornerAngle, {5, 180});
    rows.Check("FProcessCorners", "Process corners", &options_.processCorners);
    rows.Check("FLockOrder", "Do not change order (restart function)", &options_.keepShapes);
    rows.Check("FLegend", "Add legend", &options_.legend);
    rows.Units("ecUnits", {"mm", "M", "inch", "cm"}, 2);
  }

  void ShowFloorsAlone() {
    ButtonOK->hide();
    PreviewImage->Show(floors_);
  }

  void Apply() {
    if (!options_.Valid()) Refuse(texts::kBadParameters);
    try {
      result_ = GenerateFingerJoints(floors_, options_);
    } catch (...) {
      ShowFloorsAlone();
      throw;
    }
    PreviewImage->Shapes.clear();
    PreviewImage->Add(floors_);
    PreviewImage->Add(result_);
    if (ButtonOK->isHidden()) PreviewImage->Fit();
    ButtonOK->show();
  }

  FingerShapeOptions options_;
  TZelkShapes floors_, result_;
  TZelkPreviewImage* PreviewImage;
  QPushButton* ButtonOK;
};

void StartFingerJointShape(int) {
  std::optional<TZelkShapes> shapes = LoadOutlines();
  if (!shapes) return;
  if (ConvertedShapeCount > 0) Warn(texts::kWasConverted);
  TFingerJointShapeFm(std::move(*shapes)).Run();
}

}  // namespace boxes
