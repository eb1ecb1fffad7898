// A whole word is often one shape, so the bar must move, and Stop must work, within a shape too.
#pragma once

#include "base/Progress.h"

namespace lighting {

// The progress of one of `count` equal parts of the work, counted from 0.
inline Progress ShareOf(Progress& whole, double index, double count) {
  return Progress(
      [=, &whole](int percent) { return whole.Step((index + percent / 100.0) / count); });
}

}  // namespace lighting
