/*
 * Measures how far apart the ends of an open path lie, judges from that whether it is really a
 * closed outline, and closes it. The gap is weighed against fixed limits and the path's own width,
 * and a path that merely retraces itself can be ruled out. Closing first brings both end nodes to
 * a common corner where the gap is small but real, and only then sets the flag.
 */
#include "curves/Closing.h"

#include <algorithm>
#include <cmath>

#include "curves/CurveEdit.h"
#include "curves/CurveMeasure.h"
#include "curves/Winding.h"

namespace {

double GapOf(const CurvePath& path) {
  return Distance(path.nodes.front().position, path.nodes.back().position);
}

// Where the ends meet so that straight sides keep their direction.
TNodeSimple CornerBetween(const Bezier& last, const Bezier& first) {
  if (last.line && !first.line) return last.end;
  if (last.line) {
    const auto corner = LineIntersection(last.start, last.end, first.start, first.end);
    const double gap = Distance(last.end, first.start);
    // Nearly parallel sides cross far away, which would draw a spike, so such a crossing is
    // dropped.
    if (corner && Distance(*corner, first.start) < 1.5 * gap) return *corner;
  }
  return first.start;
}

}  // namespace

double WidthOf(const CurvePath& path) {
  double area = 0;
  for (int i = 0; i < path.SegmentCount(); ++i) {
    // The two halves of an eight must not cancel each other.
    area += std::abs(AreaSweptBy(SegmentOf(path, i), path.nodes.front().position));
  }
  // A strip of 100 by 1 gives 4 * 100 / 202, about 2.
  return 4 * area / LengthOf(path);
}

bool IsOneLine(const CurvePath& path) {
  return path.nodes.size() == 2 && path.nodes.front().segment == VGSegmentType::Line;
}

bool IsOpenByAHair(const CurvePath& path) {
  constexpr double kUnseen = 0.2;  // mm
  if (path.closed) return false;
  const double gap = GapOf(path);
  // A gap of 0.1 needs a width above 1.5. Coinciding ends pass before any width is computed.
  return gap < kSameNode || (gap < kUnseen && 15 * gap < WidthOf(path));
}

bool EndsWhereItBegan(const CurvePath& path) {
  // In mm. The roundings of all segments add up, but a gap of 0.05 may hold a part.
  constexpr double kRounding = 0.01, kWidest = 0.045;
  // Three segments allow 0.03, five or more 0.045.
  return GapOf(path) < std::min(kWidest, path.SegmentCount() * kRounding) && !IsOneLine(path) &&
         IsOpenByAHair(path) && !EnclosesNothing(IndexedPath(path), kWidest);
}

bool EnclosesNothing(const IndexedPath& path, double hair) {
  for (int i = 0; i < path.Path().SegmentCount(); ++i) {
    const Bezier segment = SegmentOf(path.Path(), i);
    const TNodeSimple middle = PointOf(segment, 0.5);
    // The neighbours of a short segment are near, too.
    const double near = std::min(hair, ControlPolygonLength(segment) / 10);
    const auto passesToo = [&](int k) {
      const Bezier other = SegmentOf(path.Path(), k);
      return k != i && Distance(PointOf(other, NearestParameter(other, middle)), middle) < near;
    };
    const TRectDbl around = Widened(MakeRect(middle, middle), near);
    // One segment whose middle has no other segment beside it settles the answer.
    if (std::ranges::none_of(path.SegmentsNear(around), passesToo)) return false;
  }
  return true;
}

void CloseOutline(CurveData& curve, int path) {
  const CurvePath& at = curve.paths[path];
  if (GapOf(at) >= kSameNode && IsOpenByAHair(at)) {
    // Computed before either node moves, because `at` refers to the curve being edited.
    const TNodeSimple corner =
        CornerBetween(SegmentOf(at, at.SegmentCount() - 1), SegmentOf(at, 0));
    MoveNodeTo(curve, {path, 0}, corner);
    MoveNodeTo(curve, {path, at.SegmentCount()}, corner);
  }
  SetClosed(curve, path, true);
}
