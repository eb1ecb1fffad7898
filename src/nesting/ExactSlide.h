// Moves shapes together exactly, where whole cells would leave a gap.
#pragma once

#include <vector>

#include "nesting/NestingData.h"

enum class SlideDirection { kLeft, kDown, kRight };

// The fine outline of a shape, turned as it is placed; from its centre.
class FineOutline {
 public:
  FineOutline(const TNShape& shape, double angle);

  struct Piece {
    std::vector<TNodeSimple> points;
    TRectDbl box;
  };
  struct Line {
    std::vector<Piece> pieces;
    TRectDbl box;
  };
  struct Path {
    Line outline;
    Line contour;  // the outline at the distance to be kept
  };
  const std::vector<Path>& Paths() const { return paths_; }

 private:
  std::vector<Path> paths_;
};

// A shape's exact place on its sheet.
struct FinePlace {
  const FineOutline& outline;
  float x;
  float y;
};

// How far the shape's outline can move before it leaves the sheet.
double TravelToEdge(SlideDirection direction, const FinePlace& moving, int sheetWidth);

// How far the shape can move before its contour meets the other's outline; `nearest` when that is
// less.
double TravelTo(SlideDirection direction, const FinePlace& moving, const FinePlace& fixed,
                double nearest);
