#include "nesting/older/Preparation2014.h"

#include <cmath>

#include "base/Rounding.h"
#include "model/PathWalk.h"
#include "nesting/raster/Polygons.h"

namespace nesting::older {

namespace {

constexpr double kUnits = 10000;  // polygons have whole numbers of them; so many are a millimetre
constexpr int kManyAngles = 36;

using Polygon = std::vector<TNodeSimple>;

TNodeSimple InUnits(TNodeSimple point) {
  return {1.0 * Round(point.X * kUnits), 1.0 * Round(point.Y * kUnits)};
}
TNodeSimple InMillimetres(TNodeSimple point) { return {point.X / kUnits, point.Y / kUnits}; }

// The points are measured in millimetres from the centre.
Polygon PolygonOf(const TZelkOnePath& path, TNodeSimple centre) {
  Polygon polygon = PolylineOf(path);
  for (TNodeSimple& point : polygon) point = InMillimetres(InUnits(point) - InUnits(centre));
  return polygon;
}

TNestNodeArr Polar(const Polygon& polygon) {
  TNestNodeArr nodes;
  for (const TNodeSimple point : polygon)
    nodes.push_back({Distance({}, point), VectorAngle({}, point)});
  return nodes;
}

NodeNumber NearestNode(const std::vector<Polygon>& polygons, TNodeSimple target) {
  NodeNumber nearest;
  for (int path = 0; path < std::ssize(polygons); ++path) {
    for (int node = 0; node < std::ssize(polygons[path]); ++node) {
      if (SquaredDistance(polygons[path][node], target) <
          SquaredDistance(polygons[nearest.path][nearest.node], target))
        nearest = {path, node};
    }
  }
  return nearest;
}

// The nodes nearest to the middles of the box's top, bottom, left and right side. The box lies
// about the centre, so the sums of its sides are near 0 and serve as those middles.
std::vector<NodeNumber> FindProbePoints2014(const std::vector<Polygon>& polygons) {
  TRectDbl box = TRectDbl::Empty();
  for (const Polygon& polygon : polygons)
    for (const TNodeSimple point : polygon)
      box.Grow(TNodeSimple{1.0 * Round(point.X), 1.0 * Round(point.Y)});
  const double x = box.Left + box.Right, y = box.Bottom + box.Top;
  return {NearestNode(polygons, {x, box.Top}), NearestNode(polygons, {x, box.Bottom}),
          NearestNode(polygons, {box.Left, y}), NearestNode(polygons, {box.Right, y})};
}

}  // namespace

TNShape PrepareShape2014(const TZelkOneShape& shape, const TNestParameters& parameters,
                         const UserClick& options, ColorSource colorSource) {
  const TNodeSimple centre = shape.OriginalPointerPosition;
  TNShape prepared = MeasureShape(shape, colorSource);
  prepared.singlePrecision = false;
  prepared.CenterIsOnShape = shape.Curve.IsPointInsideCurve(centre);
  int mode = ChosenApproximation(parameters, options);
  if (mode == kByShape) mode = LooksLikeText2014(shape);
  const bool boxes = mode != kHigh;

  std::vector<Polygon> polygons;
  for (const TZelkOnePath& path : OutlinesFor(shape, mode)) {
    if (path.SegmentCount() == 0) continue;
    const Polygon polygon = PolygonOf(path, centre);
    polygons.push_back(boxes ? polygon : SimplifyRuns(polygon, kPolygonTolerance));
    prepared.Sbp.push_back(PreparePath(Polar(polygons.back()), path, shape, parameters, options));
    prepared.Area += (boxes || path.Type_ > 0 ? 1 : -1) * std::abs(path.Area());
  }
  if (polygons.empty()) return prepared;
  for (int path = 1; path < std::ssize(polygons); ++path)
    prepared.Edge.push_back({.startPath = path - 1, .endPath = path});
  prepared.CPS = FindProbePoints2014(polygons);
  BuildAngleTable(prepared, parameters, options, kManyAngles);
  return prepared;
}

// A box counts when the path of its number is an outer contour, whichever paths it was merged from.
int LooksLikeText2014(const TZelkOneShape& shape) {
  const std::vector<TRectDbl> boxes = MergedBoxes(shape.Curve.Path);
  std::vector<TRectDbl> counted;
  for (std::size_t i = 0; i < boxes.size(); ++i) {
    if (shape.Curve.Path[i].Type_ <= 0) continue;
    if (boxes[i].Width() == 0 || boxes[i].Height() == 0) return kHigh;
    counted.push_back(boxes[i]);
  }
  return AreLikeLetters(counted) ? kMiddle : kHigh;
}

}  // namespace nesting::older
