// Rectangle nesting: moves the selected shapes, each taken as its box, to sheets left of the
// selection.
#pragma once

#include <string>

#include "base/Progress.h"

namespace nesting {

struct RectNestSettings {
  double SheetWidth = 1000;
  double SheetHeight = 1000;
  double BinDistance = 10;  // between boxes; they may touch the edge of the sheet
  bool BinFixAngle = false;
  int Genetics_BinCount = 500;
  bool Media_OutLine = false;
};

// Works in one undo step, and changes nothing when it is stopped. Shapes that fit on no sheet stay
// where they are: the result is then a sentence about them for the user.
std::string NestRectangles(const RectNestSettings& settings, Progress& progress);

}  // namespace nesting
