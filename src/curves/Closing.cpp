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

// Drops the last segments where they run past the path's start: only crumbs would be left of them.
void DropOverrun(CurveData& curve, int path) {
  const CurvePath& at = curve.paths[path];
  while (at.nodes.size() > 3) {
    const Bezier last = SegmentOf(at, at.SegmentCount() - 1);
    const double gap = GapOf(at);
    if (Distance(at.nodes.front().position, last.start) >= gap ||
        ControlPolygonLength(last) > 2 * gap)
      return;
    DeleteSegment(curve, path, at.SegmentCount() - 1);
  }
}

// Where the ends meet so that straight sides keep their direction.
TNodeSimple CornerBetween(const Bezier& last, const Bezier& first) {
  if (last.line && !first.line) return last.end;
  const auto isUpright = [](const Bezier& side) {
    return side.line && std::abs(side.end.X - side.start.X) < kSameNode;
  };
  const auto isLevel = [](const Bezier& side) {
    return side.line && std::abs(side.end.Y - side.start.Y) < kSameNode;
  };
  return {isUpright(last) && !isUpright(first) ? last.end.X : first.start.X,
          isLevel(last) && !isLevel(first) ? last.end.Y : first.start.Y};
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
    for (int end = 0; end < 2; ++end) {
      DropOverrun(curve, path);
      ReversePath(curve, path);
    }
    const TNodeSimple corner =
        CornerBetween(SegmentOf(at, at.SegmentCount() - 1), SegmentOf(at, 0));
    MoveNodeTo(curve, {path, 0}, corner);
    MoveNodeTo(curve, {path, at.SegmentCount()}, corner);
  }
  SetClosed(curve, path, true);
}
