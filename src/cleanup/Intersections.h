// Finds where curves cross themselves and each other, and breaks or marks them there.
#pragma once

#include "base/Progress.h"
#include "curves/CurveData.h"

namespace cleanup {

struct Intersections {
  TNodeSimpleArr points = {};
  std::vector<bool> crossed;  // for each curve, whether one of the points is its own
};

// Lists the crossings curve by curve, first those inside its paths and then those between them, and
// at last those between the curves. A point that several pairs share is listed for each. Stopped
// work returns what it has found.
Intersections IntersectionsOf(std::vector<CurveData> curves, Progress& progress);

// The whole tool: it tells how many crossings the selection has, and asks what to do with them.
void FindIntersections(Progress& progress);

}  // namespace cleanup
