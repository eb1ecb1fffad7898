#include "effects/AdvancedContour.h"

#include "base/Message.h"
#include "base/Texts.h"
#include "effects/EffectJob.h"

namespace effects {

void ContourSelection(const ContourSettings& settings) {
  const EffectJob job({.batch = false, .redraw = false});
  const IVGShape group = ActiveDocument().Selection().Group();
  const IVGColor red = IVGColor::Rgb(255, 0, 0), white = IVGColor::Rgb(255, 255, 255);
  const std::optional<IVGShape> contour = group.AddContour(
      VGSide::Outside, settings.offset, settings.corner, settings.steps, red, white);
  if (!contour) Refuse(texts::kPathsMustBeClosed);
}

}  // namespace effects
