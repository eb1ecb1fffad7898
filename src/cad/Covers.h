// What hides a place in the drawing from a person.
#pragma once

#include <vector>

#include "curves/CurveData.h"
#include "host/IVGShape.h"
#include "model/BoxTree.h"

namespace cad {

// The shapes of the open page. They are looked up where they lay at first.
class Covers {
 public:
  Covers();

  bool LieOn(const IVGShape& shape, const TRectDbl& box) const;  // also those without a fill

  // These ask about an area that lies in the shape's place.
  bool HideSomeOf(const CurveData& area, const IVGShape& shape) const;
  CurveData SeenPartOf(const CurveData& area, const IVGShape& shape) const;

 private:
  std::vector<CurveData> InFrontOf(const IVGShape& shape, const TRectDbl& area) const;

  std::vector<IVGShape> shapes_;
  ScatteredBoxes tree_;
};

}  // namespace cad
