// From the selected letters to tubes. The letters become curves and stay. All of it works inside
// the caller's job, which is to be taken back when the user has stopped it.
#pragma once

#include "base/Progress.h"
#include "lighting/neon/Tubes.h"

namespace lighting {

struct NeonTubes {
  IVGShapeRange letters;
  IVGShapeRange drawn;  // the tubes, each followed by the bars of its doublebacks
};

// Every two of TubeCount make a ring inside the letter, and an odd one makes the centre line.
// Those that were bent, divided or marked are selected in place of the letters.
NeonTubes GenerateNeonTubes(const TNeonParameters& neon, Progress& progress);

// Straight tubes side by side, at TubeAngle.
NeonTubes FillShapeWithNeon(const TNeonParameters& neon, Progress& progress);

// Deletes the earlier tubes that have no room beside the new ones, and returns those that stay.
IVGShapeRange DeleteHiddenTubes(const IVGShapeRange& earlier, const IVGShapeRange& drawn);

}  // namespace lighting
