// The window of the magic trim. Its Apply trims once and closes it.
#include "effects/EffectForm.h"
#include "effects/MagicTrim.h"

namespace effects {

namespace {

constexpr std::string_view kTrimPicture =
    "<circle cx='140' cy='40' r='30'/>"
    "<path class='new' d='M113 16.2a30 30 0 1 0 0 47.6a36 36 0 0 1 0-47.6z"
    "M68 16.2a30 30 0 1 0 0 47.6a36 36 0 0 1 0-47.6z'/>";

}  // namespace

class TFXTrimFm : public OneRunForm {
 public:
  TFXTrimFm() : OneRunForm("") {
    Group("Magic trim").Image("Picture", EffectPicture(kTrimPicture), kPictureSize);
    auto overlap = Group("Overlap");
    overlap.Choice("Method", "Method", {"Outside", "Inside"}, &trim_.method);
    overlap.Choice("Corner", "Angles", kCorners, &trim_.corner);
    overlap.Length("Offset", "Offset", &trim_.offset, {0, 10000});
    overlap.Units("esUnits", kUnits, 2);
    AddBarAndApply("Button1");
    Buttons(Close.Named("Button2"));
  }

  void Work(Progress& progress) override { MagicTrim(trim_, progress); }

 private:
  TrimSettings trim_;
};

void StartMagicTrimEffect() {
  if (RequireSelection({.least = 2})) TFXTrimFm().Run();
}

}  // namespace effects
