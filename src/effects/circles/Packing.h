// Packs circles into shapes by trying random points: each gets the largest size that fits there.
#pragma once

#include <optional>

#include "base/Progress.h"
#include "effects/CircleFill.h"
#include "effects/circles/Regions.h"

namespace effects {

// The first run prepares the regions of the shapes; later runs only pack them anew.
class CircleFiller {
 public:
  explicit CircleFiller(TZelkShapes shapes) : FillShapes(std::move(shapes)) {}

  // Region by region, in the order of placing. A run that is stopped gives no circles.
  TOutputCircles FillCircles(const TInputCircles& request, Progress& progress);

 private:
  void Prepare(double smallestRadius, Progress& progress);

  TZelkShapes FillShapes;
  std::optional<TAllShapes> AllShapes;
};

}  // namespace effects
