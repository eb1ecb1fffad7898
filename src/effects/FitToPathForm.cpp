// The window that places shapes along a curve. Its Apply places them once and closes it.
#include "base/Translate.h"
#include "effects/EffectForm.h"
#include "effects/FitToPath.h"
#include "ui/TypedChoice.h"

namespace effects {

class TFX11_AlongCurveFm : public OneRunForm {
 public:
  TFX11_AlongCurveFm() : OneRunForm("Effects") {
    auto rows = Group("Parameters");
    auto* distribute =
        rows.Choice("FDistribute", "Distribute", {"center", "spacing"}, &fit_.distribution);
    rows.Check("FUseRotationCenter", "Use rotation center", &fit_.useRotationCentre);
    rows.Choice("FRotate", "Rotate", {"no", "along curve", "random"}, &fit_.rotation);
    auto distance = rows.Row();
    auto* way = distance.Choice("FDistanceCB", "Distance", {"Auto", "Set"}, &fit_.distance);
    auto* value = distance.Length("FDistanceValue", {}, &fit_.distanceValue, {0, 10000});
    new TypedChoice(value, way, static_cast<int>(FitDistance::kSet));
    // It means edge to edge: all centres in one place are of no use.
    new TypedChoice(value, distribute, static_cast<int>(Distribution::kGaps),
                    [](double typed) { return typed == 0; });
    rows.Units("ecUnits", kUnits, 2);
    AddBarAndApply("ButtonOK");
  }

  void Work(Progress& progress) override { FitToPath(fit_, progress); }

 private:
  FitSettings fit_;
};

void StartFitToPathEffect() {
  if (!RequireSelection({.least = 2})) return;
  if (ActiveDocument().Selection().Shape(1).Type() != VGShapeType::Curve) {
    return ShowError(TranslateText("Last selected shape must be simple curve!"));
  }
  TFX11_AlongCurveFm().Run();
}

}  // namespace effects
