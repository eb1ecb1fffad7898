#include "effects/circles/DrawCircles.h"

#include <algorithm>

#include "base/Message.h"
#include "effects/EffectJob.h"

namespace effects {

TInputCircles BuildCircleSizeTable(const CircleFillSettings& settings) {
  constexpr double kLeastSize = 0.1;  // mm
  const double low = std::max(std::min(settings.minSize, settings.maxSize), kLeastSize) / 2;
  const double high = std::max({settings.minSize, settings.maxSize, kLeastSize}) / 2;
  TInputCircles request{{}, settings.distance, settings.ignoreEdges, settings.randomSize};
  for (int i = 0; i < settings.steps; ++i) {
    request.Circle.push_back({i, low + (high - low) / settings.steps * (i + 1)});
  }
  return request;
}

void DrawCircles(CircleFiller& filler, const CircleFillSettings& settings, Progress& progress) {
  const TOutputCircles circles = filler.FillCircles(BuildCircleSizeTable(settings), progress);
  if (progress.Stopped()) return;
  if (circles.empty()) Refuse("No circle fits into the selected shapes.");
  EffectJob job;
  const IVGLayer layer = ActiveDocument().ActiveLayer();
  for (const TOneOutputCircle& circle : circles) {
    if (!progress.Step(1)) return job.TakeBack();
    layer.CreateEllipse(circle.x, circle.y, circle.R, circle.R);
  }
}

}  // namespace effects
