#include "cad/CenterOfMass.h"

#include "bridge/Selection.h"
#include "bridge/WriteShapes.h"
#include "cad/Common.h"
#include "cad/LooseOutlines.h"
#include "curves/FlatPaths.h"
#include "curves/PolygonClipper.h"
#include "model/Color.h"
#include "model/Gaps.h"
#include "model/ParityRaster.h"
#include "model/PathWalk.h"
#include "model/Sides.h"

namespace cad {

namespace {

struct Mass {
  double area = 0;
  TNodeSimple moment;  // the sum of each piece's centre times its area

  void Add(double pieceArea, TNodeSimple centre) {
    area += pieceArea;
    moment = moment + centre * pieceArea;
  }
  TNodeSimple Centre() const { return moment * (1 / area); }
};

// The triangles from one corner to each edge add up to the ring, when their areas have signs.
Mass MassOfRing(const TNodeSimpleArr& ring) {
  const TNodeSimple corner = ring.front();
  Mass mass;
  for (std::size_t i = 1; i < ring.size(); ++i) {
    mass.Add(Cross(ring[i - 1] - corner, ring[i] - corner) / 2,
             (corner + ring[i - 1] + ring[i]) * (1.0 / 3));
  }
  return mass;
}

Mass MassOfPath(const TZelkOnePath& path) {
  const TNodeSimpleArr outline = PolylineOf(path);
  if (!MeetsItself(outline)) {
    const Mass mass = MassOfRing(outline);
    return mass.area < 0 ? Mass{-mass.area, mass.moment * -1} : mass;
  }
  const Grid grid(path.BoundBox());
  ClipperLib::Path crossing;
  for (const TNodeSimple node : outline) crossing.push_back(grid.At(node));
  Mass mass;
  for (const ClipperLib::Path& part : Clipped(ClipperLib::ctUnion, {{crossing}})) {
    TNodeSimpleArr ring{grid.PointAt(part.back())};
    for (const ClipperLib::IntPoint& place : part) ring.push_back(grid.PointAt(place));
    const Mass piece = MassOfRing(ring);
    mass.area += piece.area;
    mass.moment = mass.moment + piece.moment;
  }
  return mass;
}

void AddMassOf(TZelkOneShape& shape, MassMethod method, Mass& sum) {
  constexpr double kLeastArea = 1e-9;  // Less is the rounding error of points on one line.
  if (method == MassMethod::kMiddle) shape.ApproximateShape(2, 1);
  if (method == MassMethod::kLow)
    shape.ApproximateShape(1, std::sqrt(shape.Width() * shape.Height()) / 50);
  for (const TZelkOnePath& path : shape.Curve.Path) {
    if (!path.Closed()) continue;
    const Mass mass = MassOfPath(path);
    if (mass.area > kLeastArea) sum.Add(path.Type_ < 0 ? -mass.area : mass.area, mass.Centre());
  }
}

// A fill also covers what lies behind a gap of its outline.
std::vector<TZelkOnePath> FilledPathsOf(TZelkOneShape shape) {
  CloseFilledPaths(shape);
  return std::move(shape.Curve.Path);
}

TNodeSimpleArr CalculateBitmapCentroid(std::vector<TZelkOnePath> paths) {
  constexpr int kCells = 2056;
  TZelkShapes plate;
  plate.Shape.emplace_back().Curve.Path = WithOutlinesClosed(std::move(paths));
  if (!plate.Shape[0].Curve.HasPath()) return {};
  return {RasterOf(plate, kCells).Centre};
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

TNodeSimpleArr CentersOfMass(TZelkShapes shapes, const CenterOfMassSettings& settings,
                             Progress& progress) {
  TNodeSimpleArr centers;
  Mass mass;
  std::vector<TZelkOnePath> paths;  // for the bitmap
  for (int i = 0, count = shapes.ShapeCount(); i < count && progress.Step(1.0 * i / count); ++i) {
    if (settings.method == MassMethod::kBitmap)
      std::ranges::move(FilledPathsOf(std::move(shapes.Shape[i])), std::back_inserter(paths));
    else
      AddMassOf(shapes.Shape[i], settings.method, mass);
    if (settings.together && i + 1 < count) continue;
    std::ranges::copy(CalculateBitmapCentroid(std::exchange(paths, {})),
                      std::back_inserter(centers));
    if (mass.area > 0) centers.push_back(mass.Centre());
    mass = {};
  }
  return centers;
}

bool MarkCenterOfMass(const CenterOfMassSettings& settings, Progress& progress) {
  TZelkShapes shapes;
  if (!ReadSelection(shapes)) return false;
  const TNodeSimpleArr centers = CentersOfMass(std::move(shapes), settings, progress);
  if (progress.Stopped() || centers.empty()) return true;
  CreateShapeInDocument(MarkersAt(centers, settings));
  return true;
}

}  // namespace cad
