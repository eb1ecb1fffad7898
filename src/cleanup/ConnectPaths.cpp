#include "cleanup/ConnectPaths.h"

#include <algorithm>
#include <limits>
#include <set>
#include <utility>

#include "bridge/DocumentJob.h"
#include "cleanup/BreakPath.h"
#include "cleanup/Conversion.h"
#include "curves/Closing.h"
#include "curves/CurveEdit.h"

namespace cleanup {

namespace {

constexpr int kNone = std::numeric_limits<int>::max();

TNodeSimple StartOf(const CurvePath& path) { return path.nodes.front().position; }
TNodeSimple EndOf(const CurvePath& path) { return path.nodes.back().position; }

// The open paths that are still to be joined, found by the cells of the plane in which they end.
class LoosePaths {
 public:
  LoosePaths(const std::vector<CurvePath>& paths, double tolerance)
      : paths_(paths), tolerance_(tolerance) {
    for (int i = 0; i < static_cast<int>(paths.size()); ++i) {
      if (!paths[i].closed)
        ends_.insert({{CellAt(StartOf(paths[i])), i}, {CellAt(EndOf(paths[i])), i}});
    }
  }

  bool Has(int path) const { return ends_.contains({CellAt(StartOf(paths_[path])), path}); }

  const CurvePath& Take(int path) {
    ends_.erase({CellAt(StartOf(paths_[path])), path});
    ends_.erase({CellAt(EndOf(paths_[path])), path});
    return paths_[path];
  }

  bool Meet(TNodeSimple a, TNodeSimple b) const {
    return SquaredDistance(a, b) < tolerance_ * tolerance_;
  }

  // The next path that has an end near one of the points. After the last one it begins anew.
  int NextNear(TNodeSimple a, TNodeSimple b, int after) const {
    const int next = std::min(FirstNear(a, after + 1), FirstNear(b, after + 1));
    return next != kNone ? next : std::min(FirstNear(a, 0), FirstNear(b, 0));
  }

 private:
  // Cells that lie far apart may share a number: that only costs time.
  double CellAt(TNodeSimple point) const {
    const double side = 4 * tolerance_;
    return std::floor(point.X / side) + 1e6 * std::floor(point.Y / side);
  }

  // Whatever is near a point lies in one of the four cells round it. The reach is more than the
  // tolerance and less than half a cell, so a rounding error makes no difference.
  int FirstNear(TNodeSimple point, int from) const {
    int first = kNone;
    const double reach = 1.5 * tolerance_;
    for (const TNodeSimple corner :
         {TNodeSimple{-reach, -reach}, {reach, -reach}, {-reach, reach}, {reach, reach}}) {
      const double cell = CellAt(point + corner);
      for (auto end = ends_.lower_bound({cell, from});
           end != ends_.end() && end->first == cell && end->second < first; ++end) {
        const CurvePath& path = paths_[end->second];
        if (Meet(point, StartOf(path)) || Meet(point, EndOf(path))) first = end->second;
      }
    }
    return first;
  }

  const std::vector<CurvePath>& paths_;
  double tolerance_;
  std::set<std::pair<double, int>> ends_;  // cell and path
};

// What a path is continued with, from its start and from its end on. All pieces lead away from it.
struct Continuation {
  CurveData atStart, atEnd;
};

Continuation TakeContinuation(LoosePaths& loose, int path) {
  Continuation taken;
  const CurvePath& first = loose.Take(path);
  TNodeSimple start = StartOf(first), end = EndOf(first);
  while ((path = loose.NextNear(start, end, path)) != kNone) {
    const CurvePath& piece = loose.Take(path);
    const double gaps[] = {
        SquaredDistance(start, StartOf(piece)), SquaredDistance(start, EndOf(piece)),
        SquaredDistance(end, StartOf(piece)), SquaredDistance(end, EndOf(piece))};
    int nearest = 0;
    for (int i = 1; i < 4; ++i) {
      if (gaps[i] <= gaps[nearest]) nearest = i;
    }
    CurveData& side = nearest < 2 ? taken.atStart : taken.atEnd;
    AppendPath(side, piece);
    if (nearest % 2 == 1) ReversePath(side, static_cast<int>(side.paths.size()) - 1);
    (nearest < 2 ? start : end) = EndOf(side.paths.back());
  }
  return taken;
}

// A single straight line stays open: closed, it would be cut there and back.
bool CanClose(const CurvePath& path) {
  return path.nodes.size() > 2 || path.nodes.front().segment == VGSegmentType::Curve;
}

}  // namespace

CurveData ConnectedPaths(const CurveData& curve, double tolerance, Progress& progress) {
  CurveData connected;
  for (const CurvePath& path : curve.paths) {
    if (path.closed) AppendPath(connected, path);
  }
  LoosePaths loose(curve.paths, tolerance);
  const int count = static_cast<int>(curve.paths.size());
  for (int i = 0; i < count; ++i) {
    if (!loose.Has(i)) continue;
    progress.Step(static_cast<double>(i) / count);
    const Continuation taken = TakeContinuation(loose, i);
    AppendPath(connected, curve.paths[i]);
    const int path = static_cast<int>(connected.paths.size()) - 1;
    ReversePath(connected, path);
    // The near end of each piece gives way to the end that the path has.
    for (const CurvePath& piece : taken.atStart.paths) ContinueAlong(connected, piece);
    ReversePath(connected, path);
    for (const CurvePath& piece : taken.atEnd.paths) ContinueAlong(connected, piece);

    const CurvePath& joined = connected.paths[path];
    if (loose.Meet(StartOf(joined), EndOf(joined)) && CanClose(joined))
      CloseOutline(connected, path);
  }
  return connected;
}

void ConnectOpenPaths(double tolerance, Progress& progress) {
  const DocumentJob job;
  const IVGShapeRange shapes = ConvertAndUngroupSelection();
  for (int i = 1; i <= shapes.Count(); ++i) {
    const IVGShape shape = shapes.Shape(i);
    if (shape.Type() != VGShapeType::Curve) continue;
    Progress ofShape(
        [&](int percent) { return progress.Step((i - 1 + percent / 100.0) / shapes.Count()); });
    CurveData connected = ConnectedPaths(shape.Curve().View(), tolerance, ofShape);
    ActiveDocument().ActiveLayer().CreateCurve(IVGCurve::Create(std::move(connected)));
    shape.Delete();
  }
}

}  // namespace cleanup
