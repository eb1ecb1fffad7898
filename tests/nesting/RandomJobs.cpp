#include "nesting/RandomJobs.h"

#include "nesting/Letters.h"

namespace nesting {

TNestParameters RandomParameters(Draw& draw) {
  TNestParameters p;
  p.Media_W = 120 + draw.Below(200);
  p.Media_H = 120 + draw.Below(200);
  p.Padding = draw.OneIn(3) ? draw.Below(12) : 0;
  p.DistanceD = draw.Of({0.0, 0.5, 1.0, 2.0, 5.0});
  p.Distance = std::max(1, static_cast<int>(p.DistanceD)) + (p.ExactDistance() ? 1 : 0);
  p.PlaceInside_Enable = draw.OneIn(2);
  p.Approximation = draw.Of({0, 1, 1, 1, 2, 3});
  p.Rotate = draw.Below(4);
  p.Origin_point = draw.OneIn(2);
  p.Align_Left_Percent = draw.Of({30, 30, 60, 90});
  return p;
}

TZelkShapes RandomLetters(Draw& draw, UserClickArr& options) {
  std::string letters;
  std::vector<double> heights;
  for (int i = 5 + draw.Below(10); i > 0; --i) {
    letters += "EHILTVXODi"[draw.Below(10)];
    heights.push_back(draw.Of({20, 40, 40, 60, 75}) + (draw.OneIn(2) ? 0.37 * draw.Below(20) : 0));
  }
  TZelkShapes shapes = LetterShapes(letters, heights);
  for (TZelkOneShape& shape : shapes.Shape) {
    if (draw.OneIn(3)) shape.Rotate(shape.OriginalPointerPosition, draw.Below(100) * 0.07);
    shape.OriginalPointerPosition = shape.BoundBox().Centre();
    shape.Color.Fill = draw.Below(3);
    shape.Color.Layer = draw.Below(2);
    for (TZelkOnePath& path : shape.Curve.Path) path.Solid = draw.Below(2);
    options.push_back({!draw.OneIn(15), 0, draw.OneIn(6) ? draw.Below(5) : 0, false});
  }
  return shapes;
}

}  // namespace nesting
