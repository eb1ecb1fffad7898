// From the selected letters to tubes. The letters become curves and stay. All of it works inside
// the caller's job, which is to be taken back when the user has stopped it.
#pragma once

#include "base/Progress.h"
#include "lighting/DrawnLights.h"
#include "lighting/neon/Tubes.h"

namespace lighting {

enum class TubeKind { kMiddle, kRing, kFill };

struct NeonTube : LetterLights {
  TubeKind kind = TubeKind::kFill;
  IVGShapeRange bars = {};  // of its doublebacks
};
using NeonTubes = std::vector<NeonTube>;

// Every two of TubeCount make a ring inside the letter, and an odd one makes the centre line.
// Those that were bent, divided or marked are selected in place of the letters.
NeonTubes GenerateNeonTubes(const TNeonParameters& neon, Progress& progress);

// Straight tubes side by side, at TubeAngle.
NeonTubes FillShapeWithNeon(const TNeonParameters& neon, Progress& progress);

// Whether the earlier tube of the same letter has no room beside the new one. A fill and tubes
// along the outline belong together, and so do a ring and a middle tube that touch only in thin
// parts.
bool TakesPlaceOf(const NeonTube& earlier, const NeonTube& tube);

}  // namespace lighting
