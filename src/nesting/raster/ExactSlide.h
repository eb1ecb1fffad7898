// Moves shapes together exactly, where whole cells would leave a gap.
#pragma once

#include "nesting/raster/NestingData.h"
#include "nesting/raster/Sides.h"

namespace nesting {

enum class SlideDirection { kLeft, kDown, kRight };

// The fine outline of a shape, turned as it is placed; from its centre.
struct FineOutline {
  FineOutline(const TNShape& shape, double angle);

  Sides outline;
  Sides contour;  // the outline at the distance to be kept
};

// A shape's exact place on its sheet.
struct FinePlace {
  const FineOutline& shape;
  float x;
  float y;
};

// How far the shape's outline can move before it leaves the sheet.
double TravelToEdge(SlideDirection direction, const FinePlace& moving, int sheetWidth);

// How far the shape can move before its contour meets the other's outline; `nearest` when that is
// less.
double TravelTo(SlideDirection direction, const FinePlace& moving, const FinePlace& fixed,
                double nearest);

}  // namespace nesting
