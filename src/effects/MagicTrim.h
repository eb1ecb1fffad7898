// Removes overlaps: every selected shape is cut out of the selected shapes behind it.
#pragma once

#include "base/Progress.h"
#include "curves/CurveTypes.h"

namespace effects {

// Outside leaves a gap round the shape in front; inside leaves a band under it.
enum class TrimMethod { kOutside, kInside };

struct TrimSettings {
  TrimMethod method = TrimMethod::kOutside;
  VGCorner corner = VGCorner::Square;
  double offset = 1;
};

// A shape of which nothing would be left stays whole. A stopped job leaves nothing.
void MagicTrim(const TrimSettings& settings, Progress& progress);

}  // namespace effects
