#include "curves/Closing.h"

#include <cmath>

#include "curves/CurveEdit.h"
#include "curves/CurveMeasure.h"
#include "curves/Winding.h"

namespace {

double GapOf(const CurvePath& path) {
  return Distance(path.nodes.front().position, path.nodes.back().position);
}

// The diameter of a circle, the side of a square, twice the width of a long strip.
double WidthOf(const CurvePath& path) {
  double area = 0;
  for (int i = 0; i < path.SegmentCount(); ++i) {
    // The two halves of an eight must not cancel each other.
    area += std::abs(AreaSweptBy(SegmentOf(path, i), path.nodes.front().position));
  }
  return 4 * area / LengthOf(path);
}

// Where the ends meet so that straight sides keep their direction.
TNodeSimple CornerBetween(const Bezier& last, const Bezier& first) {
  if (last.line && !first.line) return last.end;
  if (last.line) {
    const auto corner = LineIntersection(last.start, last.end, first.start, first.end);
    const double gap = Distance(last.end, first.start);
    if (corner && Distance(*corner, first.start) < 1.5 * gap) return *corner;
  }
  return first.start;
}

}  // namespace

bool IsOpenByAHair(const CurvePath& path) {
  constexpr double kUnseen = 0.2;  // mm
  if (path.closed) return false;
  const double gap = GapOf(path);
  return gap < kSameNode || (gap < kUnseen && 15 * gap < WidthOf(path));
}

void CloseOutline(CurveData& curve, int path) {
  const CurvePath& at = curve.paths[path];
  if (GapOf(at) >= kSameNode && IsOpenByAHair(at)) {
    const TNodeSimple corner =
        CornerBetween(SegmentOf(at, at.SegmentCount() - 1), SegmentOf(at, 0));
    MoveNodeTo(curve, {path, 0}, corner);
    MoveNodeTo(curve, {path, at.SegmentCount()}, corner);
  }
  SetClosed(curve, path, true);
}
