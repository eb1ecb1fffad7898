// Lengths in millimetres, and the units that users choose from.
#pragma once

#include <string>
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

// How a tool writes lengths into a label. Each tool has its own decimals and spelling of the name.
struct UnitFormat {
  double millimetres;  // in one unit
  int decimals;
  const char* name;

  std::string Number(double length) const;  // The length is in millimetres; no name is added.
};
