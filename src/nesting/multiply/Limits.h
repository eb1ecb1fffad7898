// What both methods of Multiply allow, and how they refuse the rest.
#pragma once

#include <algorithm>
#include <stdexcept>

#include "base/Message.h"
#include "base/Rounding.h"
#include "base/Texts.h"
#include "model/ZelkMath.h"

namespace nesting {

[[noreturn]] inline void RefuseAsTooLarge() {
  throw std::runtime_error(
      TranslateLines({"Shapes does not fit sheet size", texts::kUnableToProceed}));
}

inline void RequireFewCopies(double count) {
  if (count > 1'000'000) Refuse(texts::kBadParameters);
}

// The copies of a level or upright line would lie on each other.
inline void RequireExtent(const TRectDbl& box, double distance) {
  if (std::min(box.Width(), box.Height()) + distance < kFitting) Refuse(texts::kBadParameters);
}

}  // namespace nesting
