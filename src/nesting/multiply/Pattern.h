// How a motif repeats most tightly along a row, and how the rows stack.
#pragma once

#include "base/Parallel.h"
#include "model/ShapesClass.h"
#include "nesting/multiply/Multiply.h"

namespace nesting {

// The steps lead from the middle of one copy's box to the next. Copies and rows count from 0.
struct Pattern {
  double dxOdd = 0;  // to an odd copy of a row
  double dxEven = 0;
  double dyOdd = 0;  // to an odd row
  double dyEven = 0;
  double rowShift = 0;            // of the odd rows
  bool turnSecond = false;        // the odd copies of a row are turned by 180 degrees
  bool SecondPassChosen = false;  // the motif itself is turned so, before it is copied
};

// All paths of the selection in one shape. Its OriginalPointerPosition is the middle of its box.
struct Motif {
  TZelkOneShape shape;
  double width = 0;  // of the true curves
  double height = 0;
};

// Finds the steps by placing five copies on a small raster. The sides of the block are whole
// millimetres. The result is of no use when the search was stopped.
Pattern FindPattern(Motif motif, const MultiplyBlock& block, const ComplexMultiply& options,
                    Progress& progress, BarStretch stretch = {});

}  // namespace nesting
