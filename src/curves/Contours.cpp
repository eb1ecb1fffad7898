#include "curves/Contours.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <utility>

#include "base/Watch.h"
#include "curves/Clipping.h"
#include "curves/CurveEdit.h"
#include "curves/CurveMeasure.h"
#include "curves/Parallel.h"
#include "curves/Winding.h"
#include "model/BoxTree.h"

namespace {

constexpr double kLongestTip = 10;  // times the distance; longer mitres are cut off
constexpr double kNeedle = -0.99;   // the cosine of the turn at a needle's point

// Where the parallels of two segments meet.
struct Joint {
  TNodeSimple before, after;  // the end of the first parallel and the start of the second
  std::vector<Bezier> link;   // the segments that connect these two points
};

std::vector<Bezier> RoundCorner(TNodeSimple centre, TNodeSimple start, TNodeSimple end,
                                double turn) {
  // A cubic's error grows with the sixth power of its arc's angle; it is 0.00027 radii at 90
  // degrees.
  const double quarters = std::abs(turn) / (std::numbers::pi / 2);
  const double most = std::pow(kParallelFit / (0.00027 * Distance(centre, start)), 1.0 / 6);
  const int count = std::max(1, static_cast<int>(std::ceil(quarters / std::min(most, 1.0) - 1e-6)));
  std::vector<Bezier> arc;
  for (int i = 1; i <= count; ++i) {
    const TNodeSimple from = arc.empty() ? start : arc.back().end;
    const TNodeSimple to = i == count ? end : RotatePoint(centre, start, turn * i / count);
    const std::vector<Bezier> part = ArcAbout(centre, from, to, turn / count);
    arc.insert(arc.end(), part.begin(), part.end());
  }
  return arc;
}

// Bridges the gap between two parallels on the outer side of a corner. `tip` is where their
// tangents cross.
std::vector<Bezier> GapFiller(TNodeSimple node, TNodeSimple end, TNodeSimple tip, TNodeSimple start,
                              double turn, VGCorner corner) {
  if (corner == VGCorner::Round) return RoundCorner(node, end, start, turn);
  if (corner == VGCorner::Bevel) return {StraightLine(end, start)};
  if (Distance(node, tip) <= kLongestTip * Distance(node, end)) {
    return {StraightLine(end, tip), StraightLine(tip, start)};
  }
  // The cut keeps the full distance from the node, which a bevel would all but touch.
  const double reach = std::tan(turn / 4);
  const TNodeSimple first = end - RightOf(end - node) * reach;
  const TNodeSimple second = start + RightOf(start - node) * reach;
  return {StraightLine(end, first), StraightLine(first, second), StraightLine(second, start)};
}

Joint JointOf(const Bezier& before, const Bezier& after, double distance, VGCorner corner) {
  const TNodeSimple node = after.start;
  const TNodeSimple arrives = DirectionOf(before, 1), leaves = DirectionOf(after, 0);
  const double across = Cross(arrives, leaves), along = Dot(arrives, leaves);
  const bool turnsBack =
      along < 0 && std::abs(across) < 1e-6;  // this counts as a turn to either side
  double turn = turnsBack ? std::copysign(std::numbers::pi, distance) : std::atan2(across, along);
  // At a needle's point the tangents can't be trusted to tell the outer side. An arc round the node
  // does no harm on the inner one.
  if (corner == VGCorner::Round && along < kNeedle && turn * distance < 0) {
    turn += std::copysign(2 * std::numbers::pi, distance);
  }
  const bool parts = turn * distance >= 0;
  const TNodeSimple end = node + RightOf(arrives) * distance;
  const TNodeSimple start = node + RightOf(leaves) * distance;
  // The parallels meet at the tangent of half the turn, which in this form is exact for right
  // angles. Where the path turns back they never meet.
  const double beyond = turnsBack ? kFarthest : distance * across / (1 + along);
  const TNodeSimple tip = end + arrives * beyond;

  const Parallel first(before, distance), second(after, distance);
  const bool runsBack = first.RunsBackAt(1) || second.RunsBackAt(0);
  const auto hasRoom = [&](const Bezier& segment) {
    return (segment.line && parts) || std::abs(beyond) < 0.3 * Distance(segment.start, segment.end);
  };
  const bool isSlight = Distance(node, tip) - std::abs(distance) < kHairsbreadth;
  if (isSlight && !runsBack && hasRoom(before) && hasRoom(after)) return {tip, tip, {}};

  std::vector<Bezier> filler;
  if (parts) filler = GapFiller(node, end, tip, start, turn, corner);
  if (parts && !runsBack) {
    const bool isTip = corner == VGCorner::Square;  // Its sides continue the parallels.
    Joint joint{end, start, std::move(filler)};
    if (isTip && after.line) {
      joint.after = joint.link.back().start;
      joint.link.pop_back();
    }
    if (isTip && before.line) {
      joint.before = joint.link.front().end;
      joint.link.erase(joint.link.begin());
    }
    return joint;
  }
  // The link passes through the node. Then the strip beside each segment is wound round once,
  // however short the segment is.
  Joint joint{first.PointAt(1), second.PointAt(0), {}};
  joint.link.push_back(StraightLine(joint.before, node));
  if (parts) {
    joint.link.push_back(StraightLine(node, end));
    joint.link.insert(joint.link.end(), filler.begin(), filler.end());
    joint.link.push_back(StraightLine(start, node));
  }
  joint.link.push_back(StraightLine(node, joint.after));
  return joint;
}

CurvePath PathOf(const std::vector<Bezier>& segments) {
  CurvePath path;
  path.closed = true;
  for (const Bezier& segment : segments) {
    if (segment.start == segment.end) continue;
    path.nodes.push_back({segment.start, segment.start, segment.start});
    if (segment.line) continue;
    path.nodes.back().segment = VGSegmentType::Curve;
    path.nodes.back().out = segment.control1;
  }
  std::size_t next = 0;
  for (const Bezier& segment : segments) {
    if (segment.start == segment.end) continue;
    next = (next + 1) % path.nodes.size();
    if (!segment.line) path.nodes[next].in = segment.control2;
  }
  return path;
}

// Returns the raw offset of a closed ring, to its right. It may cross itself: the offset area is
// where its winding number is positive.
template <class CornerAt>
CurvePath RingBeside(const std::vector<Bezier>& ring, double distance, const CornerAt& cornerAt) {
  const std::size_t count = ring.size();
  std::vector<Joint> joints(count);  // at the start of each segment
  for (std::size_t i = 0; i < count; ++i) {
    GoOn();
    joints[i] = JointOf(ring[(i + count - 1) % count], ring[i], distance, cornerAt(i));
  }
  std::vector<Bezier> pieces;
  for (std::size_t i = 0; i < count; ++i) {
    const Joint& next = joints[(i + 1) % count];
    for (const auto& part :
         {Parallel(ring[i], distance).Between(joints[i].after, next.before), next.link}) {
      pieces.insert(pieces.end(), part.begin(), part.end());
    }
  }
  return PathOf(pieces);
}

std::vector<Bezier> SegmentsOf(const CurvePath& path) {
  std::vector<Bezier> segments;
  for (int i = 0; i < path.SegmentCount(); ++i) segments.push_back(SegmentOf(path, i));
  return SegmentsWithoutHooks(segments);
}

std::vector<Bezier> Turned(std::vector<Bezier> segments) {
  std::ranges::reverse(segments);
  for (Bezier& segment : segments) {
    std::swap(segment.start, segment.end);
    std::swap(segment.control1, segment.control2);
  }
  return segments;
}

// Fitted parallels stray a little and can leave tiny holes between them. Such a hole is known by
// lying nearer to the source than the distance.
bool IsGap(const CurvePath& path, const CurveData& source, double distance) {
  const TRectDbl box = BoxOf(path);
  if (std::max(box.Width(), box.Height()) > distance / 20) return false;
  return HitAt(source, PointOf(SegmentOf(path, 0), 0.5), distance - 5 * kParallelFit).has_value();
}

// Closed paths that lie beside those of a source.
struct Rings {
  void Add(CurvePath path, bool isTurned = false) {
    if (path.nodes.size() < 2) return;
    AppendPath(curve, std::move(path));
    turned.push_back(isTurned);
  }
  CurveData LikeSource() && {
    for (std::size_t i = 0; i < turned.size(); ++i) {
      if (turned[i]) ReversePath(curve, static_cast<int>(i));
      FindSmoothNodes(curve.paths[i]);
    }
    return std::move(curve);
  }

  CurveData curve;
  std::vector<bool> turned;  // for each path, whether it runs against the source
};

// Returns the boundary of the area in which the rings' winding number is positive. The area lies to
// its left.
Rings AreaWithin(const Rings& rings, const CurveData& source, double distance) {
  std::vector<OwnedPath> paths;
  for (const CurvePath& ring : rings.curve.paths) paths.push_back({&ring, 0});
  Rings area;
  for (Boundary& boundary : BoundariesOf(paths, Cover::Positive)) {
    if (IsGap(boundary.path, source, distance)) continue;
    area.Add(std::move(boundary.path), rings.turned[boundary.source]);
    if (!boundary.areaOnLeft) ReversePath(area.curve, static_cast<int>(area.turned.size()) - 1);
  }
  return area;
}

// The boundary of an area as rings that don't cross and have the inside to their left.
struct Edges {
  explicit Edges(const CurveData& area) {
    std::vector<OwnedPath> paths;
    for (const CurvePath& path : area.paths) paths.push_back({&path, 0});
    for (const Boundary& edge : BoundariesOf(paths, Cover::Union)) {
      std::vector<Bezier> ring = SegmentsOf(edge.path);
      rings.push_back(edge.areaOnLeft ? std::move(ring) : Turned(std::move(ring)));
      turned.push_back(!edge.areaOnLeft);
    }
  }

  // The parallels of many short segments cross each other very often. Such a ring is offset in
  // several steps, of which the first ones smooth it.
  double LongestStep() const {
    double longest = kNothing;
    for (const std::vector<Bezier>& ring : rings) {
      constexpr double kCrossings = 2e5;
      double length = 0;
      for (const Bezier& segment : ring) {  // One segment alone may be a loop.
        const TNodeSimple middle = PointOf(segment, 0.5);
        length += Distance(segment.start, middle) + Distance(middle, segment.end);
      }
      const double count = static_cast<double>(ring.size());
      longest = std::min(longest, kCrossings * length / (count * count));
    }
    return longest;
  }

  std::vector<std::vector<Bezier>> rings;
  std::vector<bool> turned;  // for each ring, whether it runs against the given path
};

// Tells whether the offset swallows all that a ring encloses: a hole when the area grows, an island
// when it shrinks.
bool IsUsedUp(const std::vector<Bezier>& ring, double distance) {
  TRectDbl box = TRectDbl::Empty();
  double area = 0;
  for (const Bezier& segment : ring) {
    box.Grow(BoxOf(segment));
    area += AreaSweptBy(segment, ring[0].start);
  }
  return area * distance < 0 && std::abs(distance) >= std::min(box.Width(), box.Height()) / 2;
}

// Looks at a few points of a cubic only, since the contour of a corner is an arc about the node.
bool ComesNearer(const Bezier& segment, TNodeSimple node, double distance) {
  const double square = distance * distance;
  if (segment.line) return NearestTo(node, segment.start, segment.end).squaredDistance < square;
  return std::ranges::any_of(std::array{0.0, 0.25, 0.5, 0.75, 1.0}, [&](double part) {
    return SquaredDistance(PointOf(segment, part), node) < square;
  });
}

// A hook at a node hides the outer side of its corner, and the raw offset then runs up to the node.
// Adds a disc for every such node.
void AddDiscsAtHooks(Rings& contour, const Edges& edges, double distance, VGCorner corner) {
  std::vector<Bezier> segments;
  std::vector<TRectDbl> hulls;
  for (const CurvePath& path : contour.curve.paths) {
    for (int i = 0; i < path.SegmentCount(); ++i) {
      segments.push_back(SegmentOf(path, i));
      hulls.push_back(HullOf(segments.back()));
    }
  }
  const BoxTree tree(hulls);
  // A bevel may cut its corner down to a small part of the distance.
  const double room = std::abs(distance);
  const double least = corner == VGCorner::Bevel ? room / 20 : room - 5 * kParallelFit;
  for (const std::vector<Bezier>& ring : edges.rings) {
    for (const Bezier& segment : ring) {
      const TNodeSimple node = segment.start;
      bool isNear = false;
      tree.Visit(MakeRect(node, node), least,
                 [&](int i) { isNear = isNear || ComesNearer(segments[i], node, least); });
      if (!isNear) continue;
      const TNodeSimple rim = node + TNodeSimple{room, 0};
      const double turn = std::copysign(2 * std::numbers::pi, distance);
      contour.Add(PathOf(RoundCorner(node, rim, rim, turn)));
    }
  }
}

// The contour lies outside for a distance above 0, else inside.
CurveData ContourOf(const CurveData& area, const Edges& edges, double distance, VGCorner corner) {
  const double step = std::max(edges.LongestStep(), std::abs(distance) / 8);
  if (step < std::abs(distance)) {
    const double part = std::copysign(step, distance);
    const CurveData first = ContourOf(area, edges, part, corner);
    return ContourOf(first, Edges(first), distance - part, corner);
  }
  Rings rings;
  for (std::size_t i = 0; i < edges.rings.size(); ++i) {
    const std::vector<Bezier>& ring = edges.rings[i];
    if (IsUsedUp(ring, distance)) continue;
    // A bevel would all but touch a needle's point.
    const auto cornerAt = [&](std::size_t node) {
      if (corner != VGCorner::Bevel) return corner;
      const Bezier& before = ring[(node + ring.size() - 1) % ring.size()];
      const bool isNeedle = Dot(DirectionOf(before, 1), DirectionOf(ring[node], 0)) < kNeedle;
      return isNeedle ? VGCorner::Square : corner;
    };
    rings.Add(RingBeside(ring, distance, cornerAt), edges.turned[i]);
  }
  const double room = std::abs(distance);
  Rings contour = AreaWithin(rings, area, room);
  const std::size_t count = contour.turned.size();
  AddDiscsAtHooks(contour, edges, distance, corner);
  if (contour.turned.size() > count) contour = AreaWithin(contour, area, room);
  return std::move(contour).LikeSource();
}

// A square cap is a butt end on a line that is longer by half its width.
void Lengthen(std::vector<Bezier>& line, double length) {
  for (int ends = 0; ends < 2; ++ends) {
    Bezier& last = line.back();
    const TNodeSimple end = last.end + DirectionOf(last, 1) * length;
    if (last.line) {
      last = StraightLine(last.start, end);
    } else {
      line.push_back(StraightLine(last.end, end));
    }
    line = Turned(std::move(line));
  }
}

bool IsBeyond(const MitreLimit& limit, const Bezier& before, const Bezier& after) {
  const TNodeSimple origin = limit.look({});
  const TNodeSimple arrives = limit.look(DirectionOf(before, 1)) - origin;
  const TNodeSimple leaves = limit.look(DirectionOf(after, 0)) - origin;
  // A tip is 1 / cos(turn / 2) widths long.
  const double turn = std::atan2(Cross(arrives, leaves), Dot(arrives, leaves));
  return std::cos(turn / 2) * limit.length < 1;
}

// Tells whether a curve turns back between two nodes. Its line is round there.
bool TurnsBackOnItsWay(const CurvePath& path, const Bezier& before, const Bezier& after) {
  return !before.line && !after.line && Dot(DirectionOf(before, 1), DirectionOf(after, 0)) < 0 &&
         std::ranges::find(path.nodes, after.start, &CurveNode::position) == path.nodes.end();
}

// Returns the area within the distance of the paths, on both sides of them.
CurveData BandAlong(const CurveData& line, double distance, VGCap cap, VGCorner corner,
                    const MitreLimit& limit = {}) {
  const VGCorner end = cap == VGCap::Round ? VGCorner::Round : VGCorner::Bevel;
  const bool isPrinted = std::isfinite(limit.length);
  Rings rings;
  for (const CurvePath& path : line.paths) {
    if (path.nodes.size() < 2) continue;
    const auto cornerAt = [&](const std::vector<Bezier>& ring, std::size_t node) {
      const Bezier& before = ring[(node + ring.size() - 1) % ring.size()];
      if (isPrinted && TurnsBackOnItsWay(path, before, ring[node])) return VGCorner::Round;
      const bool isCut = corner == VGCorner::Square && IsBeyond(limit, before, ring[node]);
      return isCut ? VGCorner::Bevel : corner;
    };
    std::vector<Bezier> there = SegmentsOf(path);
    if (!path.closed && cap == VGCap::Square) Lengthen(there, distance);
    const std::vector<Bezier> back = Turned(there);
    if (path.closed) {
      for (const std::vector<Bezier>* ring : {&std::as_const(there), &back}) {
        const auto corners = [&](std::size_t node) { return cornerAt(*ring, node); };
        rings.Add(RingBeside(*ring, distance, corners));
      }
      continue;
    }
    there.insert(there.end(), back.begin(), back.end());
    rings.Add(RingBeside(there, distance, [&](std::size_t node) {
      return node == 0 || node == back.size() ? end : cornerAt(there, node);
    }));
  }
  return AreaWithin(rings, line, distance).LikeSource();
}

// Tells whether crossings cut the paths into many more edges than they have segments. Paths that
// run together don't qualify: they cancel each other, so their length is missing from the edges.
bool IsTangle(const CurveData& area, const Edges& edges) {
  constexpr std::size_t kEdgesPerSegment = 4;
  std::size_t segments = 0, pieces = 0;
  for (const CurvePath& path : area.paths) segments += path.nodes.size();
  for (const std::vector<Bezier>& ring : edges.rings) pieces += ring.size();
  if (pieces <= kEdgesPerSegment * segments) return false;
  double length = 0;
  for (const std::vector<Bezier>& ring : edges.rings) {
    for (const Bezier& segment : ring) length += LengthOf(segment);
  }
  // Specks between crossings are dropped from the edges, so a little length may be missing.
  return length > LengthOf(area) * (1 - 1e-3);
}

// The parallels of thousands of small pieces would all cross each other. The band along the few
// given segments has the same edges: those outside the area are the outer contour, the rest the
// inner one.
CurveData ContourOfTangle(const CurveData& area, double distance, VGCorner corner) {
  CurveData band = BandAlong(area, std::abs(distance), VGCap::Butt, corner);
  const VGPlace side = distance > 0 ? VGPlace::Outside : VGPlace::Inside;
  std::erase_if(band.paths, [&](const CurvePath& path) {
    return PlaceOf(area, path.nodes[0].position, 0) != side;
  });
  return band;
}

}  // namespace

std::vector<CurveData> ContoursOf(const CurveData& area, VGSide side, double offset,
                                  VGCorner corner, int steps) {
  CurveData closed = area;
  std::erase_if(closed.paths,
                [](const CurvePath& path) { return !path.closed || path.nodes.size() < 2; });
  if (closed.paths.empty()) return {};
  if (offset == 0) return {closed};
  const Edges edges(closed);
  // The two sides of a narrower band would run into each other.
  const bool isTangle = std::abs(offset) > kHairsbreadth && IsTangle(closed, edges);
  const double outward = side == VGSide::Outside ? offset : -offset;
  std::vector<CurveData> contours;
  for (int step = 1; step <= steps; ++step) {
    CurveData contour = isTangle ? ContourOfTangle(closed, outward * step, corner)
                                 : ContourOf(closed, edges, outward * step, corner);
    if (contour.paths.empty()) break;
    contours.push_back(std::move(contour));
  }
  return contours;
}

CurveData ContourOf(const CurveData& area, VGSide side, double offset, VGCorner corner) {
  std::vector<CurveData> contours = ContoursOf(area, side, offset, corner);
  return contours.empty() ? CurveData() : std::move(contours.front());
}

CurveData StrokeArea(const CurveData& line, double width, VGCap cap, VGJoin join,
                     const MitreLimit& limit) {
  const VGCorner corner = join == VGJoin::Round   ? VGCorner::Round
                          : join == VGJoin::Bevel ? VGCorner::Bevel
                                                  : VGCorner::Square;
  return BandAlong(line, width / 2, cap, corner, limit);
}
