// Merging boxes that overlap or touch. A box that has been taken in becomes none.
#pragma once

#include <optional>
#include <span>

#include "model/ZelkMath.h"

namespace cutaids {

// The box grows around all others that it overlaps, also those that it reaches only by growing.
inline void TakeInOverlapping(std::optional<TRectDbl>& box,
                              std::span<std::optional<TRectDbl>> others) {
  for (bool grown = box.has_value(); grown;) {
    grown = false;
    for (std::optional<TRectDbl>& other : others) {
      if (!other || &other == &box || !RectsOverlap(*box, *other)) continue;
      box->Grow(*other);
      other.reset();
      grown = true;
    }
  }
}

}  // namespace cutaids
