/*
 * Turns a route, its shapes and the search lines into layers of the preview. TravelLayer follows
 * the cutting order from the chosen corner, draws an arrow to the start of each path and goes on
 * from its end. It uses the nodes themselves, also where the search measured from the centres of
 * boxes.
 */
#include "output/route/RouteView.h"

#include <numbers>

namespace output {

namespace {

constexpr PreviewPen kTravelPen{{255, 153, 153}}, kSearchLinePen{{255, 0, 0}, 3};

// `back` is the direction from which the arrow comes.
PreviewPath Arrow(TNodeSimple from, TNodeSimple tip, double back, double side) {
  constexpr double kHalfAngle = std::numbers::pi / 8;
  const auto barb = [&](double angle) { return tip + Towards(angle) * side; };
  PreviewPath arrow;
  arrow.Pen = kTravelPen;
  arrow.Nodes = {from};
  // Straight lines are written as curves whose control nodes lie on their ends, so each line adds
  // three nodes to the first one.
  for (const TNodeSimple next : {tip, barb(back + kHalfAngle), barb(back - kHalfAngle), tip})
    arrow.Nodes.insert(arrow.Nodes.end(), {arrow.Nodes.back(), next, next});
  return arrow;
}

}  // namespace

// Where there is no way, the arrowhead keeps its size and points along the path.
PreviewShape TravelLayer(const Route& route, RouteOrigin origin) {
  constexpr double kNoWay = 0.001, kSidesInAWay = 100;
  PreviewShape layer;
  TNodeSimple at = CornerOf(route.RouteShapes.BoundBox(), origin);
  double side = 1;
  for (const int shape : route.RouteOrder) {
    for (const TZelkOnePath& path : route.RouteShapes.Shape[shape].Curve.Path) {
      const TZelkOneSegment& first = path.Segment.front();
      const TNodeSimple entry = first.StartNode;
      const bool travels = std::abs(entry.X - at.X) > kNoWay || std::abs(entry.Y - at.Y) > kNoWay;
      const TNodeSimple ahead = first.Type_ == 0 ? first.EndNode : first.StartControlNode;
      // A way of 200 gives a side of 2. Paths without a way before them take over the last size,
      // or 1 at the start.
      if (travels) side = Distance(at, entry) / kSidesInAWay;
      const double back = travels ? VectorAngle(entry, at) : VectorAngle(ahead, entry);
      layer.Path.push_back(Arrow(at, entry, back, side));
      at = path.Segment.back().EndNode;
    }
  }
  return layer;
}

PreviewShape ShapeLayer(const TZelkOneShape& shape, bool picked) {
  PreviewShape layer;
  for (const TZelkOnePath& path : shape.Curve.Path)
    layer.Path.push_back(PathForPreview(path, {PreviewColor(path.Color), picked ? 2 : 1}));
  return layer;
}

PreviewShape SearchLineLayer(const TZelkOnePath& line) {
  return {.Path = {PathForPreview(line, kSearchLinePen)}};
}

}  // namespace output
