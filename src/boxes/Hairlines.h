// The shapes that the tools of this trade draw: thin lines for a cutter, without a fill.
#pragma once

#include "model/Color.h"
#include "model/ShapesClass.h"

namespace boxes {

inline TZelkOneShape Hairlines(TZelkOneCurve curve, Rgb color = {}) {
  return Outlined(std::move(curve), PackColor(color), kHairline);
}

}  // namespace boxes
