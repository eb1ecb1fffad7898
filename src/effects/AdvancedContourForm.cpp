// The window of the live contour.
#include "effects/AdvancedContour.h"
#include "effects/EffectForm.h"

namespace effects {

namespace {

QIcon CornerPicture(VGCorner corner) {
  const char* const contours[] = {
      "<path class='new' d='M60 8h80l16 16v32l-16 16h-80l-16-16v-32z'/>",
      "<rect class='new' x='44' y='8' width='112' height='64' rx='16'/>",
      "<rect class='new' x='44' y='8' width='112' height='64'/>"};
  return EffectPicture(std::string("<rect x='60' y='24' width='80' height='32'/>") +
                       contours[static_cast<int>(corner)]);
}

}  // namespace

class TFXContourFm : public EffectForm {
 public:
  explicit TFXContourFm(const IVGShape& /*selected*/) {
    auto rows = Group("Contour");
    picture_ = rows.Image("Picture", CornerPicture(contour_.corner), kPictureSize);
    rows.Choice("Corner", "Corners", kCorners, &contour_.corner);
    rows.Length("Offset", "Offset", &contour_.offset, {0.001, 10000});
    rows.Whole("Steps", "Steps", &contour_.steps, {1, 10});
    AddUnitsAndButtons(rows);
  }

  void Work(Progress&) override { ContourSelection(contour_); }
  void ValuesChanged() override { picture_->Show(CornerPicture(contour_.corner)); }

 private:
  ContourSettings contour_;
  Illustration* picture_;
};

void StartAdvancedContourEffect() { RunOnGroupedSelection<TFXContourFm>(); }

}  // namespace effects
