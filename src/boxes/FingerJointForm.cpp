#include "boxes/FingerJoint.h"
#include "bridge/HostState.h"
#include "bridge/WriteShapes.h"
#include "ui/Form.h"
#include "ui/Preview.h"
#include "ui/Settings.h"
#include "ui/TypedChoice.h"

namespace boxes {

class TFingerJointFm : public TForm {
 public:
  TFingerJointFm() : TForm("Finger joint box", {.keepsPlace = true, .size = {790, 702}}) {
    PreviewImage = Column().Fill("PreviewImage", new TZelkPreviewImage);
    Rows settings = Column();
    auto* pages = settings.Pages("Pages");
    AddSize(settings.Page(pages, "Simple box").Group("Size"));
    AddLid(settings.Page(pages, "Additional").Group("Lid options"));
    AddOptions(settings.Group("Options"));
    Action("ButtonApply", "Apply", [this] { Apply(); });
    ButtonOK = AddButton(OK);
    Buttons(Cancel);
  }

  // What a former window's tool makes useless is grey, or a kerf would be typed in vain.
  void Loaded() override {
    ButtonOK->hide();  // until there is something to draw
    SetTickedByHand(tool_, tool_->isChecked());
    ApplyRules();
  }

  // A box that is older than the numbers would not fit its sheet.
  bool Confirm() override {
    if (!GetHostState().HasDocument) return true;
    Apply();
    CreateShapeInDocument(shapes_);
    return true;
  }

 private:
  void AddSize(Rows size) {
    size.Length("SBWidth", "Width", &box_.width, {10, 10000});
    size.Length("SBHeight", "Height", &box_.height, {10, 10000});
    size.Length("SBDepth", "Depth", &box_.depth, {10, 10000});
    size.Check("SBInnerSize", "Inner size", &box_.innerSize);
    size.Whole("SBHorizontalDevides", "Horizontal dividers", &box_.dividers, {0, 10});
    size.Length("SBFingerWidth", "Finger width", &box_.fingerWidth, {0, 10000});
  }

  void AddLid(Rows lid) {
    lid.Check("SBWithoutCover", "Without cover", &box_.withoutCover);
    auto* sliding = lid.Check("SBSlidingLid", "Sliding lid", &box_.slidingLid);
    auto* groove =
        lid.Length("SBSlidingLidGrooveSize", "Groove size", &box_.grooveSize, {0.1, 10000});
    auto* hole = lid.Check("SBSlidingLidHole", "Hole in lid", &box_.lidHole);
    auto* holeSize = lid.Length("SBSlidingLidHoleSize", "Hole size", &box_.holeSize, {0.1, 10000});
    ChooseWhenTyped({groove, holeSize}, sliding);
    ChooseWhenTyped(holeSize, hole);
  }

  void AddOptions(Rows options) {
    options.Length("FMaterialThickness", "Material thickness", &box_.thickness, {0, 10000});
    tool_ = options.Check("FCompansate", "Compensate CNC tool diameter", &box_.compensatesTool);
    TypedChoice::KeepByHand(tool_);
    auto* toolDiameter =
        options.Length("FCompensateToolD", "Tool diameter", &box_.toolDiameter, {0, 100});
    options.Choice("FCompensateDirection", "Direction", {"Down", "Side"}, &box_.relief);
    auto* kerf = options.Check("FCompensateLaser", "Kerf compensation", &box_.compensatesKerf);
    auto* halfKerf =
        options.Length("FCompensateLaserToolD", "Kerf width/2", &box_.halfKerf, {0, 2});
    auto* locks = options.Check("FLockAdd", "Add lock", &box_.locks);
    auto* lockSize = options.Length("FLockSize", "Lock size", &box_.lockSize, {0, 2, 0.1});
    auto* overcut = options.Check("fOvercutEnable", "Overcut corners (without CNC compensation)",
                                  &box_.overcuts);
    auto* overcutSize =
        options.Length("fOvercutSize", "Overcut size", &box_.overcutSize, {0, 2, 0.1});
    options.Units("ecUnits", {"mm", "M", "inch", "cm"}, 2)->Extra({halfKerf}, 1);
    EnableWhen({kerf, halfKerf, overcut, overcutSize}, tool_, false);
    ChooseWhenTyped(toolDiameter, tool_);
    ChooseWhenTyped(lockSize, locks);
    AddBesideTool(kerf, halfKerf);
    AddBesideTool(overcut, overcutSize);
  }

  // They count only without the tool's compensation. No number takes that away, only a click.
  void AddBesideTool(QCheckBox* box, TZelkSpinEdit* size) {
    new TypedChoice(size, box, [this](double) {
      const bool tool = tool_->isChecked() && box_.toolDiameter > 0;
      return tool ? std::nullopt : std::optional(true);
    });
    connect(box, &QCheckBox::clicked, this, [this](bool ticked) {
      if (ticked && tool_->isChecked()) tool_->click();
    });
  }

  void Apply() {
    ButtonOK->show();
    shapes_ = GenerateBox(box_);
    PreviewImage->Replace(shapes_);
  }

  FingerBox box_;
  TZelkShapes shapes_;
  TZelkPreviewImage* PreviewImage;
  QCheckBox* tool_;
  QPushButton* ButtonOK;
};

void StartFingerJointBox(int) { TFingerJointFm().Run(); }

}  // namespace boxes
