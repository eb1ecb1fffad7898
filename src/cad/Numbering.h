// Puts a running number into or beside every selected shape.
#pragma once

#include <string>

#include "base/Progress.h"
#include "cad/LabelPoint.h"

namespace cad {

enum class NumberPosition {
  kInside,
  kCenter,
  kLeft,
  kTop,
  kRight,
  kBottom,
  kLeftBottom,
  kLeftTop,
  kRightTop,
  kRightBottom
};
enum class CornerSide { kInside, kOutside, kOnCorner };  // of the shape's box

struct NumberingSettings {
  NumberPosition position = NumberPosition::kInside;
  LabelQuality quality = LabelQuality::kMiddle;
  CornerSide side = CornerSide::kInside;
  double gap = 5;
  int start = 1;
  std::string prefix = {}, suffix = {};
  bool withFileName = false, withDate = false, withTime = false;
  int fontSize = 12;   // points
  bool group = false;  // Each text is grouped with its shape.

  bool AtCorner() const { return position >= NumberPosition::kLeftBottom; }
};

// Returns false when the selection could not be read, which the user has then been told.
bool NumberSelection(const NumberingSettings& settings, Progress& progress);

}  // namespace cad
