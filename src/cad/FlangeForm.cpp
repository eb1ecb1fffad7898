#include "bridge/HostState.h"
#include "bridge/Selection.h"
#include "cad/Common.h"
#include "cad/Flange.h"
#include "cad/Launchers.h"
#include "ui/Form.h"
#include "ui/Preview.h"

namespace cad {

class TCAD2020FlangeFm : public TForm {
 public:
  explicit TCAD2020FlangeFm(TZelkShapes outlines)
      : TForm("Flange", {.saveOn = SaveOn::kOk, .size = {790, 381}}),
        outlines_(std::move(outlines)) {
    PreviewImage = Column().Fill("PreviewImage", new TZelkPreviewImage);
    auto options = Column().Group("Options");
    options.Length("FlangeDepth", "Depth", &settings_.depth, {0, 1000});
    options.Length("FlangeGap", "Gap", &settings_.gap, {0, 1000});
    options.Length("FlangeTolerance", "Tolerance", &settings_.tolerance, {0.5, 50});
    options.Check("FlangeRollover", "Rollover", &settings_.rollover);
    options.Whole("FlangeIncreaseAngle", "Increase angle", &settings_.increaseAngle, {-10, 10});
    options.Check("FlangeMove", "Move result", &settings_.moveResult);
    options.Units("ecUnits", {"mm", "M", "inch", "cm"}, 1);
    options.Note("Note: each segment will be processed separately.")->setObjectName("Memo1");
    Action("ButtonApply", "Apply", [this] { ShowStrips(); });
    Buttons(OK, Cancel);
    PreviewImage->Show(outlines_);
  }

  bool Confirm() override {
    WriteFlangeStrips(outlines_, settings_);
    return true;
  }

 private:
  void ShowStrips() {
    PreviewImage->Replace(outlines_);
    PreviewImage->Add(BuildFlangeStrips(outlines_, settings_));
    if (std::exchange(firstPreview_, false)) PreviewImage->Fit();
  }

  const TZelkShapes outlines_;
  FlangeSettings settings_;
  bool firstPreview_ = true;
  TZelkPreviewImage* PreviewImage;
};

void RunFlangeTool() {
  TZelkShapes outlines;
  if (!ReadSelection(outlines)) return;
  if (!AllPathsClosed(outlines)) Refuse(texts::kPathsMustBeClosed);
  outlines.FixDirections(false);
  TCAD2020FlangeFm(std::move(outlines)).Run();
}

}  // namespace cad
