#include "costing/Perimeter.h"

namespace costing {

PathTotal AddUpPaths(const TZelkShapes& shapes) {
  PathTotal total;
  for (const TZelkOneShape& shape : shapes.Shape) {
    for (const TZelkOnePath& path : shape.Curve.Path) total.length += path.LengthFromCDR;
    total.count += shape.Curve.PathCount();
  }
  return total;
}

}  // namespace costing
