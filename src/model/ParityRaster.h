// Measures shapes by counting the cells of a fine square grid. A cell is inside when an odd number
// of edges lies to its left, so the overlap of two shapes counts as a hole.
#pragma once

#include "model/ShapesClass.h"

struct RasterCell {
  int x = 0;
  int y = 0;
};

// Calls mark(x, y) for one cell in each row that an edge crosses. The uppermost row is left to the
// next edge, which begins there.
void ForEachRowCrossing(RasterCell a, RasterCell b, const auto& mark) {
  const double slope = static_cast<double>(b.y - a.y) / (b.x - a.x);
  const double start = a.y - slope * a.x;
  for (int y = std::min(a.y, b.y); y < std::max(a.y, b.y); ++y)
    mark(a.x == b.x ? a.x : static_cast<int>((y - start) / slope), y);
}

struct ParityRaster {
  double Area = 0;     // square millimetres
  TNodeSimple Centre;  // of mass; the lower left corner of the shapes when they have no area
};

// `cells` is the number of cells along the longer side of the shapes' box.
ParityRaster RasterOf(const TZelkShapes& shapes, int cells);
