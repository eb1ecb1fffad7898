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
  for (double& value : values) {
    const bool length = &value == &values.back();
    value /= length ? unit.millimetres : unit.millimetres * unit.millimetres;
    value = static_cast<double>(Round(value * 1000)) / 1000;
  }
  return values;
}

}  // namespace costing
