// How long the paths of shapes are together, open ones too.
#pragma once

#include "model/ShapesClass.h"

namespace costing {

struct PathTotal {
  double length = 0;  // millimetres, as the drawing measures them
  int count = 0;
};
PathTotal AddUpPaths(const TZelkShapes& shapes);

}  // namespace costing
