// Groups that hold a single shape. Reading the selection looks into them.
#pragma once

#include "host/IVGShape.h"

// What stands in the drawing for a shape that was read: the shape itself, or the outermost group
// that holds nothing else.
inline IVGShape WithLoneGroups(IVGShape shape) {
  for (IVGShape group = shape.ParentGroup(); group && group.Members().Count() == 1;
       group = shape.ParentGroup())
    shape = group;
  return shape;
}
