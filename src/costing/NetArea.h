// The area of shapes: outer contours less their holes. Open paths have none, and neither have the
// fold lines of cassettes.
#pragma once

#include "model/ShapesClass.h"

namespace costing {

struct ClosedPaths {
  double outer = 0;   // area of the outer contours
  double inner = 0;   // area of the holes
  double length = 0;  // of all of them
};
ClosedPaths MeasureClosedPaths(TZelkShapes& shapes);  // flattens them

// Counted on a grid with so many cells along the longer side.
double CalculateBitmapArea(const TZelkShapes& shapes, int cells = 1000);

double CalculateShapeArea(const TZelkOneShape& shape, bool bitmapMode = false);

}  // namespace costing
