#include "cad/CenterOfMass.h"

#include <map>

#include "base/Message.h"
#include "base/Texts.h"
#include "bridge/Selection.h"
#include "bridge/WriteShapes.h"
#include "cad/Common.h"
#include "model/BoxTree.h"
#include "model/Color.h"
#include "model/Delaunay.h"
#include "model/ParityRaster.h"

namespace cad {

namespace {

constexpr double kMicrometres = 1000;  // in a millimetre; the triangulation takes whole numbers

struct Mass {
  double area = 0;
  TNodeSimple moment;  // the sum of each piece's centre times its area

  void Add(double pieceArea, TNodeSimple centre) {
    area += pieceArea;
    moment = moment + centre * pieceArea;
  }
  TNodeSimple Centre() const { return moment * (1 / area); }
};

// Takes a point unless an earlier one lies nearer than the spacing on both axes. A square of that
// size can hold only one such point.
class SpacedPoints {
 public:
  explicit SpacedPoints(double spacing) : spacing_(spacing) {}

  bool Take(TNodeSimple point) {
    const double column = std::floor(point.X / spacing_), row = std::floor(point.Y / spacing_);
    for (const double x : {column - 1, column, column + 1}) {
      const auto end = taken_.upper_bound({x, row + 1});
      for (auto near = taken_.lower_bound({x, row - 1}); near != end; ++near) {
        const TNodeSimple way = near->second - point;
        if (std::abs(way.X) < spacing_ && std::abs(way.Y) < spacing_) return false;
      }
    }
    return taken_.emplace(std::pair{column, row}, point).second;
  }

 private:
  double spacing_;
  std::map<std::pair<double, double>, TNodeSimple> taken_;  // by column and row
};

std::vector<TOneSegment> EdgesOf(const TZelkOnePath& path, double spacing) {
  const auto whole = [](double value) { return std::trunc(value * kMicrometres) / kMicrometres; };
  SpacedPoints spaced(spacing);
  TNodeSimpleArr points;
  for (const TZelkOneSegment& segment : path.Segment) {
    const auto nodes = segment.ApproxNode();
    for (const TNodeSimple node : nodes.first(nodes.size() - 1)) {
      if (spaced.Take(node)) points.push_back({whole(node.X), whole(node.Y)});
    }
  }
  std::vector<TOneSegment> edges;
  for (std::size_t i = 0; i < points.size(); ++i)
    edges.push_back({points[i], points[(i + 1) % points.size()]});
  return edges;
}

bool CrossesItself(const std::vector<TOneSegment>& edges) {
  constexpr double kParallel = 1e-12;
  std::vector<TRectDbl> boxes;
  for (const TOneSegment& edge : edges) boxes.push_back(MakeRect(edge.start, edge.end));
  const BoxTree tree(boxes);
  const int count = static_cast<int>(edges.size());
  bool crosses = false;
  for (int i = 0; i < count && !crosses; ++i) {
    tree.Visit(boxes[i], 0, [&](int k) {
      if (k <= i + 1 || k - i == count - 1) return;  // Neighbours always meet.
      const TOneSegment &a = edges[i], &b = edges[k];
      crosses = crosses || SegmentIntersection(a.start, a.end, b.start, b.end, kParallel);
    });
  }
  return crosses;
}

// The triangles from one corner to each edge add up to the polygon, when their areas have signs.
Mass MassOfSimplePolygon(const std::vector<TOneSegment>& edges) {
  const TNodeSimple corner = edges.front().start;
  Mass mass;
  for (const auto& [start, end] : edges)
    mass.Add(Cross(start - corner, end - corner) / 2, (corner + start + end) * (1.0 / 3));
  return mass.area < 0 ? Mass{-mass.area, mass.moment * -1} : mass;
}

Mass MassOfTriangles(std::vector<TOneSegment> edges, const TZelkOnePath& path, bool& doubtful) {
  const TNodeSimple origin = edges.front().start;  // Far from it, micrometres would overflow.
  const auto whole = [](double value) {
    return static_cast<std::int32_t>(std::lround(value * kMicrometres));
  };
  TDelaunay mesh;
  for (TOneSegment& edge : edges) {
    edge = {edge.start - origin, edge.end - origin};
    mesh.AddPoint(whole(edge.start.X), whole(edge.start.Y));
  }
  mesh.Mesh();
  TAllTriangles triangles = TrianglesOf(mesh, kMicrometres);
  if (triangles.empty()) return {};
  MarkSharedSides(triangles);
  if (!CompleteConvexHull(triangles)) doubtful = true;
  SplitTrianglesBySegments(triangles, edges);
  Mass mass;
  for (const TOneTriangle& triangle : triangles) {
    const auto& [a, b, c] = triangle.corner;
    const TNodeSimple centre = origin + (a + b + c) * (1.0 / 3);
    if (path.IsPointInsidePath(centre)) mass.Add(TriangleArea(triangle), centre);
  }
  return mass;
}

// Flattens the shape as coarsely as the method allows, and returns the least spacing of points.
double FlattenFor(MassMethod method, TZelkOneShape& shape) {
  if (method == MassMethod::kHigh) return 0.01;
  if (method == MassMethod::kMiddle) {
    shape.ApproximateShape(2, 1);
    return 0.1;
  }
  shape.ApproximateShape(1, std::sqrt(shape.Width() * shape.Height()) / 50);
  return 1;
}

void AddMassOf(TZelkOneShape& shape, MassMethod method, Mass& sum, bool& doubtful) {
  constexpr double kLeastArea = 1e-9;  // Less is the rounding error of points on one line.
  const double spacing = FlattenFor(method, shape);
  for (const TZelkOnePath& path : shape.Curve.Path) {
    if (!path.Closed()) continue;
    const std::vector<TOneSegment> edges = EdgesOf(path, spacing);
    const Mass mass =
        CrossesItself(edges) ? MassOfTriangles(edges, path, doubtful) : MassOfSimplePolygon(edges);
    if (mass.area > kLeastArea) sum.Add(path.Type_ < 0 ? -mass.area : mass.area, mass.Centre());
  }
}

TNodeSimple CalculateBitmapCentroid(const TZelkShapes& shapes) {
  constexpr int kCells = 2056;
  return RasterOf(shapes, kCells).Centre;
}

TZelkShapes MarkersAt(const TNodeSimpleArr& points, const CenterOfMassSettings& settings) {
  const int red = PackColor({255, 0, 0});
  const double half = settings.markerSize / 2;
  TZelkShapes markers;
  for (const TNodeSimple point : points) {
    if (settings.marker == MassMarker::kCircle) {
      markers.AddShapeCircle(point, half);
      markers.Shape.back().ColorSet(red, -1, 0);
      continue;
    }
    for (const TNodeSimple arm : {TNodeSimple{half, 0}, TNodeSimple{0, half}}) {
      markers.AddShapeLine(point - arm, point + arm);
      markers.Shape.back().ColorSet(-1, red, kHairline);
    }
  }
  return markers;
}

}  // namespace

MassCenters CentersOfMass(TZelkShapes shapes, const CenterOfMassSettings& settings,
                          Progress& progress) {
  const bool bitmap = settings.method == MassMethod::kBitmap;
  if (bitmap && settings.together) return {{CalculateBitmapCentroid(shapes)}};
  MassCenters centers;
  Mass mass;
  for (int i = 0, count = shapes.ShapeCount(); i < count && progress.Step(1.0 * i / count); ++i) {
    if (bitmap) {
      TZelkShapes alone;
      alone.AddShape(shapes.Shape[i]);
      centers.points.push_back(CalculateBitmapCentroid(alone));
      continue;
    }
    AddMassOf(shapes.Shape[i], settings.method, mass, centers.doubtful);
    if (settings.together && i + 1 < count) continue;
    if (mass.area > 0) centers.points.push_back(mass.Centre());
    mass = {};
  }
  return centers;
}

bool MarkCenterOfMass(const CenterOfMassSettings& settings, Progress& progress) {
  TZelkShapes shapes;
  if (!ReadSelection(shapes)) return false;
  const MassCenters centers = CentersOfMass(std::move(shapes), settings, progress);
  if (progress.Stopped() || centers.points.empty()) return true;
  CreateShapeInDocument(MarkersAt(centers.points, settings));
  if (centers.doubtful) ShowError(TranslateLines({"Result may have errors!", texts::kHostError}));
  return true;
}

}  // namespace cad
