// The window that scatters copies of the selection.
#include "effects/EffectForm.h"
#include "effects/RandomCopy.h"

namespace effects {

namespace {

constexpr std::string_view kScatterPicture =
    "<circle cx='100' cy='40' r='12'/>"
    "<circle class='new' cx='26' cy='24' r='16'/><circle class='new' cx='62' cy='58' r='9'/>"
    "<circle class='new' cx='72' cy='16' r='6'/><circle class='new' cx='140' cy='56' r='17'/>"
    "<circle class='new' cx='134' cy='16' r='8'/><circle class='new' cx='178' cy='28' r='11'/>";

}  // namespace

class TFXMultFm : public EffectForm {
 public:
  explicit TFXMultFm(const IVGShape& source) : EffectSourceShape(source) {
    Group("Random copy").Image("Picture", EffectPicture(kScatterPicture), kPictureSize);
    auto options = Group("Options");
    options.Whole("Quantity", "Count", &copies_.count, {1, 1000});
    options.Length("DX", "Area width", &copies_.reachX, {0, 10000});
    options.Length("DY", "Area height", &copies_.reachY, {0, 10000});
    options.Check("Scale", "Scale", &copies_.scale);
    options.Check("Rotate", "Rotate", &copies_.rotate);
    AddUnitsAndButtons(options);
  }

  void Work(Progress& progress) override { RandomCopy(EffectSourceShape, copies_, progress); }

 private:
  IVGShape EffectSourceShape;
  RandomCopySettings copies_;
};

void StartRandomCopyEffect() { RunOnGroupedSelection<TFXMultFm>(); }

}  // namespace effects
