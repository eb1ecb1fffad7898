#include "costing/NetArea.h"

#include "base/HostError.h"
#include "curves/FlatPaths.h"
#include "curves/IndexedPath.h"
#include "curves/ModelData.h"
#include "curves/PolygonClipper.h"
#include "model/ParityRaster.h"

namespace costing {

namespace {

bool HasCrossingPaths(const CurveData& curve) {
  const IndexedCurve indexed(curve);
  for (std::size_t i = 0; i < curve.paths.size(); ++i) {
    const IndexedPath& path = indexed.Paths()[i];
    for (const std::size_t other : indexed.PathsNear(path.Box())) {
      if (other > i && !path.CrossingsWith(indexed.Paths()[other]).empty()) return true;
    }
  }
  return false;
}

struct FilledArea {
  double outer = 0, inner = 0;
};

// The areas of paths that cross don't tell how much several of them cover. Nothing is returned for
// a curve whose paths keep apart.
std::optional<FilledArea> AreaWhereCrossing(const TZelkOneCurve& curve) try {
  if (curve.PathCount() < 2) return std::nullopt;
  CurveData closed = OpenDataOf(curve);  // Only its ends tell whether a path is closed.
  std::erase_if(closed.paths, [](const CurvePath& path) {
    return path.nodes.front().position != path.nodes.back().position;
  });
  if (!HasCrossingPaths(closed)) return std::nullopt;

  const Grid grid(curve.BoundBox());
  Polygons outlines;
  for (const TZelkOnePath& path : curve.Path) {
    if (!path.Closed()) continue;
    ClipperLib::Path& ring = outlines.rings.emplace_back();
    for (const TZelkOneSegment& segment : path.Segment) {
      for (const TNodeSimple node : segment.ApproxNode()) ring.push_back(grid.At(node));
    }
  }
  FilledArea area;
  for (const ClipperLib::Path& ring : Clipped(ClipperLib::ctUnion, outlines)) {
    const double size = grid.AreaOf(ring);
    (size > 0 ? area.outer : area.inner) += std::abs(size);
  }
  return area;
} catch (const HostError&) {
  return std::nullopt;
}

}  // namespace

ClosedPaths MeasureClosedPaths(TZelkShapes& shapes) {
  ClosedPaths sum;
  shapes.ApproximateShapes();
  for (const TZelkOneShape& shape : shapes.Shape) {
    const std::optional<FilledArea> filled = AreaWhereCrossing(shape.Curve);
    if (filled) {
      sum.outer += filled->outer;
      sum.inner += filled->inner;
    }
    for (const TZelkOnePath& path : shape.Curve.Path) {
      if (path.Type_ == 0) continue;
      if (!filled) (path.Type_ > 0 ? sum.outer : sum.inner) += std::abs(path.Area());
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
