// The weeding lines of lettering: from every outer contour on to its nearest neighbour in the same
// curve, or else out towards a frame around the job.
#pragma once

#include "model/ShapesClass.h"

namespace cutaids {

// Whether the shape's paths stand side by side, like a line of text, and not one above the other.
bool RunsHorizontally(const TZelkOneShape& shape);

// Every line ends at the first path in its way, and `shorten` before it.
TZelkOneCurve FindWeedingLines(const TZelkShapes& source, const TRectDbl& bounds, double shorten);

}  // namespace cutaids
