#include "costing/NetArea.h"

#include "model/ParityRaster.h"

namespace costing {

ClosedPaths MeasureClosedPaths(TZelkShapes& shapes) {
  ClosedPaths sum;
  shapes.ApproximateShapes();
  for (const TZelkOneShape& shape : shapes.Shape) {
    for (const TZelkOnePath& path : shape.Curve.Path) {
      if (path.Type_ == 0) continue;
      (path.Type_ > 0 ? sum.outer : sum.inner) += std::abs(path.Area());
      sum.length += path.Length();
    }
  }
  return sum;
}

double CalculateBitmapArea(const TZelkShapes& shapes, int cells) {
  return RasterOf(shapes, cells).Area;
}

double CalculateShapeArea(const TZelkOneShape& shape, bool bitmapMode) {
  TZelkShapes alone;
  alone.AddShape(shape);
  if (bitmapMode) return CalculateBitmapArea(alone);
  const ClosedPaths paths = MeasureClosedPaths(alone);
  return paths.outer - paths.inner;
}

}  // namespace costing
