// Puts one live contour, red and filled white, round all selected shapes.
#pragma once

#include "curves/CurveTypes.h"

namespace effects {

struct ContourSettings {
  VGCorner corner = VGCorner::Round;
  double offset = 1;  // from one step to the next
  int steps = 1;
};

// The selection is grouped in the same undo step, and that group carries the contour.
void ContourSelection(const ContourSettings& settings);

}  // namespace effects
