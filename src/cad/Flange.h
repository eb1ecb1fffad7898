// Gives every side of an outline a strip that is to be bent up.
#pragma once

#include "model/ShapesClass.h"

namespace cad {

struct FlangeSettings {
  double depth = 20;
  double gap = 0;         // between the outline and the strips
  double tolerance = 1;   // by which a chord may leave its curve
  bool rollover = true;   // The strips are mitred at outer corners too.
  int increaseAngle = 0;  // degrees by which the notch between two strips is widened
  bool moveResult = true;
};

// Paths must be closed, outer contours run clockwise and holes the other way.
TZelkShapes BuildFlangeStrips(TZelkShapes outlines, const FlangeSettings& settings);

void WriteFlangeStrips(const TZelkShapes& outlines, const FlangeSettings& settings);

}  // namespace cad
