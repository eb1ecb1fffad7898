// The look of helping lines and marks, which the user must not take for parts of the work.
#pragma once

#include "host/IVGShape.h"

#include "base/Units.h"

// Gives the shape a red outline and no fill. The width is in the document's unit.
inline void StyleHelper(const IVGShape& shape, double width = 1 / kInch) {
  shape.Outline().SetWidth(width);
  shape.Outline().SetColor(IVGColor::Rgb(255, 0, 0));
  shape.Fill().Remove();
}
