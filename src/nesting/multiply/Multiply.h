// Multiply fills a block with copies of the selection, which is the lower left one of them.
#pragma once

#include "base/Progress.h"

namespace nesting {

struct MultiplyBlock {
  double width = 1000;
  double height = 1000;
  bool fill = false;  // else so many copies are made
  int count = 1;      // the selection is one of them
  double distance = 0;
};

// The simple method takes the selection as its box, and makes a grid of it.
struct SimpleMultiply {
  bool fixAngle = false;  // has no effect with two directions
  bool preserveLayers = false;
  bool twoDirections = false;  // turned copies use the strip that is left beside the grid
  bool crosses = false;
  double crossSize = 0;  // the length of an arm
  double crossOutlineWidth = 1;
};

// The complex method lets the true outlines reach into each other's boxes.
enum class RowShift { kAuto, kYes, kNo };
struct ComplexMultiply {
  bool fixAngle = false;  // else copies may be upside down
  bool preserveLayers = false;
  RowShift rowShift = RowShift::kAuto;
};

// Each is one undo step. They change nothing when they are stopped, or refuse a selection that does
// not fit or a fill of more than a million copies.
void MultiplyBox(const MultiplyBlock& block, const SimpleMultiply& options, Progress& progress);
void MultiplyShape(const MultiplyBlock& block, const ComplexMultiply& options, Progress& progress);

}  // namespace nesting
