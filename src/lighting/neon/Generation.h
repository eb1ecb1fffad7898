// From the selected letters to tubes. The letters become curves and stay. Each job is one undo
// step, and returns the letters; one that is stopped or fails leaves nothing.
#pragma once

#include "base/Progress.h"
#include "lighting/neon/Tubes.h"

namespace lighting {

// Every two of TubeCount make a ring inside the letter, and an odd one makes the centre line.
// Those that were bent, divided or marked are selected in place of the letters.
IVGShapeRange GenerateNeonTubes(const TNeonParameters& neon, Progress& progress);

// Straight tubes side by side, at TubeAngle.
IVGShapeRange FillShapeWithNeon(const TNeonParameters& neon, Progress& progress);

}  // namespace lighting
