// New sizes for shapes, each by itself.
#pragma once

#include <vector>

#include "host/VGTypes.h"

namespace cleanup {

enum class SizeSource { kLargest, kSmallest, kGiven, kOwn };
enum class Sides { kWidth = 1, kHeight, kBoth };

struct ShapeSize {
  double width = 0;
  double height = 0;
};

struct SizeRule {
  SizeSource source = SizeSource::kLargest;
  ShapeSize given{1000, 1000};
  ShapeSize growth{0.0001, 0.0001};  // of each shape's own size
  bool lockRatio = false;            // when only one side is set
};

std::vector<ShapeSize> NewSizes(const std::vector<ShapeSize>& sizes, const SizeRule& rule,
                                Sides sides);

// In an undo step of its own. `fixed` is the point of each shape that stays in place.
void SetSelectionSize(const SizeRule& rule, Sides sides, VGReferencePoint fixed);

}  // namespace cleanup
