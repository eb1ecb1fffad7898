#include "costing/Perimeter.h"

PathTotal AddUpPaths(const TZelkShapes& shapes) {
  PathTotal total;
  for (const TZelkOneShape& shape : shapes.Shape) {
    for (const TZelkOnePath& path : shape.Curve.Path) total.length += path.LengthFromCDR;
    total.count += shape.Curve.PathCount();
  }
  return total;
}
