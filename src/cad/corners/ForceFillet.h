// Rounds all corners of the selected curves by growing, shrinking and growing their outlines. What
// is narrower than twice the radius goes.
#pragma once

#include "base/Progress.h"

namespace cad {

struct ForceFilletSettings {
  double radius = 0.01;
  bool eachPath = true;  // Else the paths of a curve can flow into each other.
};

// Draws the results as one red group over the selection, and tells the user of what it could not
// round.
void ForceFillet(const ForceFilletSettings& settings, Progress& progress);

}  // namespace cad
