// Merging boxes that overlap or touch. A box that has been taken in becomes none.
#pragma once

#include <optional>
#include <vector>

#include "base/Rounding.h"
#include "model/ZelkMath.h"

namespace cutaids {

// Each box grows around all others that it overlaps, also those that it reaches only by growing.
// Boxes that touch count as overlapping, and so do those with no more than `margin` between them.
inline void MergeOverlapping(std::vector<std::optional<TRectDbl>>& boxes, double margin = 0) {
  for (std::optional<TRectDbl>& box : boxes) {
    for (bool grown = box.has_value(); grown;) {
      grown = false;
      for (std::optional<TRectDbl>& other : boxes) {
        if (!other || &other == &box || !RectsOverlap(*box, *other, margin + kFitting)) continue;
        box->Grow(*other);
        other.reset();
        grown = true;
      }
    }
  }
}

}  // namespace cutaids
