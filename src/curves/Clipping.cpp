#include "curves/Clipping.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>

#include "base/Parallel.h"
#include "base/Watch.h"
#include "curves/CurveEdit.h"
#include "curves/CurveMeasure.h"
#include "curves/FlatPaths.h"
#include "curves/PolygonClipper.h"

namespace {

using ClipperLib::IntPoint;

// A stretch of one source segment that the boundary follows, from one parameter to the other.
struct Run {
  int source;
  double from, to;

  bool Forward() const { return to > from; }
  bool Whole() const { return std::min(from, to) == 0 && std::max(from, to) == 1; }
  bool StartsAtNode() const { return from == 0 || from == 1; }
  bool EndsAtNode() const { return to == 0 || to == 1; }
  // Tells whether the next run continues this one. Where a segment crosses itself, it doesn't.
  bool GoesOnWith(const Run& next) const {
    return source == next.source && Forward() == next.Forward() && std::abs(next.from - to) < 1e-3;
  }
  Run Reversed() const { return {source, to, from}; }
};

struct Crossing {
  double onFirst, onSecond;
  TNodeSimple point;
};

// Refines a good guess of where two segments cross, by Newton's method.
std::optional<Crossing> CrossingNear(const Bezier& first, double onFirst, const Bezier& second,
                                     double onSecond) {
  for (int i = 0; i < 20; ++i) {
    const TNodeSimple point = PointOf(first, onFirst), gap = PointOf(second, onSecond) - point;
    const TNodeSimple way1 = Velocity(first).At(onFirst), way2 = Velocity(second).At(onSecond);
    const double across = Cross(way1, way2), square = Dot(way1, way1) * Dot(way2, way2);
    if (across * across <= 1e-14 * square) return std::nullopt;  // the tangents are parallel
    const double before1 = onFirst, before2 = onSecond;
    onFirst = std::clamp(onFirst + Cross(gap, way2) / across, 0.0, 1.0);
    onSecond = std::clamp(onSecond + Cross(gap, way1) / across, 0.0, 1.0);
    if (std::abs(onFirst - before1) + std::abs(onSecond - before2) < 1e-14) break;
  }
  TNodeSimple point = PointOf(first, onFirst);
  if (Distance(point, PointOf(second, onSecond)) > 1e-7) return std::nullopt;
  for (const Bezier* curve :
       {&first, &second}) {  // the point must lie exactly on a vertical or horizontal line
    if (curve->line && curve->start.X == curve->end.X) point.X = curve->start.X;
    if (curve->line && curve->start.Y == curve->end.Y) point.Y = curve->start.Y;
  }
  return Crossing{onFirst, onSecond, point};
}

// Turns one ring of the clipper's back into a path of curves.
class Tracer {
 public:
  Tracer(FlatPaths& paths, const ClipperLib::Path& ring) : paths_(paths) {
    for (std::size_t i = 0; i < ring.size(); ++i) {
      GoOn();
      AddEdge(ring[i], ring[(i + 1) % ring.size()], 0);
    }
    JoinRuns();
    DropShortRuns();
    JoinRuns();
    TurnLikeSource();
  }

  const std::vector<Run>& Runs() const { return runs_; }
  Boundary Path();

 private:
  struct Joint {
    TNodeSimple point;
    VGNodeType type = VGNodeType::Cusp;
    bool old = false;  // the node and both its segments come from one given path
  };

  const Source& SourceOf(const Run& run) const { return paths_.SourceAt(run.source); }
  Bezier PieceOf(const Run& run) const;
  TNodeSimple PointAt(const Run& run, double parameter) const {
    return PointOf(SourceOf(run).curve, parameter);
  }
  double ParameterOn(const Chord& chord, double part) const;
  void AddEdge(IntPoint a, IntPoint b, int depth);
  void JoinRuns();
  void DropShortRuns();
  void TurnLikeSource();
  Joint Join(Run& before, Run& after) const;

  FlatPaths& paths_;
  std::vector<Run> runs_;
  bool hasGaps_ = false;  // where short runs were dropped
  bool areaOnLeft_ = true;
};

// A cubic that runs straight is one chord, along which its parameter may grow very unevenly.
double Tracer::ParameterOn(const Chord& chord, double part) const {
  if (part <= 0) return chord.from;
  if (part >= 1) return chord.to;
  const auto at = [&](double share) { return chord.from + (chord.to - chord.from) * share; };
  const Bezier& curve = paths_.SourceAt(chord.source).curve;
  const Grid& grid = paths_.Places();
  const TNodeSimple point = Between(grid.PointAt(chord.start), grid.PointAt(chord.end), part);
  if (curve.line || Distance(PointOf(curve, at(part)), point) < 2 * paths_.Limits().flat)
    return at(part);
  return at(NearestParameter(PartOf(curve, chord.from, chord.to), point));
}

void Tracer::AddEdge(IntPoint a, IntPoint b, int depth) {
  if (a == b) return;
  if (const Chord* whole = paths_.Between(a, b)) {
    const bool forward = whole->start == a;
    runs_.push_back(
        {whole->source, forward ? whole->from : whole->to, forward ? whole->to : whole->from});
    return;
  }
  const Chord* found = depth < 60 ? paths_.Along(a, b) : nullptr;
  if (!found) {
    runs_.push_back({paths_.AddLine(a, b), 0, 1});
    return;
  }
  const Chord chord = *found;
  const TNodeSimple start = Grid::Vector(chord.start), way = Grid::Vector(chord.end) - start;
  const double square = Dot(way, way), slack = 4 / std::sqrt(square);
  const double partA = Dot(Grid::Vector(a) - start, way) / square;
  const double partB = Dot(Grid::Vector(b) - start, way) / square;
  const bool forward = partB > partA;
  // The clipper drops some points of a shared edge, so its edge may span several chords.
  const bool longBefore = forward ? partA < -slack : partA > 1 + slack;
  const bool longAfter = forward ? partB > 1 + slack : partB < -slack;
  if (longBefore) AddEdge(a, forward ? chord.start : chord.end, depth + 1);
  const Run run{chord.source, ParameterOn(chord, partA), ParameterOn(chord, partB)};
  if (run.from != run.to) runs_.push_back(run);
  if (longAfter) AddEdge(forward ? chord.end : chord.start, b, depth + 1);
}

void Tracer::JoinRuns() {
  std::vector<Run> joined;
  for (const Run& run : runs_) {
    if (!joined.empty() && joined.back().GoesOnWith(run)) {
      joined.back().to = run.to;
    } else {
      joined.push_back(run);
    }
  }
  if (joined.size() > 1 && joined.back().GoesOnWith(joined.front())) {
    joined.front().from = joined.back().from;
    joined.pop_back();
  }
  runs_ = std::move(joined);
}

// Drops runs too short to draw. Of several in a row, only so many go that the gap stays short.
void Tracer::DropShortRuns() {
  if (runs_.empty()) return;
  const Precision& limits = paths_.Limits();
  TNodeSimple last = PointAt(runs_[0], runs_[0].from);
  std::erase_if(runs_, [&](const Run& run) {
    const double shortest = run.Whole() ? limits.crumb : std::max(limits.meet, limits.crumb);
    const TNodeSimple end = PointAt(run, run.to);
    const bool isShort = Distance(last, end) < shortest &&
                         Distance(last, PointAt(run, (run.from + run.to) / 2)) < shortest;
    if (isShort) {
      hasGaps_ = true;
    } else {
      last = end;
    }
    return isShort;
  });
}

// Orders the runs so that the path starts with the lowest source segment and has its direction.
void Tracer::TurnLikeSource() {
  if (runs_.empty()) return;
  const auto place = [](const Run& run) {
    return std::pair(run.source, std::min(run.from, run.to));
  };
  const auto first = std::ranges::min_element(runs_, {}, place);
  if (!first->Forward()) {
    areaOnLeft_ = false;
    std::ranges::reverse(runs_);
    for (Run& run : runs_) run = run.Reversed();
  }
  std::ranges::rotate(runs_, std::ranges::min_element(runs_, {}, place));
}

// Finds the node between two runs, and moves their ends onto the exact crossing.
Tracer::Joint Tracer::Join(Run& before, Run& after) const {
  const Source& first = SourceOf(before);
  const Source& second = SourceOf(after);
  const TNodeSimple end = PointAt(before, before.to), start = PointAt(after, after.from);
  if (before.EndsAtNode() && after.StartsAtNode()) {
    const bool forward = first.next == after.source && before.to == 1 && after.from == 0;
    const bool backward = second.next == before.source && before.to == 0 && after.from == 1;
    const bool old = forward || backward;
    return {before.source < after.source ? end : start,
            forward    ? second.type
            : backward ? first.type
                       : VGNodeType::Cusp,
            old};
  }
  if (before.EndsAtNode()) return {end};
  if (after.StartsAtNode()) return {start};
  const auto crossing = CrossingNear(first.curve, before.to, second.curve, after.from);
  const auto isOn = [](const Run& run, double from, double to) {
    return (to > from) == run.Forward() && to != from;
  };
  // Two runs that are nearly parallel cross far from where a short one between them was dropped.
  const TNodeSimple middle = (end + start) * 0.5;
  const bool isFar =
      hasGaps_ && crossing && Distance(crossing->point, middle) > 10 * paths_.Limits().flat;
  if (!crossing || isFar || !isOn(before, before.from, crossing->onFirst) ||
      !isOn(after, crossing->onSecond, after.to)) {
    return {middle};
  }
  before.to = crossing->onFirst;
  after.from = crossing->onSecond;
  return {crossing->point};
}

Bezier Tracer::PieceOf(const Run& run) const {
  Bezier piece =
      PartOf(SourceOf(run).curve, std::min(run.from, run.to), std::max(run.from, run.to));
  if (!run.Forward()) {
    std::swap(piece.start, piece.end);
    std::swap(piece.control1, piece.control2);
  }
  return piece;
}

// Crossings that lie close together may have been refined to the same point.
void DropEmptySegments(std::vector<CurveNode>& nodes) {
  for (std::size_t i = 0; i < nodes.size() && nodes.size() > 1;) {
    const CurveNode& start = nodes[i];
    CurveNode& end = nodes[(i + 1) % nodes.size()];
    const auto isHere = [place = start.position](TNodeSimple point) {
      constexpr double kRounding = 1e-9;  // mm
      return Distance(point, place) < kRounding;
    };
    if (isHere(end.position) && isHere(start.out) && isHere(end.in)) {
      end.in = start.in;
      nodes.erase(nodes.begin() + static_cast<std::ptrdiff_t>(i));
    } else {
      ++i;
    }
  }
}

// Returns the line or cubic of which the two segments are consecutive parts, if there is one.
std::optional<Bezier> AsOne(const Bezier& first, const Bezier& second) {
  constexpr double kSame = 1e-5;  // mm
  if (first.line != second.line) return std::nullopt;
  if (first.line) {
    const double beside = NearestTo(first.end, first.start, second.end).squaredDistance;
    if (beside > kSame * kSame) return std::nullopt;
    return StraightLine(first.start, second.end);
  }
  const double before = Distance(first.control2, first.end);
  const double after = Distance(second.start, second.control1);
  const double part = before / (before + after);
  if (!(part > 0.001 && part < 0.999)) return std::nullopt;
  const Bezier whole{first.start, first.start + (first.control1 - first.start) * (1 / part),
                     second.end + (second.control2 - second.end) * (1 / (1 - part)), second.end};
  const Bezier again = PartOf(whole, 0, part);
  const bool same = Distance(again.control2, first.control2) < kSame &&
                    Distance(again.end, first.end) < kSame &&
                    Distance(PartOf(whole, part, 1).control1, second.control1) < kSame;
  return same ? std::optional(whole) : std::nullopt;
}

// Removes the nodes at which the parts of a segment that was once cut meet again.
void JoinParts(CurvePath& path, const std::vector<bool>& mayJoin) {
  for (int i = path.SegmentCount() - 1; i >= 0 && path.nodes.size() > 2; --i) {
    if (!mayJoin[i]) continue;
    const int before = i > 0 ? i - 1 : path.SegmentCount() - 1;
    const auto whole = AsOne(SegmentOf(path, before), SegmentOf(path, i));
    if (!whole) continue;
    if (!whole->line) {
      path.nodes[before].out = whole->control1;
      path.nodes[(i + 1) % path.nodes.size()].in = whole->control2;
    }
    path.nodes.erase(path.nodes.begin() + i);
  }
}

Boundary Tracer::Path() {
  Boundary boundary;
  if (runs_.empty()) return boundary;
  if (runs_.size() == 1) {  // one segment forms a loop, but a path needs two nodes
    const double middle = (runs_[0].from + runs_[0].to) / 2;
    runs_.push_back({runs_[0].source, middle, runs_[0].to});
    runs_[0].to = middle;
  }
  const std::size_t count = runs_.size();
  std::vector<CurveNode>& nodes = boundary.path.nodes;
  std::vector<bool> mayJoin;
  for (std::size_t i = 0; i < count; ++i) {
    const Joint joint = Join(runs_[(i + count - 1) % count], runs_[i]);
    nodes.push_back({joint.point, joint.point, joint.point, 0, joint.type});
    mayJoin.push_back(!joint.old);
  }
  for (std::size_t i = 0; i < count; ++i) {
    const Bezier piece = PieceOf(runs_[i]);
    if (piece.line) continue;
    CurveNode& start = nodes[i];
    CurveNode& end = nodes[(i + 1) % count];
    const auto along = [](TNodeSimple handle, TNodeSimple from, TNodeSimple to) {
      return from == to ? handle : handle + (to - from);
    };
    start.segment = VGSegmentType::Curve;
    start.out = along(piece.control1, piece.start, start.position);
    end.in = along(piece.control2, piece.end, end.position);
  }
  boundary.path.closed = true;
  boundary.source = SourceOf(runs_[0]).path;
  boundary.areaOnLeft = areaOnLeft_;
  JoinParts(boundary.path, mayJoin);
  DropEmptySegments(nodes);
  return boundary;
}

void Append(ClipperLib::Paths& paths, ClipperLib::Paths more) {
  std::ranges::move(more, std::back_inserter(paths));
}

ClipperLib::Paths Covered(const FlatPaths& flat, std::span<const OwnedPath> paths, Cover cover) {
  using enum ClipperLib::ClipType;
  using enum ClipperLib::PolyFillType;
  std::map<int, ClipperLib::Paths> byOwner;
  for (std::size_t i = 0; i < paths.size(); ++i) {
    GoOn();
    byOwner[paths[i].owner].push_back(flat.RingOf(static_cast<int>(i)));
  }
  ClipperLib::Paths first;
  if (cover != Cover::Union) {
    first = std::move(byOwner[0]);
    byOwner.erase(0);
  }
  if (cover == Cover::Positive) return Clipped(ctUnion, {std::move(first), pftPositive});
  if (cover == Cover::NonZero) return Clipped(ctUnion, {std::move(first), pftNonZero});

  const bool single = byOwner.size() == 1;
  Polygons areas{{}, single ? pftEvenOdd : pftNonZero};
  for (auto& [owner, rings] : byOwner) {
    Append(areas.rings, single ? std::move(rings) : Clipped(ctUnion, {std::move(rings)}));
  }
  if (cover == Cover::Union) return Clipped(ctUnion, areas);
  return Clipped(cover == Cover::Difference ? ctDifference : ctIntersection, {std::move(first)},
                 areas);
}

// Edges that run together almost exactly leave rings of hardly any thickness between them.
bool IsSpeck(const ClipperLib::Path& ring, const FlatPaths& flat) {
  double length = 0;
  for (std::size_t i = 0; i < ring.size(); ++i) {
    length += Distance(Grid::Vector(ring[i]), Grid::Vector(ring[(i + 1) % ring.size()]));
  }
  const double thickness = 2 * std::abs(ClipperLib::Area(ring)) / length;
  return !(thickness > std::max(3.0, flat.Limits().meet / flat.Places().Unit()));
}

// Tells whether the runs cover all paths of owner 0 and nothing else, so that nothing was cut.
bool IsFirstOwner(const FlatPaths& flat, std::span<const OwnedPath> paths,
                  const std::vector<Run>& runs) {
  std::vector<double> covered(static_cast<std::size_t>(flat.SourceCount()));
  for (const Run& run : runs) covered[run.source] += std::abs(run.to - run.from);
  for (int i = 0; i < flat.SourceCount(); ++i) {
    const int path = flat.SourceAt(i).path;
    const double expected = path >= 0 && paths[path].owner == 0 ? 1 : 0;
    if (std::abs(covered[i] - expected) > 1e-3) return false;
  }
  return true;
}

// A path needs two nodes, so a single segment that returns to its start is split in the middle.
void HalveLoop(CurvePath& path) {
  if (path.nodes.size() != 1 || path.nodes[0].segment == VGSegmentType::Line) return;
  CurveData loop;
  loop.paths.push_back(std::move(path));
  InsertNode(loop, 0, 0, 0.5);
  path = std::move(loop.paths[0]);
}

// Finds the boundaries within one neighbourhood.
std::vector<Boundary> BoundariesAmong(std::span<const OwnedPath> paths, Cover cover) {
  FlatPaths flat(paths, cover);
  std::vector<std::pair<double, Boundary>>
      found;  // each with the place on the given paths where it starts
  std::vector<Run> runs;
  for (const ClipperLib::Path& ring : Covered(flat, paths, cover)) {
    if (ring.size() < 3 || IsSpeck(ring, flat)) continue;
    Tracer tracer(flat, ring);
    Boundary boundary = tracer.Path();
    HalveLoop(boundary.path);
    if (boundary.path.nodes.size() < 2) continue;
    const Run& first = tracer.Runs().front();
    found.emplace_back(first.source + first.from, std::move(boundary));
    std::ranges::copy(tracer.Runs(), std::back_inserter(runs));
  }
  std::vector<Boundary> boundaries;
  const bool isCut = cover == Cover::Difference || cover == Cover::Intersection;
  if (isCut && IsFirstOwner(flat, paths, runs)) {
    for (std::size_t i = 0; i < paths.size(); ++i) {
      if (paths[i].owner == 0) boundaries.push_back({*paths[i].path, static_cast<int>(i)});
    }
    return boundaries;
  }
  std::ranges::sort(found, {}, &std::pair<double, Boundary>::first);
  for (auto& [start, boundary] : found) boundaries.push_back(std::move(boundary));
  return boundaries;
}

}  // namespace

std::vector<std::vector<int>> Neighbourhoods(std::span<const OwnedPath> paths) {
  std::vector<TRectDbl> boxes;
  for (const OwnedPath& owned : paths) boxes.push_back(BoxOf(*owned.path));
  return Neighbourhoods(boxes, kSameNode);
}

std::vector<Boundary> BoundariesOf(std::span<const OwnedPath> paths, Cover cover) {
  const std::vector<std::vector<int>> neighbourhoods = Neighbourhoods(paths);
  std::vector<std::vector<Boundary>> found(neighbourhoods.size());
  ForAll(static_cast<int>(neighbourhoods.size()), [&](int i) {
    const std::vector<int>& near = neighbourhoods[i];
    std::vector<OwnedPath> members;
    for (const int path : near) members.push_back(paths[path]);
    found[i] = BoundariesAmong(members, cover);
    for (Boundary& boundary : found[i]) boundary.source = near[boundary.source];
  });
  std::vector<Boundary> boundaries;
  for (std::vector<Boundary>& some : found) std::ranges::move(some, std::back_inserter(boundaries));
  return boundaries;
}
