// Shapes measured in six ways.
#pragma once

#include <array>

#include "base/Units.h"
#include "model/ShapesClass.h"

namespace costing {

inline constexpr std::array AreaRowCaptions{"Object area", "Outer area",  "Inner area",
                                            "Bound box",   "Bitmap area", "Perimeter"};
using AreaValues = std::array<double, AreaRowCaptions.size()>;

AreaValues CalculateAreas(TZelkShapes shapes);  // in millimetres
// To three decimals. Small parts have hardly a square metre, so there they keep three digits.
AreaValues ConvertAreas(AreaValues values, const LengthUnit& unit);

}  // namespace costing
