// A layer or group of a file being read. It is only made when the first shape goes into it, so that
// none is ever empty.
#pragma once

#include <utility>

#include "drawing/Drawing.h"

struct Holder {
  ShapeId id = kNoShape;
  ObjectState state;
  Holder* outer = nullptr;

  ShapeId Place(Drawing& drawing) {
    if (id == kNoShape) {
      const ShapeId around = outer->Place(drawing);
      id = drawing.Add(std::move(state), around);
    }
    return id;
  }
};
