#include "costing/NetArea.h"

#include <cmath>

#include "base/HostError.h"
#include "base/Parallel.h"
#include "costing/Cassettes.h"
#include "curves/FlatPaths.h"
#include "curves/IndexedPath.h"
#include "curves/ModelData.h"
#include "curves/PolygonClipper.h"
#include "model/ParityRaster.h"
#include "model/PathWalk.h"
#include "model/Sides.h"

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

FilledArea AreaWithin(std::span<const TZelkOnePath> paths, const Grid& grid) {
  Polygons outlines;
  for (const TZelkOnePath& path : paths) {
    if (!path.Closed()) continue;
    ClipperLib::Path& ring = outlines.rings.emplace_back();
    for (const TNodeSimple node : PolylineOf(path)) ring.push_back(grid.At(node));
  }
  FilledArea area;
  for (const ClipperLib::Path& ring : Clipped(ClipperLib::ctUnion, outlines)) {
    const double size = grid.AreaOf(ring);
    (size > 0 ? area.outer : area.inner) += std::abs(size);
  }
  return area;
}

// The areas of paths that cross don't tell how much several of them cover. Nothing is returned for
// a curve whose paths keep apart.
std::optional<FilledArea> AreaWhereCrossing(const TZelkOneCurve& curve) try {
  if (curve.PathCount() < 2) return std::nullopt;
  CurveData closed = OpenDataOf(curve);  // Only its ends tell whether a path is closed.
  std::erase_if(closed.paths, [](const CurvePath& path) {
    return path.nodes.front().position != path.nodes.back().position;
  });
  if (!HasCrossingPaths(closed)) return std::nullopt;

  return AreaWithin(curve.Path, Grid(curve.BoundBox()));
} catch (const HostError&) {
  return std::nullopt;
}

// Where a path crosses itself, its plain area counts some of its loops twice or against the others.
double AreaOf(const TZelkOnePath& path) try {
  const double plain = std::abs(path.Area());
  if (!MeetsItself(PolylineOf(path))) return plain;
  const auto [outer, inner] = AreaWithin({&path, 1}, Grid(path.BoundBox()));
  // Many drawn paths only touch themselves or have tiny loops, and some run round twice on the same
  // way. These keep their plain area.
  const double filled = outer - inner, slack = 0.001 * plain;
  return filled < slack || std::abs(filled - plain) < slack ? plain : filled;
} catch (const HostError&) {
  return std::abs(path.Area());
}

// All closed paths are cut or milled, but only the sheet has an area.
ClosedPaths Measure(const TZelkOneCurve& curve, const TZelkOneCurve& sheet) {
  ClosedPaths sum;
  const std::optional<FilledArea> filled = AreaWhereCrossing(sheet);
  if (filled) {
    sum.outer = filled->outer;
    sum.inner = filled->inner;
  }
  for (const TZelkOnePath& path : sheet.Path) {
    if (path.Type_ != 0 && !filled) (path.Type_ > 0 ? sum.outer : sum.inner) += AreaOf(path);
  }
  for (const TZelkOnePath& path : curve.Path) {
    if (path.Type_ != 0) sum.length += path.Length();
  }
  return sum;
}

}  // namespace

ClosedPaths MeasureClosedPaths(TZelkShapes& shapes) {
  shapes.ApproximateShapes();
  const std::map<int, TZelkOneCurve> sheets = SheetsOfCassettes(shapes);
  std::vector<ClosedPaths> measured(shapes.Shape.size());
  ForAll(shapes.ShapeCount(), [&](int i) {
    const TZelkOneCurve& curve = shapes.Shape[i].Curve;
    const auto sheet = sheets.find(i);
    measured[i] = Measure(curve, sheet == sheets.end() ? curve : sheet->second);
  });
  ClosedPaths sum;
  for (const auto& [outer, inner, length] : measured) {
    sum.outer += outer;
    sum.inner += inner;
    sum.length += length;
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
