// Scatters circles of given sizes over a shape, for the circle-fill effect and for other trades.
// It needs neither a window nor a drawing. Lengths are millimetres.
#pragma once

#include <vector>

#include "base/Progress.h"
#include "model/ShapesClass.h"

namespace effects {

struct TOneInputCircle {
  int ID = 0;  // is copied to every circle of this size
  double R = 0;
};

struct TInputCircles {
  std::vector<TOneInputCircle> Circle;  // the sizes, the smallest first
  double CircDist = 0;                  // the least gap between two circles
  bool IgnoreEdge = false;              // Only the centres must lie inside the shape.
  bool AlwaysRandomR = false;           // Any size below the largest that fits is taken.
};

struct TOneOutputCircle {
  double x = 0;
  double y = 0;
  int ID = 0;
  double R = 0;
};
using TOutputCircles = std::vector<TOneOutputCircle>;

// The outline is followed coarsely, to about a millimetre, and open paths count as closed. Each
// outer contour is filled by itself: the gap does not hold between the circles of two of them.
// A run that is stopped gives no circles.
TOutputCircles FillCirclesForShape(const TInputCircles& input, const TZelkOneShape& shape,
                                   Progress& progress);

}  // namespace effects
