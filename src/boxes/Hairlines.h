// The shapes that the tools of this trade draw: thin lines for a cutter, without a fill.
#pragma once

#include <span>

#include "model/Color.h"
#include "model/ShapesClass.h"

namespace boxes {

inline constexpr double kHairline = 0.001;  // mm

inline TZelkOneShape Hairlines(TZelkOneCurve curve, Rgb color = {}) {
  TZelkOneShape shape;
  shape.Curve = std::move(curve);
  shape.ColorSet(-1, PackColor(color), kHairline);
  return shape;
}

inline TZelkOnePath PathThrough(std::span<const TNodeSimple> nodes) {
  TZelkOneCurve curve;
  curve.AddPolyLineFromNodesArray(nodes);
  return std::move(curve.Path.front());
}

}  // namespace boxes
