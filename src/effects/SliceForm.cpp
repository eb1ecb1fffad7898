// The window that cuts shapes into strips.
#include "effects/EffectForm.h"
#include "effects/Slice.h"

namespace effects {

namespace {

constexpr std::string_view kSlicePicture =
    "<path d='M24 8h56v64h-56z'/>"
    "<path class='new' d='M120 8h56v22h-56zM120 38h56v12h-56zM120 58h56v5h-56zM120 71h56v1h-56z'/>";

}  // namespace

class TFXSliceFm : public EffectForm {
 public:
  explicit TFXSliceFm(const IVGShape& source) : EffectSourceShape(source) {
    constexpr Range kGrowths{0.2, 5, 0.1};
    auto slice = Group("Slice");
    slice.Image("Picture", EffectPicture(kSlicePicture), kPictureSize);
    slice.Choice("Variant", "Method", {"Horizontal", "Vertical"}, &slice_.direction);
    auto strips = Group("Lines");
    strips.Whole("Quantity", "Count", &slice_.count, {2, 100});
    strips.Length("LWidth", "Width", &slice_.firstWidth, {0.001, 1000});
    strips.Number("LAcs", "Acceleration", &slice_.stripGrowth, kGrowths);
    Group("Spaces").Number("SAcs", "Acceleration", &slice_.gapGrowth, kGrowths);
    AddUnitsAndButtons(Group(""));
  }

  void Work(Progress&) override { Slice(EffectSourceShape, slice_); }

 private:
  IVGShape EffectSourceShape;
  SliceSettings slice_;
};

void StartSliceEffect() { RunOnGroupedSelection<TFXSliceFm>(); }

}  // namespace effects
