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

inline int PackColour(Rgb colour) { return colour.red + 256 * colour.green + 65536 * colour.blue; }
inline Rgb UnpackColour(int packed) {
  return {packed & 255, (packed >> 8) & 255, (packed >> 16) & 255};
}

// Where there is none of these, black.
enum class ColourRule { kFillFirst, kFill, kOutline };

// `brightest` keeps white shapes visible on white ground.
inline Rgb PreviewColour(const TShapeColor& color, ColourRule rule = ColourRule::kFillFirst,
                         int brightest = 224) {
  int packed = rule == ColourRule::kOutline ? color.Outline : color.Fill;
  if (packed < 0 && rule == ColourRule::kFillFirst) packed = color.Outline;
  const Rgb colour = UnpackColour(std::max(packed, 0));
  return {std::min(colour.red, brightest), std::min(colour.green, brightest),
          std::min(colour.blue, brightest)};
}
