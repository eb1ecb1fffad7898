// Outlines to find the centre lines of.
#pragma once

#include <string_view>
#include <vector>

#include "model/ShapesClass.h"

namespace centerline {

// The 26 capitals and the 10 digits of a font, about 100 mm high and flattened.
inline constexpr std::string_view kCapitalsAndDigits = "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";
std::vector<TZelkOneCurve> CapitalsAndDigits(std::string_view font);

TZelkOneCurve Polygon(TNodeSimpleArr corners);  // closed and flattened
TZelkOneCurve Ring(TNodeSimple centre, double outer, double inner);

}  // namespace centerline
