#include "effects/CircleFill.h"

#include "effects/circles/Packing.h"

namespace effects {

TOutputCircles FillCirclesForShape(const TInputCircles& input, const TZelkOneShape& shape) {
  TZelkShapes shapes;
  shapes.Shape.push_back(shape);
  Progress unseen;
  return CircleFiller(std::move(shapes)).FillCircles(input, unseen);
}

}  // namespace effects
