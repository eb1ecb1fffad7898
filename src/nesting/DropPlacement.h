// Placing a shape by hand: the free place nearest to the mouse.
#pragma once

#include "model/ShapesClass.h"
#include "nesting/NestingData.h"

struct DropResult {
  bool Found = false;
  double Offset = 0;  // from the cell asked for, in cells
};
// Looks for a place at or near a cell of the sheet and fixes the shape there. `shape` is the one of
// `selection` with the same number; without a place it is on no sheet afterwards.
DropResult DropShapeAt(const NestingJob& job, const TZelkShapes& selection, Layout& layout,
                       int shape, int sheet, int x, int y);
