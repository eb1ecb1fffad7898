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

enum class Role { kHole, kOuter };

// Whether every segment near the area has a twin. The fill is then the same all over the area.
bool HoldsOnlyDoubles(const TRectDbl& area, const IndexedCurve& curve) {
  std::vector<Bezier> single;
  for (const std::size_t near : curve.PathsNear(area)) {
    const IndexedPath& path = curve.Paths()[near];
    if (!path.Path().closed) continue;
    for (const int i : path.SegmentsNear(area)) {
      const Bezier segment = SegmentOf(path.Path(), i);
      const auto isTwin = [&](const Bezier& other) { return SegmentsMatch(segment, other, 0); };
      if (std::erase_if(single, isTwin) == 0) single.push_back(segment);
    }
  }
  return single.empty();
}

// Probes circle each node closely, until one falls on filled area. Where that lies inside the path,
// the path is an outer contour. This holds at any depth of nesting.
Role ClassifySubpath(const IndexedPath& path, const IndexedCurve& curve) {
  constexpr double kRadius = 0.01;
  for (int i = 0; path.Path().closed && i < path.Path().SegmentCount(); ++i) {
    const Bezier segment = SegmentOf(path.Path(), i);
    const TNodeSimple ahead = PointOf(segment, ParameterAt(segment, kRadius));
    const TRectDbl around = Widened(MakeRect(segment.start, segment.start), kRadius);
    for (int degrees = -15; degrees < 345; ++degrees) {
      const TNodeSimple probe = RotatePoint(segment.start, ahead, Radians(degrees));
      const VGPlace place = curve.PlaceOf(probe, 0);
      if (place == VGPlace::Inside)
        return path.PlaceOf(probe, 0) == VGPlace::Inside ? Role::kOuter : Role::kHole;
      if (degrees == -15 && place == VGPlace::Outside && HoldsOnlyDoubles(around, curve)) break;
    }
  }
  return Role::kOuter;
}

CurveData NarrowestFirst(const CurveData& curve) {
  std::vector<std::pair<double, std::size_t>> widths;
  for (const CurvePath& path : curve.paths) widths.emplace_back(BoxOf(path).Width(), widths.size());
  std::ranges::sort(widths);
  CurveData sorted;
  for (const auto& [width, path] : widths) AppendPath(sorted, curve.paths[path]);
  return sorted;
}

// The narrowest outer contour that is as wide as the hole and lies around its first node.
std::optional<std::size_t> OwnerOf(std::size_t hole, const IndexedCurve& curve,
                                   const std::vector<Role>& roles) {
  const TNodeSimple first = curve.Paths()[hole].Path().nodes.front().position;
  for (const std::size_t path : curve.PathsNear(MakeRect(first, first))) {
    if (path > hole && roles[path] == Role::kOuter &&
        curve.Paths()[path].PlaceOf(first, 0) == VGPlace::Inside)
      return path;
  }
  return std::nullopt;
}

IVGShape CreatePiece(CurveData curve, const IVGShape& source, bool saveColors) {
  const IVGShape piece =
      ActiveDocument().ActiveLayer().CreateCurve(IVGCurve::Create(std::move(curve)));
  if (saveColors) {
    piece.Fill().Assign(source.Fill());
    piece.Outline().Assign(source.Outline());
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
  std::vector<Role> roles;
  std::vector<CurveData> pieces;
  std::vector<std::size_t> pieceOf(count);
  for (std::size_t i = 0; i < count; ++i) {
    if (!progress.Step(static_cast<double>(i) / static_cast<double>(count))) return {};
    roles.push_back(ClassifySubpath(indexed.Paths()[i], indexed));
    pieceOf[i] = pieces.size();
    if (roles[i] == Role::kOuter) pieces.push_back({{sorted.paths[i]}});
  }
  for (std::size_t i = 0; i < count; ++i) {
    if (roles[i] == Role::kOuter) continue;
    const auto owner = OwnerOf(i, indexed, roles);
    (owner ? pieces[pieceOf[*owner]] : pieces.emplace_back()).paths.push_back(sorted.paths[i]);
  }
  return pieces;
}

void SplitCompoundCurves(bool saveColors, Progress& progress) {
  DocumentJob job;
  const IVGShapeRange selected = ConvertAndUngroupSelection();
  IVGShape last;
  int done = 0;
  // New shapes land in front, so the work goes from the back: what lay on top stays on top.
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
