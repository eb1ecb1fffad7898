#include "cleanup/SmartDivider.h"

#include <algorithm>

#include "bridge/DocumentJob.h"
#include "bridge/Stacking.h"
#include "cleanup/Conversion.h"
#include "cleanup/SegmentsMatch.h"
#include "curves/CurveEdit.h"
#include "curves/IndexedPath.h"

namespace cleanup {

namespace {

constexpr double kBeside = 0.01;  // mm

// Where the two outlines touch, only a point beside the other one tells.
bool LiesIn(const IndexedPath& path, const IndexedPath& other) {
  if (HaveSameNodes(path.Path(), other.Path())) return false;
  for (const double clearance : {kBeside, 1e-6}) {
    for (int i = 0; i < path.Path().SegmentCount(); ++i) {
      const Bezier segment = SegmentOf(path.Path(), i);
      for (const double parameter : {0.0, 0.4721}) {
        const VGPlace place = other.PlaceOf(PointOf(segment, parameter), clearance);
        if (place != VGPlace::OnEdge) return place == VGPlace::Inside;
      }
    }
  }
  return false;
}

std::vector<std::size_t> PathsAround(std::size_t path, const IndexedCurve& curve) {
  const IndexedPath& inner = curve.Paths()[path];
  const TNodeSimple first = inner.Path().nodes.front().position;
  std::vector<std::size_t> around = curve.PathsNear(Widened(MakeRect(first, first), kBeside));
  std::erase_if(around, [&](std::size_t other) {
    return other == path || !LiesIn(inner, curve.Paths()[other]);
  });
  return around;
}

CurveData NarrowestFirst(const CurveData& curve) {
  std::vector<std::pair<double, std::size_t>> widths;
  for (const CurvePath& path : curve.paths) widths.emplace_back(BoxOf(path).Width(), widths.size());
  std::ranges::sort(widths);
  CurveData sorted;
  for (const auto& [width, path] : widths) AppendPath(sorted, curve.paths[path]);
  return sorted;
}

IVGShape CreatePiece(CurveData curve, const IVGShape& source, bool saveColors) {
  const IVGShape piece = source.Layer().CreateCurve(IVGCurve::Create(std::move(curve)));
  piece.PlaceBehind(source);
  if (saveColors) {
    piece.Fill().Assign(source.Fill());
    piece.Outline().Assign(source.Outline());
    piece.SetTransparency(source.Transparency());
  } else {
    piece.Outline().Remove();
    piece.Fill().SetColor(IVGColor::Rgb(150, 150, 150));
  }
  return piece;
}

}  // namespace

std::vector<CurveData> DividedCurve(const CurveData& curve, Progress& progress) {
  const CurveData sorted = NarrowestFirst(curve);
  const IndexedCurve indexed(sorted);
  const std::size_t count = sorted.paths.size();
  std::vector<std::vector<std::size_t>> around;
  std::vector<CurveData> pieces;
  std::vector<std::size_t> pieceOf(count);
  const auto isHole = [&](std::size_t path) {
    return sorted.paths[path].closed && around[path].size() % 2 == 1;
  };
  for (std::size_t i = 0; i < count; ++i) {
    if (!progress.Step(static_cast<double>(i) / static_cast<double>(count))) return {};
    around.push_back(PathsAround(i, indexed));
    pieceOf[i] = pieces.size();
    if (!isHole(i)) pieces.push_back({{sorted.paths[i]}});
  }
  for (std::size_t i = 0; i < count; ++i) {
    if (!isHole(i)) continue;
    const auto owner = std::ranges::find_if(around[i], [&](std::size_t path) {
      return !isHole(path) &&
             indexed.Paths()[path].Box().Width() >= indexed.Paths()[i].Box().Width();
    });
    (owner != around[i].end() ? pieces[pieceOf[*owner]] : pieces.emplace_back())
        .paths.push_back(sorted.paths[i]);
  }
  return pieces;
}

void SplitCompoundCurves(bool saveColors, Progress& progress) {
  DocumentJob job;
  const IVGShapeRange selected = ConvertAndUngroupSelection();
  IVGShape last;
  int done = 0;
  // The work goes from the back, so that the piece in front is selected in the end.
  for (const IVGShape& shape : BackToFront(selected)) {
    Progress ofShape([&, before = done++](int percent) {
      return progress.Step((before + percent / 100.0) / selected.Count());
    });
    if (shape.Type() != VGShapeType::Curve) continue;
    for (CurveData& piece : DividedCurve(shape.Curve().View(), ofShape))
      last = CreatePiece(std::move(piece), shape, saveColors);
    if (progress.Stopped()) return job.TakeBack();
    shape.Delete();
  }
  if (last) IVGShapeRange({last}).Select();
}

}  // namespace cleanup
