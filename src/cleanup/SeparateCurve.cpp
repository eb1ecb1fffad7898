#include "cleanup/SeparateCurve.h"

#include "base/Rounding.h"
#include "bridge/Copies.h"
#include "bridge/DocumentJob.h"
#include "cleanup/BreakPath.h"
#include "cleanup/Conversion.h"
#include "curves/CurveEdit.h"
#include "curves/IndexedPath.h"

namespace cleanup {

namespace {

std::vector<PathPlace> PlacesByHeight(const CurvePath& path, double height, const TRectDbl& whole) {
  const IndexedPath indexed(path);
  std::vector<PathPlace> places;
  for (double band = std::max(1.0, std::floor((indexed.Box().Bottom - whole.Bottom) / height));;
       ++band) {
    const double y = whole.Bottom + band * height;
    if (Fits(whole.Top, y) || !Fits(y, indexed.Box().Top)) return places;
    CurveData guide;
    AppendLine(guide, AddSubPath(guide, {whole.Left - 10, y}), {whole.Right + 10, y});
    for (const TNodeSimple point : indexed.CrossingsWith(IndexedPath(guide.paths[0]))) {
      if (const auto place = indexed.NearestPlace(point, kSameNode)) places.push_back(*place);
    }
  }
}

std::vector<PathPlace> PlacesByLength(const CurvePath& path, double length) {
  std::vector<PathPlace> places;
  const auto next = [&] { return static_cast<double>(places.size()) * length; };
  double before = 0;
  for (int i = 0; i < path.SegmentCount(); ++i) {
    const Bezier segment = SegmentOf(path, i);
    const double after = before + LengthOf(segment);
    while (next() < after) {
      const double parameter = ParameterAt(segment, next() - before);
      places.push_back({i, parameter, PointOf(segment, parameter)});
    }
    before = after;
  }
  if (!Fits(length, before)) places.clear();
  // A crumb that only rounding leaves stays with the last piece.
  if (places.size() > 1 && Fits(before, next() - length)) places.pop_back();
  return places;
}

}  // namespace

CurveData SeparatedCurve(const CurveData& curve, const Separation& separation,
                         const TRectDbl& whole) {
  CurveData separated;
  for (const CurvePath& path : curve.paths) {
    AppendCurveData(separated,
                    BrokenAt(path, separation.method == SeparateMethod::kBlockHeight
                                       ? PlacesByHeight(path, separation.blockSize, whole)
                                       : PlacesByLength(path, separation.blockSize)));
  }
  return separated;
}

void RunCurveSeparation(const Separation& separation, Progress& progress) try {
  DocumentJob job;
  const int converted = ConvertSelection();
  const IVGShapeRange selected = ActiveDocument().Selection();
  const IVGShapeRange work = separation.leaveOriginal ? CopyBeside(selected) : selected;
  WarnOfConversion(converted);
  const TRectDbl whole = work.Box();
  const IVGShapeRange shapes = work.AllShapes();
  int done = 0;
  for (const IVGShape& shape : shapes) {
    if (!progress.Step(static_cast<double>(done++) / shapes.Count())) return job.TakeBack();
    if (shape.Type() != VGShapeType::Curve) continue;
    shape.SetCurve(IVGCurve::Create(SeparatedCurve(shape.Curve().View(), separation, whole)));
  }
} catch (const HostError&) {
  RefuseUnconverted();
}

}  // namespace cleanup
