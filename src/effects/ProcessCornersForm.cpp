// The window that rounds, scallops or chamfers corners.
#include "base/Texts.h"
#include "effects/EffectForm.h"
#include "effects/ProcessCorners.h"

namespace effects {

namespace {

constexpr std::string_view kMethodsPicture =
    "<path d='M6 70V40M32 14h12M56 70V40M82 14h12M106 70V40M132 14h12M156 70V54M174 14h20'/>"
    "<path class='new' d='M6 40a26 26 0 0 1 26-26M56 40a26 26 0 0 0 26-26M106 40l26-26"
    "M156 54l18-40'/>"
    "<g stroke='none' fill='currentColor' font-family='sans-serif' font-size='16'>"
    "<text x='26' y='66'>1</text><text x='76' y='66'>2</text>"
    "<text x='126' y='66'>3</text><text x='176' y='66'>4</text></g>";

}  // namespace

class TFXFilletFm : public EffectForm {
 public:
  TFXFilletFm() {
    auto rows = Group("Process corners");
    rows.Image("Picture", EffectPicture(kMethodsPicture), kPictureSize);
    rows.Choice("Method", "Method", {"1. Fillet", "2. Scallop", "3. Chamfer", "4. Chamfer adv"},
                &corners_.method);
    rows.Length("Radius", "Radius", &corners_.radius, {0, 1000});
    rows.Length("Radius2", "Radius 2", &corners_.radius2, {0, 1000});
    oneNode_ = rows.Check("OneNode", "Select one node.", &corners_.oneNode);
    On(oneNode_, [this] { SetStored(oneNode_, true); });
    AddUnitsAndButtons(rows);
  }

  // The tick of an earlier job would leave these curves as they are. It stays stored for others.
  void Loaded() override {
    if (HasSelectedNode(curves_)) return;
    SetStored(oneNode_, false);
    oneNode_->setChecked(false);
  }

  void Work(Progress&) override { ProcessCorners(curves_, corners_); }

 private:
  IVGShapeRange curves_ = ActiveDocument().Selection();
  CornerSettings corners_;
  QCheckBox* oneNode_;
};

void StartProcessCornersEffect() {
  if (!RequireSelection()) return;
  if (RequireCurves({texts::kConvertToCurves, texts::kNoGroups})) TFXFilletFm().Run();
}

}  // namespace effects
