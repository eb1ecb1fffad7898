#include "curves/Corners.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>
#include <optional>

#include "base/Watch.h"
#include "curves/CurveMeasure.h"

using std::numbers::pi;

namespace {

// Both arms start at the corner: `back` is the segment that arrives there, turned round.
struct Corner {
  Bezier back, on;
  TNodeSimple backWay = DirectionOf(back, 0), onWay = DirectionOf(on, 0);
  // The angle by which the path turns here, in radians; to the left is positive.
  double turn = std::atan2(Dot(LeftOf(onWay), backWay), -Dot(onWay, backWay));
};

// Where an arm is cut.
struct Spot {
  double parameter = 0;  // from the corner
  double length = 0;     // from the corner
  TNodeSimple point;
};

struct Cut {
  Spot back, on;
  std::vector<Bezier> piece;  // what takes the corner's place
};
using Cutter = std::function<std::optional<Cut>(const Corner&)>;

std::optional<Spot> SpotAt(const Bezier& arm, double length) {
  if (!(length <= LengthOf(arm) + kSameNode)) return std::nullopt;
  const double parameter = ParameterAt(arm, length);
  if (arm.line) return Spot{parameter, length, arm.start + DirectionOf(arm, 0) * length};
  return Spot{parameter, length, PointOf(arm, parameter)};
}

Spot SpotOf(const Bezier& arm, double parameter) {
  return {parameter, LengthUpTo(arm, parameter), PointOf(arm, parameter)};
}

// Finds the first root of a function that starts below zero. NaN counts as below zero.
std::optional<double> FirstZero(const std::function<double(double)>& value) {
  constexpr int kSteps = 32;
  int step = 1;
  while (step <= kSteps && !(value(step / double{kSteps}) >= 0)) ++step;
  if (step > kSteps) return std::nullopt;
  double low = (step - 1) / double{kSteps}, high = step / double{kSteps};
  for (int i = 0; i < 45; ++i) {
    const double middle = (low + high) / 2;
    (value(middle) < 0 ? low : high) = middle;
  }
  return high;
}

Cut RoundCut(TNodeSimple centre, const Spot& back, const Spot& on) {
  const double sweep = AngleBetween(back.point, centre, on.point);
  return {back, on, ArcAbout(centre, back.point, on.point, sweep)};
}

// A circle rolls into the corner until it touches both arms.
std::optional<Cut> Fillet(const Corner& corner, double radius) {
  const double side = corner.turn > 0 ? -radius : radius;
  const auto centreAt = [&](double parameter) {  // of the circle tangent to the first arm there
    return PointOf(corner.back, parameter) + LeftOf(DirectionOf(corner.back, parameter)) * side;
  };
  if (corner.back.line && corner.on.line) {
    // The length is the radius times the tangent of half the turn; this form is exact for right
    // angles.
    const double length = radius * std::abs(Dot(LeftOf(corner.onWay), corner.backWay)) /
                          (1 - Dot(corner.onWay, corner.backWay));
    const auto back = SpotAt(corner.back, length), on = SpotAt(corner.on, length);
    if (!back || !on) return std::nullopt;
    return RoundCut(centreAt(back->parameter), *back, *on);
  }
  const auto touch = FirstZero([&](double parameter) {
    const TNodeSimple centre = centreAt(parameter);
    return Distance(PointOf(corner.on, NearestParameter(corner.on, centre)), centre) - radius;
  });
  if (!touch) return std::nullopt;
  const TNodeSimple centre = centreAt(*touch);
  const Spot on = SpotOf(corner.on, NearestParameter(corner.on, centre));
  const double slant = Dot(DirectionOf(corner.on, on.parameter), on.point - centre) / radius;
  if (std::abs(slant) > 0.01) return std::nullopt;  // it touches only an end of the arm
  return RoundCut(centre, SpotOf(corner.back, *touch), on);
}

std::optional<Cut> Scallop(const Corner& corner, double radius) {
  const auto cut = [&](const Bezier& arm) -> std::optional<Spot> {
    if (arm.line) return SpotAt(arm, radius);
    const auto parameter =
        FirstZero([&](double at) { return Distance(arm.start, PointOf(arm, at)) - radius; });
    if (!parameter) return std::nullopt;
    return SpotOf(arm, *parameter);
  };
  const auto back = cut(corner.back), on = cut(corner.on);
  if (!back || !on) return std::nullopt;
  return RoundCut(corner.on.start, *back, *on);
}

std::optional<Cut> Chamfer(const Corner& corner, double arriving, double leaving) {
  const auto back = SpotAt(corner.back, arriving), on = SpotAt(corner.on, leaving);
  if (!back || !on) return std::nullopt;
  return Cut{*back, *on, {StraightLine(back->point, on->point)}};
}

// The cuts of one path.
struct PathCuts {
  std::vector<std::optional<Cut>> cuts;  // by node
  bool refused = false;                  // the cut didn't fit at one node or more

  bool Any() const {
    return std::ranges::any_of(cuts, [](const auto& cut) { return cut.has_value(); });
  }
};

PathCuts CutsOf(const CurvePath& path, std::span<const std::uint32_t> sorted, const Cutter& cut) {
  constexpr double kSmooth = Radians(1);
  const int count = static_cast<int>(path.nodes.size());
  PathCuts result{std::vector<std::optional<Cut>>(path.nodes.size())};
  for (int i = path.closed ? 0 : 1; i < path.SegmentCount(); ++i) {
    if (!std::ranges::binary_search(sorted, path.nodes[i].id)) continue;
    GoOn();
    Bezier back = SegmentOf(path, (i + count - 1) % count);
    std::swap(back.start, back.end);
    std::swap(back.control1, back.control2);
    const Corner corner{back, SegmentOf(path, i)};
    if (std::abs(corner.turn) < kSmooth) continue;
    const bool foldsBack = std::abs(corner.turn) > pi - kSmooth;
    if (!foldsBack) result.cuts[i] = cut(corner);
    if (!result.cuts[i]) result.refused = true;
  }

  // The cuts at the two ends of a segment must not overlap.
  std::vector<bool> tight(path.nodes.size());
  for (int i = 0; i < path.SegmentCount(); ++i) {
    const int end = (i + 1) % count;
    if (!result.cuts[i] || !result.cuts[end]) continue;
    const double taken = result.cuts[i]->on.length + result.cuts[end]->back.length;
    if (taken > LengthOf(SegmentOf(path, i)) + kSameNode) tight[i] = tight[end] = true;
  }
  for (int i = 0; i < count; ++i) {
    if (!tight[i]) continue;
    result.cuts[i].reset();
    result.refused = true;
  }
  return result;
}

// A segment together with the properties of its start node.
struct Edge {
  Bezier segment;
  std::uint32_t id;
  VGNodeType type;
  bool selected = false;
};

// Rebuilds the path from the edges. Tiny gaps between them are closed by moving the earlier one's
// end.
void SetEdges(CurvePath& path, const std::vector<Edge>& edges) {
  std::vector<CurveNode> nodes;
  for (const Edge& edge : edges) {
    const TNodeSimple start = edge.segment.start;
    nodes.push_back({start, start, edge.segment.line ? start : edge.segment.control1, edge.id,
                     edge.type, edge.segment.line ? VGSegmentType::Line : VGSegmentType::Curve,
                     edge.selected});
  }
  if (!path.closed) nodes.push_back(path.nodes.back());
  for (std::size_t i = 0; i < edges.size(); ++i) {
    const Bezier& segment = edges[i].segment;
    CurveNode& end = nodes[(i + 1) % nodes.size()];
    if (!segment.line) end.in = segment.control2 + (end.position - segment.end);
  }
  path.nodes = std::move(nodes);
}

void Apply(CurvePath& path, const std::vector<std::optional<Cut>>& cuts, VGNodeType joint) {
  std::vector<Edge> edges;
  for (int i = 0; i < path.SegmentCount(); ++i) {
    const CurveNode& start = path.nodes[i];
    const auto& before = cuts[i];
    const auto& after = cuts[(i + 1) % cuts.size()];
    Edge rest{SegmentOf(path, i), start.id, before ? joint : start.type, start.selected};
    const double taken = (before ? before->on.length : 0) + (after ? after->back.length : 0);
    const bool usedUp = (before || after) && LengthOf(rest.segment) - taken < kSameNode;
    if (!usedUp) {
      rest.segment = PartOf(rest.segment, before ? before->on.parameter : 0,
                            after ? 1 - after->back.parameter : 1);
      if (before) rest.segment.start = before->on.point;
      if (after) rest.segment.end = after->back.point;
      edges.push_back(rest);
    }
    if (!after) continue;
    for (const Bezier& part : after->piece) {
      const bool first = &part == &after->piece.front();
      if (first && usedUp && !before) {  // the cut reaches the previous node, which keeps its id
        rest.segment = part;
        rest.segment.start = start.position;
        edges.push_back(rest);
      } else {
        edges.push_back({part, NewPartId(), first ? joint : VGNodeType::Smooth});
      }
    }
  }
  SetEdges(path, edges);
}

void CutCorners(CurveData& curve, std::span<const std::uint32_t> nodes, VGNodeType joint,
                const Cutter& cut) {
  std::vector<std::uint32_t> sorted(nodes.begin(), nodes.end());
  std::ranges::sort(sorted);
  std::vector<PathCuts> cuts;
  bool refused = false, done = false;
  for (const CurvePath& path : curve.paths) {
    cuts.push_back(CutsOf(path, sorted, cut));
    refused |= cuts.back().refused;
    done |= cuts.back().Any();
  }
  if (refused && !done) throw HostError("The corners are too large for the segments beside them.");
  for (std::size_t i = 0; i < cuts.size(); ++i) {
    if (cuts[i].Any()) Apply(curve.paths[i], cuts[i].cuts, joint);
  }
}

}  // namespace

void FilletNodes(CurveData& curve, std::span<const std::uint32_t> nodes, double radius) {
  if (radius < kSameNode) return;
  CutCorners(curve, nodes, VGNodeType::Smooth,
             [&](const Corner& corner) { return Fillet(corner, radius); });
}

void ScallopNodes(CurveData& curve, std::span<const std::uint32_t> nodes, double radius) {
  if (radius < kSameNode) return;
  CutCorners(curve, nodes, VGNodeType::Cusp,
             [&](const Corner& corner) { return Scallop(corner, radius); });
}

void ChamferNodes(CurveData& curve, std::span<const std::uint32_t> nodes, double arriving,
                  double leaving) {
  if (std::min(arriving, leaving) < kSameNode) return;
  CutCorners(curve, nodes, VGNodeType::Cusp,
             [&](const Corner& corner) { return Chamfer(corner, arriving, leaving); });
}
