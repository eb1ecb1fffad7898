#include "effects/CircleFill.h"

#include "effects/circles/Packing.h"

namespace effects {

TOutputCircles FillCirclesForShape(const TInputCircles& input, const TZelkOneShape& shape,
                                   Progress& progress) {
  TZelkShapes shapes;
  shapes.Shape.push_back(shape);
  return CircleFiller(std::move(shapes)).FillCircles(input, progress);
}

}  // namespace effects
