// Cuts shapes into parallel strips whose widths and gaps may grow from one end to the other.
#pragma once

#include "host/IVGShape.h"

namespace effects {

// The first horizontal strip lies at the bottom, the first vertical one at the left.
enum class SliceDirection { kHorizontal, kVertical };

struct SliceSettings {
  SliceDirection direction = SliceDirection::kHorizontal;
  int count = 2;
  double firstWidth = 10;
  double stripGrowth = 1;  // the factor from one strip's width to the next
  double gapGrowth = 1;
};

// The gaps share the room that the strips leave. The sliced shape replaces the source.
void Slice(const IVGShape& source, const SliceSettings& settings);

}  // namespace effects
