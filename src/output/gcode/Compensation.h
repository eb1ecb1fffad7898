// Moves the paths aside by the radius of the cutter, so that its edge runs along the drawn line.
#pragma once

#include "base/Parallel.h"
#include "model/ShapesClass.h"
#include "output/gcode/Presets.h"

namespace output {

// The paths that the user must look at. These are the open ones, which have no side; those too
// small for the cutter or drawn a second time, which are left out; and those so near to each other
// that the cutter does not fit between them, which it goes round together.
struct BadPaths {
  int count = 0;
  bool fillOpening = false;  // A part and the opening that it fills exactly are among them.
};

// Stopped work leaves the shapes unusable.
BadPaths CompensateToolRadius(TZelkShapes& shapes, const TOneJob& job, double radius,
                              Progress& progress, BarStretch stretch);

}  // namespace output
