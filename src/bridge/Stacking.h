// The order in which shapes lie in the drawing, which need not be that in which they were selected.
#pragma once

#include <algorithm>
#include <vector>

#include "host/IVGShape.h"

inline std::vector<IVGShape> BackToFront(const IVGShapeRange& shapes) {
  std::vector<IVGShape> ordered(shapes.begin(), shapes.end());
  std::ranges::sort(ordered, [](IVGShape a, IVGShape b) { return a != b && b.IsInFrontOf(a); });
  return ordered;
}

// Whether it covers what lies between its outlines, as a picture or a frame with contents does.
inline bool IsSolid(const IVGShape& shape) {
  return shape.Type() == VGShapeType::Bitmap || shape.Fill().Type() != VGFillType::None ||
         shape.Contents().Count() > 0;
}

// Lays the shape directly in front of the other one, in its layer and group.
inline void PlaceInFront(const IVGShape& shape, const IVGShape& other) {
  shape.PlaceBehind(other);
  other.PlaceBehind(shape);
}
