// The circle fill as an effect: the sizes that the user asks for, and the circles in the drawing.
#pragma once

#include "effects/circles/Packing.h"

namespace effects {

struct CircleFillSettings {
  double minSize = 1;  // Sizes are diameters.
  double maxSize = 5;
  int steps = 2;
  double distance = 1;
  bool ignoreEdges = false;
  bool randomSize = false;
};

// The smallest size lies one step above the minimum.
TInputCircles BuildCircleSizeTable(const CircleFillSettings& settings);

// The circles are one undo step. A stopped job leaves nothing.
void DrawCircles(CircleFiller& filler, const CircleFillSettings& settings, Progress& progress);

}  // namespace effects
