// Copies for the tools that offer "Leave original".
#pragma once

#include "host/IVGShape.h"

// The copies lie to the right of the shapes, by so many times their joint width.
inline IVGShapeRange CopyBeside(const IVGShapeRange& shapes, double widths = 1.2) {
  return shapes.Duplicate(widths * shapes.Box().Width(), 0);
}
