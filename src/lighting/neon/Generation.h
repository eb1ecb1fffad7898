// From the selected letters to tubes. The letters become curves and stay. All of it works inside
// the caller's job, which is to be taken back when the user has stopped it.
#pragma once

#include "base/Progress.h"
#include "lighting/DrawnLights.h"
#include "lighting/neon/Tubes.h"

namespace lighting {

struct NeonTube : LetterLights {
  bool isMiddle = false;  // of the strokes, and not a ring or a fill
};
using NeonTubes = std::vector<NeonTube>;

// Every two of TubeCount make a ring inside the letter, and an odd one makes the centre line.
// Those that were bent, divided or marked are selected in place of the letters.
NeonTubes GenerateNeonTubes(const TNeonParameters& neon, Progress& progress);

// Straight tubes side by side, at TubeAngle.
NeonTubes FillShapeWithNeon(const TNeonParameters& neon, Progress& progress);

}  // namespace lighting
