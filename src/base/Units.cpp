#include "base/Units.h"

#include <algorithm>
#include <array>

#include "base/Numbers.h"
#include "base/Utf8.h"

const LengthUnit* FindUnit(std::string_view item) {
  static constexpr std::array<LengthUnit, 6> kUnits = {{{"mm", 1, 0},
                                                        {"M", 1000, 3},
                                                        {"inch", kInch, 2},
                                                        {"cm", 10, 2},
                                                        {"dm", 100, 2},
                                                        {"feet", 304.8, 2}}};
  const auto found = std::find_if(kUnits.begin(), kUnits.end(), [&](const LengthUnit& unit) {
    return SameName(unit.name, item);
  });
  return found == kUnits.end() ? nullptr : &*found;
}

std::string UnitFormat::Number(double length) const {
  return FixedText(length / millimetres, decimals);
}
