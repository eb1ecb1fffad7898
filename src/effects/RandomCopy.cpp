#include "effects/RandomCopy.h"

#include "base/Random.h"
#include "bridge/LineWidths.h"
#include "effects/EffectJob.h"

namespace effects {

namespace {

double RandomOffset(double reach) {
  constexpr double kSteps = 1000;  // in a millimetre
  return Random(static_cast<int>(2 * kSteps * reach)) / kSteps - reach;
}

}  // namespace

void RandomCopy(const IVGShape& source, const RandomCopySettings& settings, Progress& progress) {
  EffectJob job(VGReferencePoint::Centre);
  for (int i = 0; i < settings.count; ++i) {
    if (!progress.Step(static_cast<double>(i) / settings.count)) return job.TakeBack();
    // All four numbers are drawn in any case, so that the options don't change the places.
    const double dx = RandomOffset(settings.reachX);
    const double dy = RandomOffset(settings.reachY);
    const double factor = (50 + Random(100)) / 100.0;
    const int degrees = Random(360);
    const IVGShape copy = source.Duplicate(dx, dy);
    if (settings.scale) {
      copy.Scale(factor, factor);
      ScaleOutlines(IVGShapeRange({copy}), factor);
    }
    if (settings.rotate) copy.SetRotation(degrees);
  }
}

}  // namespace effects
