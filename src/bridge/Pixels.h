// Pixels out of the drawing and into it. They travel through a BMP file in the product's folder.
// Failures throw a std::runtime_error with a sentence for the user.
#pragma once

#include <cstddef>
#include <vector>

#include "host/IVGShape.h"

// Colours are packed as in model/Color.h. Row 0 is the top one.
class Pixels {
 public:
  Pixels(int width, int height, int color);  // It refuses sizes that no tool has a use for.

  int Width() const { return width_; }
  int Height() const { return height_; }
  int At(int column, int row) const { return colors_[IndexOf(column, row)]; }
  void Set(int column, int row, int color) { colors_[IndexOf(column, row)] = color; }

 private:
  std::size_t IndexOf(int column, int row) const;

  int width_;
  int height_;
  std::vector<int> colors_;
};

// The picture covers exactly the selection's box, and shows the selected shapes on a white ground.
Pixels PixelsOfSelection(int width, int height);

// Adds the picture to the active layer, at 96 dots an inch. FitInto gives it its place and size.
IVGShape ImportPixels(const Pixels& pixels);
