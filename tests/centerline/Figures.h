// Outlines to find the centre lines of.
#pragma once

#include <string_view>
#include <vector>

#include "model/ShapesClass.h"

namespace centerline {

// The letters and the digits of a font, flattened. Capitals are about 100 mm high.
inline constexpr std::string_view kLetters =
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";
std::vector<TZelkOneCurve> LettersOf(std::string_view font);

TZelkOneCurve Polygon(TNodeSimpleArr corners);  // closed and flattened
TZelkOneCurve Ring(TNodeSimple centre, double outer, double inner);

}  // namespace centerline
