// What the calculators share: units and the order of names.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

namespace costing {

inline constexpr std::string_view kRestartHint =
    "You have to restart function before parameters will take effect.";

enum class CostUnits { kMetres, kInches };
double ToOutputUnit(double millimetres, CostUnits units);  // It is applied twice to an area.

enum class MaterialMeasure { kRunning, kSquare };

// 0: the names are equal; 1: the first comes first; 2: the second does. UTF-16 code units decide,
// so capitals come before all small letters, whatever the user's language.
int CompareNames(std::string_view a, std::string_view b);

template <class Item, class NameOf>  // Items of one name keep their order.
void SortByName(std::vector<Item>& items, NameOf nameOf) {
  std::ranges::stable_sort(
      items, [](std::string_view a, std::string_view b) { return CompareNames(a, b) == 1; },
      nameOf);
}

}  // namespace costing
