// The window of the circle fill.
#include "bridge/Selection.h"
#include "effects/EffectForm.h"
#include "effects/circles/DrawCircles.h"

namespace effects {

class TFXCircleFillFm : public ApplyForm {
 public:
  explicit TFXCircleFillFm(TZelkShapes shapes)
      : ApplyForm("Effects", {.saveOn = SaveOn::kByHand}), filler_(std::move(shapes)) {
    auto rows = Group("Circles fill").Group("Options");
    rows.Length("CircleMin", "Minimum size", &fill_.minSize, {0.01, 1000});
    rows.Length("CircleMax", "Maximum size", &fill_.maxSize, {0.02, 1000});
    rows.Whole("CircleStep", "Step count", &fill_.steps, {2, 256});
    rows.Length("CircleDist", "Minimum distance", &fill_.distance, {0, 100});
    rows.Check("CircleIgnoreEdges", "Ignore edges", &fill_.ignoreEdges);
    rows.Check("CircleRandomStoneSize", "Always random size", &fill_.randomSize);
    rows.Units("ecUnits", kUnits, 2);
    Bar("ProgressBar1");
    AddApply("Button4");
    Buttons(OK.Named("Button2"));
    AddCancel("Button3", AfterCancel::kClose);
  }

  void Work(Progress& progress) override {
    SaveValues();
    DrawCircles(filler_, fill_, progress);
  }

 private:
  CircleFiller filler_;
  CircleFillSettings fill_;
};

void StartCircleFillEffect() {
  TZelkShapes shapes;
  if (RequireSelection() && ReadSelection(shapes)) TFXCircleFillFm(std::move(shapes)).Run();
}

}  // namespace effects
