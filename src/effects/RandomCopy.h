// Scatters copies of a shape round it, each moved, scaled and turned at random.
#pragma once

#include "base/Progress.h"
#include "host/IVGShape.h"

namespace effects {

struct RandomCopySettings {
  int count = 50;
  double reachX = 1000;  // the largest offset of a copy, either way
  double reachY = 1000;
  bool scale = true;  // to between a half and one and a half times the size
  bool rotate = true;
};

// A stopped job leaves nothing.
void RandomCopy(const IVGShape& source, const RandomCopySettings& settings, Progress& progress);

}  // namespace effects
