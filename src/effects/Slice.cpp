#include "effects/Slice.h"

#include <cmath>

#include "base/Message.h"
#include "base/Rounding.h"
#include "base/Texts.h"
#include "bridge/WriteShapes.h"
#include "effects/EffectJob.h"

namespace effects {

namespace {

constexpr double kOverhang = 1;  // mm by which the gaps reach beyond the shapes

double SumOfPowers(double factor, int count) {
  double sum = 0;
  for (int k = 0; k < count; ++k) sum += std::pow(factor, k);
  return sum;
}

TZelkOneCurve GapsOver(const TRectDbl& box, const SliceSettings& settings) {
  const bool horizontal = settings.direction == SliceDirection::kHorizontal;
  const double strips = settings.firstWidth * SumOfPowers(settings.stripGrowth, settings.count);
  const double room = horizontal ? box.Height() : box.Width();
  if (!Fits(strips, room)) Refuse(texts::kBadParameters);
  const double firstGap = (room - strips) / SumOfPowers(settings.gapGrowth, settings.count - 1);
  const TRectDbl reach = Widened(box, kOverhang);
  TZelkOneCurve gaps;
  double to = horizontal ? box.Bottom : box.Left;
  for (int k = 0; k < settings.count - 1; ++k) {
    const double from = to + settings.firstWidth * std::pow(settings.stripGrowth, k);
    to = from + firstGap * std::pow(settings.gapGrowth, k);
    if (to - from < kSameNode) continue;  // The drawing can't hold so thin a gap.
    if (horizontal) {
      gaps.AddPathRectangle({reach.Left, from}, {reach.Right, to});
    } else {
      gaps.AddPathRectangle({from, reach.Bottom}, {to, reach.Top});
    }
  }
  return gaps;
}

}  // namespace

void Slice(const IVGShape& source, const SliceSettings& settings) {
  const EffectJob job;
  const TZelkOneCurve gaps = GapsOver(source.Box(), settings);
  if (!gaps.HasPath()) return;
  const IVGShape cutter = ActiveDocument().ActiveLayer().CreateCurve(CurveOf(gaps));
  if (!source.Trim(cutter, VGKeep::None)) Refuse(texts::kBadParameters);
}

}  // namespace effects
