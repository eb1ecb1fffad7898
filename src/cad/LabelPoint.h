// Finds the place in a shape's material that has the most room for a label.
#pragma once

#include "model/ShapesClass.h"

namespace cad {

enum class LabelQuality { kHigh, kMiddle, kLow };

// Looks inside the largest closed path. A shape that has none gives the centre of its box.
TNodeSimple FindLabelPointInside(const TZelkOneShape& shape, LabelQuality quality);

}  // namespace cad
