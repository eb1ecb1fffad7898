// Placing a shape by hand: the free place nearest to the mouse.
#pragma once

#include "nesting/raster/NestingData.h"

namespace nesting {

struct DropResult {
  bool Found = false;
  double Offset = 0;  // from the cell asked for, in cells
};
// Looks for a place at or near a cell of the sheet and fixes the shape there. Without one it is on
// no sheet afterwards.
DropResult DropShapeAt(const NestingJob& job, Layout& layout, int index, int sheet, int x, int y);

}  // namespace nesting
