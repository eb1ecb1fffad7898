// Moves shapes together exactly, where whole cells would leave a gap.
//
//   SlideToZeroDistance(FineOutlines(job), layout, shape, {SlideDirection::kDown});
#pragma once

#include <initializer_list>

#include "model/Sides.h"
#include "nesting/raster/Lazy.h"
#include "nesting/raster/NestingData.h"

namespace nesting {

enum class SlideDirection { kLeft, kDown, kRight };

// The fine outline of a shape, turned as it is placed; from its centre.
struct FineOutline {
  FineOutline(const TNShape& shape, double angle);

  Sides outline;
  Sides contour;  // the outline at the distance to be kept
};

// The fine outlines of a job's shapes, each made when it is first needed.
class FineOutlines {
 public:
  explicit FineOutlines(const NestingJob& job);
  const FineOutline& Of(int shape, const TNestPlacedShape& place) const;

 private:
  const NestingJob& job_;
  std::vector<std::vector<Lazy<FineOutline>>> outlines_;  // of each shape, one an angle
};

// Slides a shape from its cell in one direction after the other, each time until its contour meets
// another shape of the sheet or its outline meets the sheet's edge. RealX and RealY tell where it
// ends, and its cell becomes the one nearest to that.
void SlideToZeroDistance(const FineOutlines& outlines, Layout& layout, int shape,
                         std::initializer_list<SlideDirection> directions);

}  // namespace nesting
