// Shapes counted out on a fine square grid: a cell belongs to them when an odd number of edges lies
// to its left. So what two shapes cover together counts as a hole.
#pragma once

#include "model/ShapesClass.h"

struct ParityRaster {
  double Area = 0;     // square millimetres
  TNodeSimple Centre;  // of mass; the lower left corner of the shapes when they have no area
};

// `cells` lie along the longer side of the shapes' box.
ParityRaster RasterOf(const TZelkShapes& shapes, int cells);
