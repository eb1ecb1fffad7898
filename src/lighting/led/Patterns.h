// The lines of a shape fill: rings, a spiral, rays or copies of a shape, about the master point.
#pragma once

#include "lighting/led/Methods.h"

namespace lighting {

// `size` is the longer side of the letters' box. The pattern covers that box from any point in it.
// It can be stopped, but does not move the bar.
CurveData PatternOf(const FillSettings& fill, double size, double step, Progress& progress);

// Closed paths count as lines too, not as areas.
CurveData LinesInside(const CurvePath& line, const CurveData& area);

}  // namespace lighting
