// The last tenths of a millimetre. Outlines are placed by whole cells, and so a few come nearer to
// each other than the user allows.
#pragma once

#include "model/ShapesClass.h"
#include "nesting/raster/NestingData.h"

namespace nesting {

// Moves such shapes apart, and where need be their neighbours too. What the user fixed stays where
// it is, but for `dropped`, the shape that was fixed just now.
void KeepDistance(const TZelkShapes& selection, const NestingJob& job, Layout& layout,
                  int dropped = -1);

}  // namespace nesting
