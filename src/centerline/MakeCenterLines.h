// The tool that draws the centre lines of the selected shapes.
#pragma once

#include "base/Progress.h"

namespace centerline {

// Each shape that has centre lines gets one new curve, and the new curves are selected. It is one
// undo step; a stop leaves the drawing as it was.
void MakeCenterLines(Progress& progress);

}  // namespace centerline
