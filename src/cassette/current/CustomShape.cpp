/*
 * Turns a selection of drawn lines into paths of straight edges with a joint at the start of each,
 * and answers questions about those edges. From converts and checks one path after another and
 * gives up at the first that fails. The constructor then numbers the edges through all paths, and
 * the lookups by edge go through that list. Nodes may change later, but the number of edges in a
 * path must not, or the list would point wrongly.
 */
#include "cassette/current/CustomShape.h"

#include <numbers>

#include "cassette/methods/Parameters.h"
#include "curves/CurveData.h"
#include "model/Corner.h"

namespace cassette::current {
namespace {

using std::numbers::pi;

constexpr double kAngleNoise = 1e-6;   // radians
constexpr double kNarrowestNotch = 5;  // degrees

TNodeSimpleArr Rectangle(double width, double height) {
  return {{0, 0}, {0, height}, {width, height}, {width, 0}, {0, 0}};
}

// A double node would wreck the flanges beside it, and is left out.
std::optional<CustomPath> StraightPath(const TZelkOnePath& path) {
  if (path.Segment.empty()) return std::nullopt;
  TNodeSimpleArr nodes{path.Segment.front().StartNode};
  for (const TZelkOneSegment& segment : path.Segment) {
    if (segment.Type_ != 0) return std::nullopt;
    if (Distance(nodes.back(), segment.EndNode) >= kSameNode) nodes.push_back(segment.EndNode);
  }
  // One node is left when no segment ends at least kSameNode away from the start, and that makes
  // no edge.
  if (nodes.size() < 2) return std::nullopt;
  // CustomPath::Closed() compares exactly, so the last node must equal the first and not just lie
  // near it.
  if (path.Closed()) nodes.back() = nodes.front();
  nodes = WithoutSpareNodes(nodes);
  return CustomPath{nodes, std::vector(nodes.size() - 1, Joint::kCorner)};
}

// An open line has nothing before edge 0, so its check starts at 1. A concave notch of 3 degrees
// is refused, while a convex tip of 3 degrees passes.
bool FoldsBack(const CustomPath& path) {
  for (int edge = path.Closed() ? 0 : 1; edge < path.EdgeCount(); ++edge) {
    const double angle = path.AngleAt(edge);
    if (angle < kAngleNoise && angle >= -Radians(kNarrowestNotch)) return true;
  }
  return false;
}

// Outer contours run clockwise afterwards, holes counter-clockwise.
TZelkOneCurve PrepareCustomShape(TZelkShapes shapes) {
  shapes.FixDirections(false);
  return std::move(shapes.Shape.front().Curve);
}

}  // namespace

// Edge 0 follows the last edge of a closed path, which starts at nodes[3] in a rectangle. Node 4
// only repeats node 0 and would give no direction.
double CustomPath::AngleAt(int edge) const {
  const TNodeSimple before = nodes[edge > 0 ? edge - 1 : EdgeCount() - 1];
  return AngleBetween(before, nodes[edge], nodes[edge + 1]);
}

CustomShape::CustomShape() : CustomShape({{Rectangle(1, 1), std::vector(4, Joint::kCorner)}}) {
  followsFace_ = true;
}

// After a face with 4 edges, edge 5 is {1, 1}, the second edge of the first hole.
CustomShape::CustomShape(std::vector<CustomPath> paths) : paths_(std::move(paths)) {
  for (int path = 0; path < std::ssize(paths_); ++path) {
    for (int edge = 0; edge < paths_[path].EdgeCount(); ++edge)
      CustomEdgeList.push_back({path, edge});
  }
}

std::optional<CustomShape> CustomShape::From(const TZelkShapes& selection) {
  if (selection.ShapeCount() != 1) return std::nullopt;
  const TZelkOneCurve curve = PrepareCustomShape(selection);
  std::vector<CustomPath> paths;
  for (const TZelkOnePath& drawn : curve.Path) {
    std::optional<CustomPath> path = StraightPath(drawn);
    if (!path || FoldsBack(*path)) return std::nullopt;
    if (!path->Closed() && curve.PathCount() > 1) return std::nullopt;
    paths.push_back(std::move(*path));
  }
  if (paths.empty()) return std::nullopt;
  return CustomShape(std::move(paths));
}

void CustomShape::FollowFace(double width, double height) {
  // Joints and edge numbers stay valid, as the new rectangle has 4 edges like the old one.
  if (followsFace_) paths_.front().nodes = Rectangle(width, height);
}

int CustomShape::NearestEdge(TNodeSimple point) const {
  const auto distance = [&](int edge) {
    const auto [start, end] = EndsOf(edge);
    return NearestTo(point, start, end).squaredDistance;
  };
  int nearest = 0;
  for (int edge = 1; edge < EdgeCount(); ++edge) {
    // On a tie the lower number stays.
    if (distance(edge) < distance(nearest)) nearest = edge;
  }
  return nearest;
}

std::pair<TNodeSimple, TNodeSimple> CustomShape::EndsOf(int edge) const {
  const auto [path, at] = CustomEdgeList[edge];
  return {paths_[path].nodes[at], paths_[path].nodes[at + 1]};
}

Joint& CustomShape::StartJoint(int edge) {
  const auto [path, at] = CustomEdgeList[edge];
  return paths_[path].joints[at];
}

Joint& CustomShape::EndJoint(int edge) {
  const auto [path, at] = CustomEdgeList[edge];
  // The last edge of a closed path ends where edge 0 starts, so edge 3 of a rectangle gives joint
  // 0.
  return paths_[path].joints[(at + 1) % paths_[path].EdgeCount()];
}

void CustomShape::ResetConcaveJoints() {
  if (!IsFace()) return;
  for (const auto [path, edge] : CustomEdgeList) {
    if (paths_[path].AngleAt(edge) < 0) paths_[path].joints[edge] = Joint::kCorner;
  }
}

}  // namespace cassette::current
