// The units that users choose from.
#pragma once

#include <string_view>

struct LengthUnit {
  std::string_view name;
  double millimetres;  // in one unit
  int extraDecimals;   // shown beyond those for millimetres
};

// By the text of a list item, in any letter case ("mm", "M", "inch", "cm"); null when unknown.
const LengthUnit* FindUnit(std::string_view item);
