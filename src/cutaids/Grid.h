// Cut lines in a grid of equal cells, every shared edge once.
#pragma once

#include "host/IVGShape.h"
#include "model/ShapesClass.h"

namespace cutaids {

struct CellGrid {
  double cellWidth = 50;
  double cellHeight = 50;
  int columns = 10;
  int rows = 10;
  double overcut = 0;  // by which each line runs beyond the grid, at both ends
};

TZelkOneCurve GridLines(const CellGrid& grid);  // from (0, 0) to the right and upwards

// Adds equal lines side by side. Every second one runs back, so that the knife need not.
void AddLines(TZelkOneCurve& curve, TNodeSimple start, TNodeSimple end, TNodeSimple step,
              int count);

IVGShape DrawGrid(const CellGrid& grid);  // red and as thin as cutters expect it
void CreateGrid(const CellGrid& grid);    // in an undo step of its own

}  // namespace cutaids
