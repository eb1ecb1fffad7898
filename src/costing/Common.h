// What the calculators share: units, the order of names, and texts in files.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

#include "base/TextFile.h"

namespace costing {

inline constexpr std::string_view kRestartHint =
    "You have to restart function before parameters will take effect.";

enum class CostUnits { kMetres, kInches };
double ToOutputUnit(double millimetres, CostUnits units);  // It is applied twice to an area.

// A block that has just the size of its limit may measure a hair more.
inline bool IsLarger(double size, double limit) { return size > limit * (1 + 1e-9); }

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

// The bytes of the text in this encoding or, where that would damage it, in UTF-8 with a mark.
std::string EncodeUndamaged(std::string_view text, Encoding encoding);

}  // namespace costing
