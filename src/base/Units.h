// Lengths in millimetres, and the units that users choose from.
#pragma once

#include <string_view>

inline constexpr double kInch = 25.4;
inline constexpr double kPoint = kInch / 72;  // in which letters are measured

struct LengthUnit {
  std::string_view name;
  double millimetres;  // in one unit
  int extraDecimals;   // shown beyond those for millimetres
};

// By the text of a list item, in any letter case ("mm", "M", "inch", "cm"); null when unknown.
const LengthUnit* FindUnit(std::string_view item);
