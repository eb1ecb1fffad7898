#include "model/Corner.h"

#include <cassert>
#include <cmath>
#include <numbers>

using std::numbers::pi;

namespace {

constexpr double kSameTurn = 0.05;  // degrees; two decimals of a millimetre on sides of 20 mm

TNodeSimple PointBefore(const TZelkOneSegment& arriving, CornerSight sight) {
  if (arriving.Type_ == 0 || sight == CornerSight::kChords) return arriving.StartNode;
  if (sight == CornerSight::kFlattening) return arriving.ApproxNode().last(2).front();
  for (const TNodeSimple handle : {arriving.EndControlNode, arriving.StartControlNode}) {
    if (handle != arriving.EndNode) return handle;
  }
  return arriving.StartNode;
}

TNodeSimple PointAfter(const TZelkOneSegment& leaving, CornerSight sight) {
  if (leaving.Type_ == 0 || sight == CornerSight::kChords) return leaving.EndNode;
  if (sight == CornerSight::kFlattening) return leaving.ApproxNode()[1];
  for (const TNodeSimple handle : {leaving.StartControlNode, leaving.EndControlNode}) {
    if (handle != leaving.StartNode) return handle;
  }
  return leaving.EndNode;
}

// Whether a node between two others lies in the middle of a straight edge. A bend so flat that it
// can't be folded still counts where the outline would leave the line.
bool IsSpare(TNodeSimple before, TNodeSimple node, TNodeSimple after) {
  constexpr double kLeastBend = 0.1;  // degrees
  constexpr double kStraight = 0.1;   // mm
  return pi - std::abs(AngleBetween(before, node, after)) < Radians(kLeastBend) &&
         std::abs(SignedDistanceToLine(before, after, node)) < kStraight;
}

}  // namespace

double AngleAt(const TZelkOnePath& path, int node, CornerSight sight) {
  const int count = path.SegmentCount();
  assert(node >= 0 && node <= count);
  if (!path.Closed() && (node == 0 || node == count)) return pi;
  const TZelkOneSegment& arriving = path.Segment[(node + count - 1) % count];
  const TZelkOneSegment& leaving = path.Segment[node % count];
  if (!arriving.IsParallel()) {
    return AngleBetween(PointBefore(arriving, sight), arriving.EndNode, PointAfter(leaving, sight));
  }
  const auto end = arriving.ApproxNode().last(2);
  return AngleBetween(end[0], end[1], leaving.ApproxNode()[1]);
}

double TurnAt(const TZelkOnePath& path, int node, CornerSight sight) {
  return 180 - Degrees(std::abs(AngleAt(path, node, sight)));
}

bool TurnsMoreThan(double degrees, double angle) {
  return 180 - Degrees(std::abs(angle)) > degrees + kSameTurn;
}

bool TurnsAtLeast(double degrees, double angle) {
  return 180 - Degrees(std::abs(angle)) > degrees - kSameTurn;
}

TNodeSimpleArr WithoutSpareNodes(const TNodeSimpleArr& nodes) {
  TNodeSimpleArr corners{nodes.front()};
  for (std::size_t i = 1; i + 1 < nodes.size(); ++i) {
    if (!IsSpare(corners.back(), nodes[i], nodes[i + 1])) corners.push_back(nodes[i]);
  }
  corners.push_back(nodes.back());
  if (corners.front() == corners.back() && corners.size() > 2 &&
      IsSpare(corners[corners.size() - 2], corners[0], corners[1])) {
    corners.erase(corners.begin());
    corners.back() = corners.front();
  }
  return corners;
}

std::vector<SegmentRun> SplitAtCorners(const TZelkOnePath& path, double degrees, double minimum,
                                       int first, std::optional<int> last) {
  const int end = last.value_or(path.SegmentCount() - 1);
  assert(first >= 0 && end < path.SegmentCount());
  path.Length();  // This settles which flattening the segments have.
  SegmentRun run{.first = first};
  for (int i = 0; i < first; ++i) run.offset += path.Segment[i].ApproxLength();
  std::vector<SegmentRun> runs;
  double walked = 0;
  for (int i = first; i <= end; ++i) {
    run.last = i;
    run.length += path.Segment[i].ApproxLength();
    walked += path.Segment[i].ApproxLength();
    if (i == end || (walked >= minimum && TurnsMoreThan(180 - degrees, AngleAt(path, i + 1)))) {
      runs.push_back(run);
      run = {.first = i + 1, .offset = run.offset + run.length};
    }
  }
  return runs;
}
