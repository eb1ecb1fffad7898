#include "costing/Area.h"

#include "base/Rounding.h"
#include "costing/NetArea.h"

namespace costing {

AreaValues CalculateAreas(TZelkShapes shapes) {
  const ClosedPaths paths = MeasureClosedPaths(shapes);
  const TRectDbl box = shapes.BoundBox();
  return {paths.outer - paths.inner,   paths.outer, paths.inner, box.Width() * box.Height(),
          CalculateBitmapArea(shapes), paths.length};
}

AreaValues ConvertAreas(AreaValues values, const LengthUnit& unit) {
  constexpr double kSmall = 0.01;  // square metres, which need more decimals
  constexpr double kFinest = 1e8;  // steps in a square metre; less is a rounding error
  constexpr double kGrains = 1e4;  // in a step; a half that lies a hair off is still one
  for (double& value : values) {
    const bool length = &value == &values.back();
    value /= length ? unit.millimetres : unit.millimetres * unit.millimetres;
    double steps = 1000;
    if (!length && unit.millimetres == 1000 && value < kSmall) {
      while (value * steps < 100 && steps < kFinest) steps *= 10;
    }
    value = static_cast<double>(Round(std::nearbyint(value * steps * kGrains) / kGrains)) / steps;
  }
  return values;
}

}  // namespace costing
