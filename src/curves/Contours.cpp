#include "curves/Contours.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <optional>

#include "curves/Clipping.h"
#include "curves/CurveEdit.h"
#include "curves/CurveMeasure.h"

namespace {

constexpr double kFit = 0.006;           // mm; what a new curve may stray
constexpr double kLongestTip = 10;       // in offsets; sharper corners are cut off
constexpr double kHairsbreadth = 0.002;  // mm; too small to be drawn

TNodeSimple RightOf(TNodeSimple way) { return {way.Y, -way.X}; }

// One segment with what lies at a distance to the right of it, where that is negative to the left.
//
// Where the curve bends towards that side more tightly than the distance, the points at that
// distance lie nearer to other parts of it. There the path follows the centres of its bends: so it
// goes round nothing that lies nearer than the distance.
class Parallel {
 public:
  Parallel(const Bezier& segment, double distance) : curve_(segment), distance_(distance) {}

  // From one point to the other; both lie on the lines along the ends, a hair from them at most.
  std::vector<Bezier> Between(TNodeSimple start, TNodeSimple end) const {
    if (curve_.line) return {StraightLine(start, end)};
    std::vector<Bezier> pieces;
    Add(0, 1, start, end, 0, pieces);
    return pieces;
  }
  // Whether it runs back there.
  bool RunsBackAt(double t) const { return StretchAt(t) < 0; }
  // On the parallel, or where that runs back on the centre of the bend.
  TNodeSimple PointAt(double t) const {
    const double stretch = StretchAt(t);
    const double reach = stretch >= 0 ? distance_ : distance_ / (1 - stretch);
    return PointOf(curve_, t) + RightOf(DirectionOf(curve_, t)) * reach;
  }

 private:
  // How much longer the parallel is than the curve there; below 0 it runs back.
  double StretchAt(double t) const;
  void Add(double from, double to, TNodeSimple start, TNodeSimple end, int depth,
           std::vector<Bezier>& pieces) const;
  std::optional<Bezier> Fit(double from, double to, TNodeSimple start, TNodeSimple end) const;

  Bezier curve_;
  double distance_;
};

double Parallel::StretchAt(double t) const {
  const Velocity velocity(curve_);
  const TNodeSimple way = velocity.At(t);
  const double speed = std::sqrt(Dot(way, way));
  if (curve_.line || speed < 1e-9) return 1;
  return 1 + distance_ * Cross(way, velocity.ChangeAt(t)) / (speed * speed * speed);
}

void Parallel::Add(double from, double to, TNodeSimple start, TNodeSimple end, int depth,
                   std::vector<Bezier>& pieces) const {
  constexpr int kProbes = 8;
  const auto probe = [&](int i) { return from + (to - from) * (i + 0.5) / kProbes; };
  std::array<bool, kProbes> back;
  bool isPoint = Distance(start, end) < kHairsbreadth;
  for (int i = 0; i < kProbes; ++i) {
    back[i] = StretchAt(probe(i)) < 0;
    isPoint = isPoint && Distance(start, PointAt(probe(i))) < kHairsbreadth;
  }
  if (isPoint || depth > 12) {
    pieces.push_back(StraightLine(start, end));
    return;
  }
  for (int i = 1; i < kProbes; ++i) {
    if (back[i] == back[0]) continue;
    double low = probe(i - 1), high = probe(i);
    for (int step = 0; step < 40; ++step) {
      const double middle = (low + high) / 2;
      ((StretchAt(middle) < 0) == back[0] ? low : high) = middle;
    }
    const TNodeSimple turn = PointAt(low);
    Add(from, low, start, turn, depth + 1, pieces);
    Add(low, to, turn, end, depth + 1, pieces);
    return;
  }
  if (back[0]) {
    for (int i = 0; i < kProbes; ++i) {
      const TNodeSimple next = PointAt(probe(i));
      pieces.push_back(StraightLine(start, next));
      start = next;
    }
    pieces.push_back(StraightLine(start, end));
    return;
  }
  if (const auto whole = Fit(from, to, start, end)) {
    pieces.push_back(*whole);
    return;
  }
  const double middle = (from + to) / 2;
  const TNodeSimple half = PointAt(middle);
  Add(from, middle, start, half, depth + 1, pieces);
  Add(middle, to, half, end, depth + 1, pieces);
}

// One cubic that leaves and arrives like the parallel. The lengths of its handles are found by
// Gauss and Newton's method, so that it passes some points between.
std::optional<Bezier> Parallel::Fit(double from, double to, TNodeSimple start,
                                    TNodeSimple end) const {
  constexpr int kPoints = 7;
  struct Aim {
    TNodeSimple point;
    double at;  // on the new curve
  };
  std::array<Aim, kPoints> aims;
  for (int i = 0; i < kPoints; ++i) {
    const double part = (i + 1.0) / (kPoints + 1);
    aims[i] = {PointAt(from + (to - from) * part), part};
  }
  const TNodeSimple leaves = DirectionOf(curve_, from), arrives = DirectionOf(curve_, to);
  const double chord = Distance(start, end);
  const auto handle = [&](double t) {
    const TNodeSimple way = Velocity(curve_).At(t);
    const double length = std::sqrt(Dot(way, way)) * StretchAt(t) * (to - from) / 3;
    return std::clamp(length, chord * 0.01, chord * 2);
  };
  double first = handle(from), second = handle(to);
  for (int round = 0;; ++round) {
    const Bezier fit{start, start + leaves * first, end - arrives * second, end};
    const Velocity velocity(fit);
    double ff = 1e-9, fs = 0, ss = 1e-9, fe = 0, se = 0, worst = 0;
    for (Aim& aim : aims) {
      TNodeSimple way = velocity.At(aim.at);
      const double square = std::max(Dot(way, way), 1e-18);
      aim.at += Dot(aim.point - PointOf(fit, aim.at), way) / square;
      aim.at = std::clamp(aim.at, 0.0, 1.0);
      way = velocity.At(aim.at);
      const TNodeSimple aside = RightOf(way) * (1 / std::sqrt(std::max(Dot(way, way), 1e-18)));
      const double error = Dot(aim.point - PointOf(fit, aim.at), aside);
      const double rest = 1 - aim.at;
      const double byFirst = 3 * aim.at * rest * rest * Dot(leaves, aside);
      const double bySecond = -3 * aim.at * aim.at * rest * Dot(arrives, aside);
      ff += byFirst * byFirst;
      fs += byFirst * bySecond;
      ss += bySecond * bySecond;
      fe += byFirst * error;
      se += bySecond * error;
      worst = std::max(worst, std::abs(error));
    }
    if (worst < kFit / 4 || (round == 5 && worst < kFit)) return fit;
    const double across = ff * ss - fs * fs;
    if (round == 5 || across < 1e-16) return std::nullopt;
    first += (fe * ss - se * fs) / across;
    second += (se * ff - fe * fs) / across;
    first = std::max(first, chord * 0.01);
    second = std::max(second, chord * 0.01);
    if (!(first + second < 4 * chord)) return std::nullopt;
  }
}

// Where the parallels of two segments meet.
struct Joint {
  TNodeSimple before, after;  // where the one ends and the next starts
  std::vector<Bezier> link;   // between them
};

std::vector<Bezier> RoundCorner(TNodeSimple centre, TNodeSimple start, TNodeSimple end,
                                double turn) {
  // A cubic strays from its arc with the sixth power of the turn, by 0.00027 radii on a quarter.
  const double quarters = std::abs(turn) / (std::numbers::pi / 2);
  const double most = std::pow(kFit / (0.00027 * Distance(centre, start)), 1.0 / 6);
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

// The gap between the parallels at a node where they part, from the end of the one to the start of
// the other. `tip` is where they would meet if they went on straight.
std::vector<Bezier> GapFiller(TNodeSimple node, TNodeSimple end, TNodeSimple tip, TNodeSimple start,
                              double turn, VGCorner corner) {
  if (corner == VGCorner::Round) return RoundCorner(node, end, start, turn);
  const bool tooSharp = !(Distance(node, tip) <= kLongestTip * Distance(node, end));
  if (corner == VGCorner::Bevel || tooSharp) return {StraightLine(end, start)};
  return {StraightLine(end, tip), StraightLine(tip, start)};
}

Joint JointOf(const Bezier& before, const Bezier& after, double distance, VGCorner corner) {
  const TNodeSimple node = after.start;
  const TNodeSimple arrives = DirectionOf(before, 1), leaves = DirectionOf(after, 0);
  const double across = Cross(arrives, leaves), along = Dot(arrives, leaves);
  const bool turnsBack = along < 0 && std::abs(across) < 1e-6;  // to any side
  const double turn =
      turnsBack ? std::copysign(std::numbers::pi, distance) : std::atan2(across, along);
  const bool parts = turn * distance >= 0;
  const TNodeSimple end = node + RightOf(arrives) * distance;
  const TNodeSimple start = node + RightOf(leaves) * distance;
  // Written with the tangent of half the turn like this, right angles are exact.
  const double beyond = distance * across / (1 + along);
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
    const bool isTip = filler.size() == 2 && filler[0].end == tip;
    Joint joint{end, start, std::move(filler)};
    if (isTip && after.line) {
      joint.after = tip;
      joint.link.pop_back();
    }
    if (isTip && before.line) {
      joint.before = tip;
      joint.link.erase(joint.link.begin());
    }
    return joint;
  }
  // By way of the node: so the strip beside each segment is run round by itself.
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

// What runs at a distance to the right of a ring of segments. It crosses itself; what it runs round
// more often to the left than to the right is the ring's area, grown by all within the distance.
template <class CornerAt>
CurvePath RingBeside(const std::vector<Bezier>& ring, double distance, const CornerAt& cornerAt) {
  const std::size_t count = ring.size();
  std::vector<Joint> joints(count);  // at the start of each segment
  for (std::size_t i = 0; i < count; ++i) {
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
  return segments;
}

std::vector<Bezier> Turned(std::vector<Bezier> segments) {
  std::ranges::reverse(segments);
  for (Bezier& segment : segments) {
    std::swap(segment.start, segment.end);
    std::swap(segment.control1, segment.control2);
  }
  return segments;
}

// A path that lies nearer to the source than the distance is a gap between pieces that stray a
// little. Only small ones need a look.
bool IsGap(const CurvePath& path, const CurveData& source, double distance) {
  const TRectDbl box = BoxOf(path);
  if (std::max(box.Width(), box.Height()) > distance / 20) return false;
  return HitAt(source, PointOf(SegmentOf(path, 0), 0.5), distance - 5 * kFit).has_value();
}

// The area that the rings run round to the left, with its edge at a distance from the source. Each
// path of it runs like its ring, or against it.
CurveData AreaWithin(const std::vector<CurvePath>& rings, const std::vector<bool>& turned,
                     const CurveData& source, double distance) {
  std::vector<OwnedPath> paths;
  for (const CurvePath& ring : rings) {
    if (ring.nodes.size() > 1) paths.push_back({&ring, 0});
  }
  CurveData area;
  for (Boundary& boundary : BoundariesOf(paths, Cover::Positive)) {
    if (IsGap(boundary.path, source, distance)) continue;
    AppendPath(area, std::move(boundary.path));
    const std::ptrdiff_t ring = paths[boundary.source].path - rings.data();
    if (turned[ring]) ReversePath(area, static_cast<int>(area.paths.size()) - 1);
    FindSmoothNodes(area.paths.back());
  }
  return area;
}

// The edges of an area, with what lies inside to their left.
struct Edges {
  explicit Edges(const CurveData& area) {
    std::vector<OwnedPath> paths;
    for (const CurvePath& path : area.paths) {
      if (path.closed && path.nodes.size() > 1) paths.push_back({&path, 0});
    }
    for (const Boundary& edge : BoundariesOf(paths, Cover::Union)) {
      std::vector<Bezier> ring = SegmentsOf(edge.path);
      rings.push_back(edge.areaOnLeft ? std::move(ring) : Turned(std::move(ring)));
      turned.push_back(!edge.areaOnLeft);
    }
  }

  // A ring of many short segments is full of corners that cross each other's surroundings. So it
  // is widened in steps: the first ones smooth it.
  double LongestStep() const {
    double longest = kNothing;
    for (const std::vector<Bezier>& ring : rings) {
      constexpr double kCrossings = 2e5;
      double length = 0;
      for (const Bezier& segment : ring) length += Distance(segment.start, segment.end);
      const double count = static_cast<double>(ring.size());
      longest = std::min(longest, kCrossings * length / (count * count));
    }
    return longest;
  }

  std::vector<std::vector<Bezier>> rings;
  std::vector<bool> turned;  // whose path runs the other way
};

// Whether nothing is left of what a ring encloses: a hole that the area grows into, or the area
// itself. To the right of the ring lies what the distance takes.
bool IsUsedUp(const std::vector<Bezier>& ring, double distance) {
  TRectDbl box = TRectDbl::Empty();
  double twiceArea = 0;
  for (const Bezier& segment : ring) {
    box.Grow(BoxOf(segment));
    twiceArea += Cross(segment.start - ring[0].start, segment.end - ring[0].start);
  }
  return twiceArea * distance < 0 && std::abs(distance) >= std::min(box.Width(), box.Height()) / 2;
}

// Outside for a distance above 0, else inside.
CurveData ContourOf(const CurveData& area, const Edges& edges, double distance, VGCorner corner) {
  const double step = std::max(edges.LongestStep(), std::abs(distance) / 8);
  if (step < std::abs(distance)) {
    const double part = std::copysign(step, distance);
    const CurveData first = ContourOf(area, edges, part, corner);
    return ContourOf(first, Edges(first), distance - part, corner);
  }
  std::vector<CurvePath> rings;
  for (const std::vector<Bezier>& ring : edges.rings) {
    rings.push_back(IsUsedUp(ring, distance)
                        ? CurvePath()
                        : RingBeside(ring, distance, [&](std::size_t) { return corner; }));
  }
  return AreaWithin(rings, edges.turned, area, std::abs(distance));
}

}  // namespace

std::vector<CurveData> ContoursOf(const CurveData& area, VGSide side, double offset,
                                  VGCorner corner, int steps) {
  if (offset == 0) {
    CurveData copy = area;
    std::erase_if(copy.paths, [](const CurvePath& path) { return !path.closed; });
    if (copy.paths.empty()) return {};
    return {copy};
  }
  const Edges edges(area);
  const double outward = side == VGSide::Outside ? offset : -offset;
  std::vector<CurveData> contours;
  for (int step = 1; step <= steps; ++step) {
    CurveData contour = ContourOf(area, edges, outward * step, corner);
    if (contour.paths.empty()) break;
    contours.push_back(std::move(contour));
  }
  return contours;
}

CurveData StrokeArea(const CurveData& line, double width, VGCap cap, VGJoin join) {
  const VGCorner corner = join == VGJoin::Round ? VGCorner::Round : VGCorner::Square;
  const VGCorner end = cap == VGCap::Round ? VGCorner::Round : VGCorner::Bevel;
  std::vector<CurvePath> rings;
  for (const CurvePath& path : line.paths) {
    if (path.nodes.size() < 2) continue;
    std::vector<Bezier> there = SegmentsOf(path), back = Turned(there);
    const auto corners = [&](std::size_t) { return corner; };
    if (path.closed) {
      rings.push_back(RingBeside(there, width / 2, corners));
      rings.push_back(RingBeside(back, width / 2, corners));
      continue;
    }
    const std::size_t turn = there.size();
    there.insert(there.end(), back.begin(), back.end());
    rings.push_back(RingBeside(there, width / 2, [&](std::size_t node) {
      return node == 0 || node == turn ? end : corner;
    }));
  }
  return AreaWithin(rings, std::vector<bool>(rings.size()), line, width / 2);
}
