// Packed colours (red + 256 green + 65536 blue, -1 for none) and which of them a preview shows.
#pragma once

#include <algorithm>

#include "model/ShapesClass.h"

struct Rgb {
  int red = 0;
  int green = 0;
  int blue = 0;
  friend bool operator==(const Rgb&, const Rgb&) = default;
};

inline int PackColor(Rgb color) { return color.red + 256 * color.green + 65536 * color.blue; }
inline Rgb UnpackColor(int packed) {
  return {packed & 255, (packed >> 8) & 255, (packed >> 16) & 255};
}

// Says which colour of a shape a preview shows. A shape that lacks this colour is shown black.
enum class ColorRule { kFillFirst, kFill, kOutline };

// `brightest` keeps white shapes visible on white ground.
inline Rgb PreviewColor(const TShapeColor& color, ColorRule rule = ColorRule::kFillFirst,
                        int brightest = 224) {
  int packed = rule == ColorRule::kOutline ? color.Outline : color.Fill;
  if (packed < 0 && rule == ColorRule::kFillFirst) packed = color.Outline;
  const Rgb rgb = UnpackColor(std::max(packed, 0));
  return {std::min(rgb.red, brightest), std::min(rgb.green, brightest),
          std::min(rgb.blue, brightest)};
}
