/*
 * Combines closed paths by union, difference, intersection or positive winding, and returns
 * curves, not polygons. FlatPaths turns the segments into chords on a whole-number grid and
 * remembers for each chord its source segment and parameters. Clipper combines the rings of
 * chords; Tracer then looks up every edge of a resulting ring, merges the edges into runs along
 * the sources, and cuts the original Béziers to these runs. If Clipper fails, BoundariesOf starts
 * again with the grid at another angle. Neighbourhoods stands apart and groups the paths whose
 * boxes touch.
 */
#include "host/Clipping.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <map>
#include <optional>
#include <polyclipping/clipper.hpp>

#include "host/CurveMeasure.h"
#include "model/BoxTree.h"

namespace {

using ClipperLib::IntPoint;

// What counts as equal, in millimetres. Shapes below 10 mm are measured more finely, those beyond
// some metres more roughly.
struct Precision {
  double meet = kSameNode;  // places nearer than this are one
  double flat = 2e-3;       // chords stay this near to their curve
  double crumb = 0;         // whole segments that are shorter go

  // A box of 5 mm gives part 0.5 and so flat 0.001. At 5000 mm part stays 1, but the second term
  // raises flat to 0.005. The lower bound of part keeps flat above zero even for a box without
  // size, as InnerPoints divides by it.
  Precision(const TRectDbl& box, Cover cover) {
    if (cover == Cover::Positive) crumb = 3e-3;
    const double size = std::max(box.Width(), box.Height());
    const double part = std::clamp(size / 10, 1e-9, 1.0);
    meet *= part;
    flat = std::max(flat * part, size * 1e-6);
    crumb *= part;
  }
};

// The whole numbers in which the clipper counts. They lie aslant: the clipper fails to join some
// areas that meet along a level edge, and drawings are full of these.
class Grid {
 public:
  Grid(const TRectDbl& box, double slant) : origin_(box.Centre()) {
    const double reach = std::max(std::hypot(box.Width(), box.Height()) / 2, 1e-6);
    constexpr double kRange = 1 << 29;  // the clipper is slower beyond twice this
    // A power of two, so scaling itself adds no rounding. A box of 300 by 400 mm has a reach of
    // 250; 2^29 / 250 lies just above 2^21, which becomes the scale, and coordinates stay below
    // 2^29. Under a reach of 32 mm the limit of 2^24 units per mm takes over.
    scale_ = std::exp2(std::min(std::floor(std::log2(kRange / reach)), 24.0));
    // This vector has the length of the scale, so one dot and one cross product in At both turn
    // and scale a point.
    across_ = {std::cos(slant) * scale_, std::sin(slant) * scale_};
  }
  IntPoint At(TNodeSimple point) const {
    const TNodeSimple way = point - origin_;
    return {std::llround(Dot(way, across_)), std::llround(Cross(across_, way))};
  }
  TNodeSimple PointAt(IntPoint place) const {
    // Multiplying by across_ scales up once more, so the way back has to divide by the square of
    // the scale.
    const TNodeSimple way = Vector(place) * (1 / (scale_ * scale_));
    return origin_ + TNodeSimple{across_.X * way.X - across_.Y * way.Y,
                                 across_.Y * way.X + across_.X * way.Y};
  }
  double Unit() const { return 1 / scale_; }
  static TNodeSimple Vector(IntPoint place) {
    return {static_cast<double>(place.X), static_cast<double>(place.Y)};
  }

 private:
  TNodeSimple origin_;
  TNodeSimple across_;
  double scale_ = 1;
};

// A node of another segment on this one.
struct Stop {
  double parameter;
  int node;
};

// One segment of the given paths. It and its start node have the same number.
struct Source {
  Bezier curve;
  int path = 0;
  int next = 0;  // the segment that follows it in its path
  VGNodeType type = VGNodeType::Cusp;
  std::vector<Stop> stops;
  // A half-open range in the list of chords. It stays empty for a source that AddLine makes.
  int firstChord = 0, endChord = 0;
};

struct Chord {
  IntPoint start, end;
  int source;
  double from, to;  // parameters on the source
};

// A Bézier curve never leaves the hull of its four points, so this box may be too large but misses
// no part of the curve.
TRectDbl HullOf(const Bezier& curve) {
  TRectDbl hull = MakeRect(curve.start, curve.end);
  hull.Grow(MakeRect(curve.control1, curve.control2));
  return hull;
}

bool RunsStraight(const Bezier& curve, double tolerance) {
  if (curve.line) return true;
  const TNodeSimple way = curve.end - curve.start;
  const auto isBetween = [&](TNodeSimple control) {
    const TNodeSimple arm = control - curve.start;
    const double along = Dot(arm, way), square = Dot(way, way);
    return along >= 0 && along <= square &&
           std::abs(Cross(arm, way)) <= tolerance * std::sqrt(square);
  };
  return isBetween(curve.control1) && isBetween(curve.control2);
}

// Where a curve passes through a point.
std::optional<double> ParameterAtPoint(const Bezier& curve, TNodeSimple point, double tolerance) {
  if (curve.line) {
    const NearestOnChord nearest = NearestTo(point, curve.start, curve.end);
    if (nearest.squaredDistance > tolerance * tolerance) return std::nullopt;
    return nearest.fraction;
  }
  struct Part {
    Bezier curve;
    double from, to;
  };
  // Halves the curve again and again and drops the parts whose box is not near the point.
  std::vector<Part> parts{{curve, 0, 1}};
  while (!parts.empty()) {
    const Part part = parts.back();
    parts.pop_back();
    const TRectDbl hull = HullOf(part.curve);
    if (!RectsOverlap(hull, MakeRect(point, point), tolerance)) continue;
    const double middle = (part.from + part.to) / 2;
    // The second condition ends the search where the box won't shrink below the tolerance; forty
    // halvings get there.
    if (std::max(hull.Width(), hull.Height()) < tolerance || part.to - part.from < 1e-12) {
      // One step along the tangent moves from the middle of the small part to the place beside the
      // point. Where the velocity is zero there is no direction, and the middle is kept.
      const TNodeSimple way = Velocity(curve).At(middle);
      const double square = Dot(way, way);
      const double step = square > 0 ? Dot(point - PointOf(curve, middle), way) / square : 0;
      return std::clamp(middle + step, 0.0, 1.0);
    }
    // The later half goes onto the stack first, so the earlier one is examined first and the
    // lowest parameter wins when the curve passes the point twice.
    parts.push_back({PartOf(part.curve, 0.5, 1), middle, part.to});
    parts.push_back({PartOf(part.curve, 0, 0.5), part.from, middle});
  }
  return std::nullopt;
}

// The given paths as chords whose ends lie on the grid. Where paths touch or run together they
// share these points, so that the clipper sees them meet.
class FlatPaths {
 public:
  FlatPaths(std::span<const OwnedPath> paths, Cover cover, double slant);

  const Precision& Limits() const { return limits_; }
  const Grid& Places() const { return grid_; }
  const Source& SourceAt(int index) const { return sources_[index]; }
  int SourceCount() const { return static_cast<int>(sources_.size()); }
  const Chord& ChordAt(int index) const { return chords_[index]; }
  ClipperLib::Path RingOf(int path) const;

  // A chord between two points; the first of the paths is preferred.
  const Chord* Between(IntPoint a, IntPoint b) const;
  // The chord along which a part of it runs.
  const Chord* Along(IntPoint a, IntPoint b) const;
  int AddLine(IntPoint a, IntPoint b);  // a source of no path

 private:
  struct Piece {  // of a source, from stop to stop
    int source;
    Stop from, to;
    int firstChord, endChord;
  };

  int Root(int node);
  bool AreNeighbours(int a, int b) const { return sources_[a].next == b || sources_[b].next == a; }
  void FindMeetings();
  void Meet(int node, int source);
  void Flatten();
  void AddPiece(int source, const Stop& from, const Stop& to);
  const Piece* SamePiece(const Piece& piece) const;
  bool StandsAlone(int source) const;
  std::vector<IntPoint> InnerPoints(const Piece& piece) const;
  void BuildIndex();
  std::size_t SlotOf(IntPoint place) const;

  Precision limits_;
  Grid grid_;
  std::vector<Source> sources_;
  BoxTree tree_;            // of the sources
  std::vector<int> roots_;  // nodes at one place have the same, in the end
  // Marked on both nodes of each union in Meet, so the root of a group of nodes is marked as well.
  // AddPiece relies on that, because its stops hold roots.
  std::vector<bool> met_;   // nodes that lie on other paths
  std::map<std::pair<int, int>, std::vector<Piece>> common_;  // by their end nodes
  std::vector<Chord> chords_;
  std::vector<int> firstOfPath_;   // chords
  std::vector<int> slots_, more_;  // chords by their start
};

TRectDbl HullOf(std::span<const OwnedPath> paths) {
  TRectDbl box = TRectDbl::Empty();
  for (const OwnedPath& owned : paths) {
    for (const CurveNode& node : owned.path->nodes) {
      for (const TNodeSimple& point : {node.position, node.in, node.out}) {
        // The sum is finite only when both coordinates are. The test has to come before Grid::At,
        // whose rounding has no meaningful result for other values.
        if (!std::isfinite(point.X + point.Y)) {
          throw HostError("The shape has a point that lies nowhere.");
        }
        box.Grow(point);
      }
    }
  }
  return box;
}

FlatPaths::FlatPaths(std::span<const OwnedPath> paths, Cover cover, double slant)
    : limits_(HullOf(paths), cover), grid_(HullOf(paths), slant) {
  std::vector<TRectDbl> hulls;
  for (std::size_t path = 0; path < paths.size(); ++path) {
    const CurvePath& given = *paths[path].path;
    const int first = SourceCount(), count = given.SegmentCount();
    for (int i = 0; i < count; ++i) {
      // The last segment is followed by the first of its path: with first 4 and count 3 the
      // successors are 5, 6 and 4.
      sources_.push_back({SegmentOf(given, i),
                          static_cast<int>(path),
                          first + (i + 1) % count,
                          given.nodes[i].type,
                          {}});
      hulls.push_back(HullOf(sources_.back().curve));
    }
  }
  // The order matters: FindMeetings searches the tree, Flatten needs the stops and roots that it
  // finds, and BuildIndex needs the finished chords.
  tree_ = BoxTree(hulls);
  FindMeetings();
  Flatten();
  BuildIndex();
}

// Follows the links to the node that stands for all nodes at one place, and shortens the chain on
// the way. Meet links the higher root to the lower, so no circle can arise.
int FlatPaths::Root(int node) {
  while (roots_[node] != node) node = roots_[node] = roots_[roots_[node]];
  return node;
}

void FlatPaths::FindMeetings() {
  roots_.resize(sources_.size());
  for (int i = 0; i < SourceCount(); ++i) roots_[i] = i;
  met_.resize(sources_.size());
  for (int node = 0; node < SourceCount(); ++node) {
    const TNodeSimple point = sources_[node].curve.start;
    tree_.Visit(MakeRect(point, point), limits_.meet, [&](int source) {
      // The segments that start and end at the node touch it anyway and tell nothing about a
      // meeting.
      if (source != node && sources_[source].next != node) Meet(node, source);
    });
  }
}

void FlatPaths::Meet(int node, int source) {
  Source& other = sources_[source];
  const TNodeSimple point = sources_[node].curve.start;
  // The ends are tried before the inside, so that a node near another node is united with it and
  // doesn't become a stop a hair away from it.
  for (const int end : {source, other.next}) {
    if (Distance(point, sources_[end].curve.start) >= limits_.meet) continue;
    // Uniting the two ends of one segment would shrink it to a point.
    if (AreNeighbours(node, end)) return;  // short segments stay
    const auto [low, high] = std::minmax({Root(node), Root(end)});
    roots_[high] = low;
    met_[node] = met_[end] = true;
    return;
  }
  const auto parameter = ParameterAtPoint(other.curve, point, limits_.meet);
  // At 0 or 1 a stop would only split off an empty piece.
  if (!parameter || *parameter <= 0 || *parameter >= 1) return;
  other.stops.push_back({*parameter, node});
  met_[node] = true;
}

void FlatPaths::Flatten() {
  int path = -1;
  for (int i = 0; i < SourceCount(); ++i) {
    Source& source = sources_[i];
    if (source.path != path) {
      path = source.path;
      firstOfPath_.push_back(static_cast<int>(chords_.size()));
    }
    source.firstChord = static_cast<int>(chords_.size());
    std::ranges::sort(source.stops, {}, &Stop::parameter);
    // Stops hold roots, not the nodes themselves. All nodes at one place thus take their grid
    // point from the same source, and the rings really touch there.
    Stop last{0, Root(i)};
    for (const Stop& stop : source.stops) {
      const Stop next{stop.parameter, Root(stop.node)};
      // Several nodes at one place, for instance corners of two other shapes, need only one stop.
      if (next.node == last.node) continue;
      AddPiece(i, last, next);
      last = next;
    }
    AddPiece(i, last, {1, Root(source.next)});
    source.endChord = static_cast<int>(chords_.size());
  }
  // RingOf reads up to the entry of the following path, so the last path needs this closing one.
  firstOfPath_.push_back(static_cast<int>(chords_.size()));
}

void FlatPaths::AddPiece(int source, const Stop& from, const Stop& to) {
  Piece piece{source, from, to, static_cast<int>(chords_.size()), 0};
  // Only a piece with a meeting at both ends can coincide with a piece of another path, which
  // spares the others the lookup.
  const bool mayBeCommon = met_[from.node] && met_[to.node];
  const Piece* same = mayBeCommon ? SamePiece(piece) : nullptr;
  std::vector<IntPoint> points{grid_.At(sources_[from.node].curve.start)};
  if (same) {
    // Taking over the inner points makes the chords of both pieces identical. Flattened on their
    // own, two nearly equal curves would cross each other many times and leave slivers.
    for (int i = same->firstChord + 1; i < same->endChord; ++i) {
      points.push_back(chords_[i].start);
    }
    // The other piece runs the opposite way. The start point stays in front: A, p, q becomes A, q,
    // p, and the end is added after that.
    if (same->from.node != from.node) std::reverse(points.begin() + 1, points.end());
  } else {
    const std::vector<IntPoint> inner = InnerPoints(piece);
    points.insert(points.end(), inner.begin(), inner.end());
  }
  points.push_back(grid_.At(sources_[to.node].curve.start));

  // The points count as evenly spread over the piece: from 0.2 to 0.8 with two inner points the
  // chords end at 0.4, 0.6 and 0.8.
  const double step = (to.parameter - from.parameter) / static_cast<double>(points.size() - 1);
  double start = from.parameter;
  for (std::size_t i = 1; i < points.size(); ++i) {
    const bool last = i + 1 == points.size();
    // The last chord takes the end parameter itself. A rounded sum could miss 1, and Run compares
    // with 0 and 1 exactly to recognise nodes.
    const double end = last ? to.parameter : from.parameter + static_cast<double>(i) * step;
    // Points that round to the same place make no chord. As `start` is not moved then, the next
    // chord also covers the parameters that were passed over.
    if (points[i] != points[i - 1]) {
      chords_.push_back({points[i - 1], points[i], source, start, end});
      start = end;
    }
  }
  piece.endChord = static_cast<int>(chords_.size());
  // Only the first of several equal pieces is stored; later ones copy its points. The key has the
  // lower node first, so the direction of a piece doesn't matter.
  if (mayBeCommon && !same) {
    common_[std::minmax({from.node, to.node})].push_back(piece);
  }
}

// Another piece between the same nodes that runs the same way.
const FlatPaths::Piece* FlatPaths::SamePiece(const Piece& piece) const {
  const auto known = common_.find(std::minmax({piece.from.node, piece.to.node}));
  if (known == common_.end()) return nullptr;
  const auto pointOf = [&](const Piece& of, double part) {
    const double length = of.to.parameter - of.from.parameter;
    return PointOf(sources_[of.source].curve, of.from.parameter + part * length);
  };
  for (const Piece& other : known->second) {
    // A piece that runs the other way is compared from its end, so 0.25 here is held against 0.75
    // there.
    const bool turned = other.from.node != piece.from.node;
    const auto agrees = [&](double part) {
      return Distance(pointOf(piece, part), pointOf(other, turned ? 1 - part : part)) <
             limits_.meet;
    };
    if (agrees(0.25) && agrees(0.5) && agrees(0.75)) return &other;
  }
  return nullptr;
}

// Whether the curve runs straight across its box, and nothing else lies in that. Then a rough
// outline does: whatever stays in the box lies to the others like the curve.
bool FlatPaths::StandsAlone(int source) const {
  const Bezier& curve = sources_[source].curve;
  const TRectDbl box = MakeRect(curve.start, curve.end);
  if (!PointInRect(curve.control1, box) || !PointInRect(curve.control2, box)) return false;
  bool alone = true;
  tree_.Visit(box, limits_.meet, [&](int other) {
    if (other == source || !alone) return;
    const TRectDbl hull = HullOf(sources_[other].curve);
    // Neighbours share a corner of the box. With a margin they would always be in the way, so for
    // them it is enough not to reach inside.
    const double margin = AreNeighbours(source, other) ? 0 : limits_.meet;
    alone = hull.Right <= box.Left - margin || hull.Left >= box.Right + margin ||
            hull.Top <= box.Bottom - margin || hull.Bottom >= box.Top + margin;
  });
  return alone;
}

std::vector<IntPoint> FlatPaths::InnerPoints(const Piece& piece) const {
  const Bezier& curve = sources_[piece.source].curve;
  if (RunsStraight(curve, limits_.meet)) return {};
  // The second derivative of a cubic runs straight from 6 times bend1 to 6 times bend2, so the
  // longer of the two bounds it.
  const TNodeSimple bend1 = curve.start - curve.control1 * 2 + curve.control2;
  const TNodeSimple bend2 = curve.control1 - curve.control2 * 2 + curve.end;
  const double bend = std::sqrt(std::max(Dot(bend1, bend1), Dot(bend2, bend2)));
  const double length = piece.to.parameter - piece.from.parameter;
  constexpr double kMost = 1000;
  // A chord over 1/n of the parameter strays by at most an eighth of the second derivative over n
  // squared, which gives 0.75 * bend / n². With a bend of 10 mm and a flatness of 0.002 a whole
  // segment needs 62 chords, and half of it 31. A count of 2 gives a single inner point.
  const int count = StandsAlone(piece.source)
                        ? 2
                        : static_cast<int>(std::min(
                              kMost, std::ceil(length * std::sqrt(0.75 * bend / limits_.flat))));

  std::vector<IntPoint> points;
  // The curve as a polynomial in t, so that each point below costs only three multiplications of a
  // vector.
  const TNodeSimple linear = (curve.control1 - curve.start) * 3, square = bend1 * 3;
  const TNodeSimple cube = curve.end - curve.start + (curve.control1 - curve.control2) * 3;
  for (int i = 1; i < count; ++i) {
    const double t = piece.from.parameter + length * i / count;
    points.push_back(grid_.At(curve.start + (linear + (square + cube * t) * t) * t));
  }
  return points;
}

void FlatPaths::BuildIndex() {
  // A power of two, because SlotOf cuts the hash with a mask, and more than twice the chords, to
  // keep the chains short: 100 chords get 256 slots.
  slots_.assign(std::bit_ceil(chords_.size() * 2 + 1), -1);
  more_.resize(chords_.size());
  // Running backwards and inserting in front leaves each chain in rising order, so the first match
  // in Between is also the one with the lowest number.
  for (int i = static_cast<int>(chords_.size()) - 1; i >= 0; --i) {
    int& first = slots_[SlotOf(chords_[i].start)];
    more_[i] = first;
    first = i;
  }
}

std::size_t FlatPaths::SlotOf(IntPoint place) const {
  const std::uint64_t mixed = static_cast<std::uint64_t>(place.X) * 0x9E3779B97F4A7C15u +
                              static_cast<std::uint64_t>(place.Y) * 0xC2B2AE3D27D4EB4Fu;
  // The low bits of a product depend only on the low bits of its factors, so the better mixed
  // upper half is used. Negative coordinates wrap round, which does no harm to a hash.
  return (mixed >> 32) & (slots_.size() - 1);
}

ClipperLib::Path FlatPaths::RingOf(int path) const {
  ClipperLib::Path ring;
  for (int i = firstOfPath_[path]; i < firstOfPath_[path + 1]; ++i) {
    // Starts are enough, because each chord begins where the one before it ended.
    ring.push_back(chords_[i].start);
  }
  return ring;
}

const Chord* FlatPaths::Between(IntPoint a, IntPoint b) const {
  int found = -1;
  const auto look = [&](IntPoint start, IntPoint end) {
    for (int i = slots_[SlotOf(start)]; i >= 0; i = more_[i]) {
      if (chords_[i].start != start || chords_[i].end != end) continue;
      // Chords are stored path by path, so the lower number belongs to the earlier path, whichever
      // way its chord runs.
      if (found < 0 || i < found) found = i;
      return;
    }
  };
  look(a, b);
  look(b, a);
  return found < 0 ? nullptr : &chords_[found];
}

const Chord* FlatPaths::Along(IntPoint a, IntPoint b) const {
  const TNodeSimple start = Grid::Vector(a), way = Grid::Vector(b) - start;
  const TNodeSimple middle = start + way * 0.5;
  const double length = std::sqrt(Dot(way, way));
  constexpr double kEqual = 1.5, kFar = 50;  // grid units; the clipper rounds crossings
  const Chord* best = nullptr;
  double smallest = kFar;
  const TNodeSimple place = grid_.PointAt(a) * 0.5 + grid_.PointAt(b) * 0.5;
  // The tree knows the boxes of curves in millimetres, not the chords. The search therefore
  // reaches out by the flatness and by the largest distance that still counts.
  tree_.Visit(MakeRect(place, place), limits_.flat + kFar * grid_.Unit(), [&](int source) {
    for (int i = sources_[source].firstChord; i < sources_[source].endChord; ++i) {
      const TNodeSimple from = Grid::Vector(chords_[i].start), to = Grid::Vector(chords_[i].end);
      const double beside = std::sqrt(NearestTo(middle, from, to).squaredDistance);
      if (beside >= smallest) continue;
      // The cross product over the longer length tells how far the shorter one swings sideways, in
      // grid units. It keeps out chords that pass close to the middle but at an angle.
      const double slant = std::abs(Cross(way, to - from)) / std::max(length, Distance(from, to));
      // Once there is a candidate, another has to beat it by more than the rounding of the
      // clipper. Otherwise chance would decide between edges that coincide.
      if (beside + slant >= smallest - (best ? kEqual : 0)) continue;
      smallest = beside + slant;
      best = &chords_[i];
    }
  });
  return best;
}

int FlatPaths::AddLine(IntPoint a, IntPoint b) {
  Source line;
  // The tree and the chords don't learn of this line, so later searches don't find it. Adding it
  // may move sources_ in memory: hold no reference from SourceAt across this call.
  line.curve = StraightLine(grid_.PointAt(a), grid_.PointAt(b));
  line.path = line.next = -1;
  sources_.push_back(std::move(line));
  return SourceCount() - 1;
}

// A part of a source, run through from one parameter to the other.
struct Run {
  int source;
  double from, to;

  bool Forward() const { return to > from; }
  // Exact comparisons work because nodes get exactly 0 and 1 as parameters in Flatten, and AddEdge
  // passes them on unchanged.
  bool Whole() const { return std::min(from, to) == 0 && std::max(from, to) == 1; }
  bool StartsAtNode() const { return from == 0 || from == 1; }
  bool EndsAtNode() const { return to == 0 || to == 1; }
  // The same source goes on. At a place where it crosses itself it doesn't.
  bool GoesOnWith(const Run& next) const {
    return source == next.source && Forward() == next.Forward() && std::abs(next.from - to) < 1e-3;
  }
  Run Reversed() const { return {source, to, from}; }
};

struct Crossing {
  double onFirst, onSecond;
  TNodeSimple point;
};

// By Newton's method, from a good guess.
std::optional<Crossing> CrossingNear(const Bezier& first, double onFirst, const Bezier& second,
                                     double onSecond) {
  for (int i = 0; i < 20; ++i) {
    const TNodeSimple point = PointOf(first, onFirst), gap = PointOf(second, onSecond) - point;
    const TNodeSimple way1 = Velocity(first).At(onFirst), way2 = Velocity(second).At(onSecond);
    const double across = Cross(way1, way2), square = Dot(way1, way1) * Dot(way2, way2);
    // True below an angle of about 1e-7, and also when one of the velocities is zero. Either would
    // make the division below useless.
    if (across * across <= 1e-14 * square) return std::nullopt;  // they run side by side
    const double before1 = onFirst, before2 = onSecond;
    // Each step goes to where the two tangents cross. Clamping keeps the guess on both segments.
    onFirst = std::clamp(onFirst + Cross(gap, way2) / across, 0.0, 1.0);
    onSecond = std::clamp(onSecond + Cross(gap, way1) / across, 0.0, 1.0);
    if (std::abs(onFirst - before1) + std::abs(onSecond - before2) < 1e-14) break;
  }
  TNodeSimple point = PointOf(first, onFirst);
  // The loop may also end at a clamped parameter or after its last round, without the curves
  // meeting. Only this test makes the result a crossing.
  if (Distance(point, PointOf(second, onSecond)) > 1e-7) return std::nullopt;
  for (const Bezier* curve : {&first, &second}) {  // exactly on upright and level lines
    if (curve->line && curve->start.X == curve->end.X) point.X = curve->start.X;
    if (curve->line && curve->start.Y == curve->end.Y) point.Y = curve->start.Y;
  }
  return Crossing{onFirst, onSecond, point};
}

// Turns one ring of the clipper's back into a path of curves.
class Tracer {
 public:
  Tracer(FlatPaths& paths, const ClipperLib::Path& ring) : paths_(paths) {
    for (std::size_t i = 0; i < ring.size(); ++i) AddEdge(ring[i], ring[(i + 1) % ring.size()], 0);
    // Edges are joined first, so that a curve of many chords is measured as a whole, not chord by
    // chord. Dropping a short run can bring two parts of one source together, hence the second
    // time.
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
    bool old = false;  // a node of the source, with both its segments
  };

  const Source& SourceOf(const Run& run) const { return paths_.SourceAt(run.source); }
  Bezier PieceOf(const Run& run) const;
  TNodeSimple PointAt(const Run& run, double parameter) const {
    return PointOf(SourceOf(run).curve, parameter);
  }
  void AddEdge(IntPoint a, IntPoint b, int depth);
  void JoinRuns();
  void DropShortRuns();
  void TurnLikeSource();
  Joint Join(Run& before, Run& after) const;

  FlatPaths& paths_;
  std::vector<Run> runs_;
  // Clipper turns outer rings counterclockwise and holes clockwise, so the area is on the left
  // until TurnLikeSource reverses the runs.
  bool areaOnLeft_ = true;
};

void Tracer::AddEdge(IntPoint a, IntPoint b, int depth) {
  if (a == b) return;
  // Most direct case: the edge is a chord as it was given, and its parameters are exact.
  // Everything below deals with edges that the clipper cut or merged.
  if (const Chord* whole = paths_.Between(a, b)) {
    const bool forward = whole->start == a;
    runs_.push_back(
        {whole->source, forward ? whole->from : whole->to, forward ? whole->to : whole->from});
    return;
  }
  // The depth bounds the recursion below. When it is reached, or no chord is near, a straight line
  // of its own fills the gap and the ring stays closed.
  const Chord* found = depth < 60 ? paths_.Along(a, b) : nullptr;
  if (!found) {
    runs_.push_back({paths_.AddLine(a, b), 0, 1});
    return;
  }
  const Chord chord = *found;
  const TNodeSimple start = Grid::Vector(chord.start), way = Grid::Vector(chord.end) - start;
  // Four grid units as a fraction of the chord: 0.004 for one of 1000 units. An overhang within
  // this is rounding, not a further edge.
  const double square = Dot(way, way), slack = 4 / std::sqrt(square);
  const double partA = Dot(Grid::Vector(a) - start, way) / square;
  const double partB = Dot(Grid::Vector(b) - start, way) / square;
  const bool forward = partB > partA;
  // The clipper leaves out some nodes on a common edge.
  const bool longBefore = forward ? partA < -slack : partA > 1 + slack;
  const bool longAfter = forward ? partB > 1 + slack : partB < -slack;
  // The overhang in front is traced before the chord's own run, and the one behind after it, so
  // the runs keep the order of the ring. For a chord from 0 to 1000 and an edge from -300 to 900,
  // the part from -300 to 0 comes first.
  if (longBefore) AddEdge(a, forward ? chord.start : chord.end, depth + 1);
  const auto parameter = [&](double part) {
    // Beyond the ends the stored parameters are returned as they are, so that a run that reaches a
    // node has exactly 0 or 1 there.
    return part <= 0   ? chord.from
           : part >= 1 ? chord.to
                       : chord.from + (chord.to - chord.from) * part;
  };
  const Run run{chord.source, parameter(partA), parameter(partB)};
  // Both ends can be clamped to the same end of the chord, which leaves nothing to run along.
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
  // The ring may begin in the middle of a segment. Then its last run goes on in the first, which
  // takes over the earlier start. A single run must not be joined with itself.
  if (joined.size() > 1 && joined.back().GoesOnWith(joined.front())) {
    joined.front().from = joined.back().from;
    joined.pop_back();
  }
  runs_ = std::move(joined);
}

// Of several in a row, as many as together are short.
void Tracer::DropShortRuns() {
  if (runs_.empty()) return;
  const Precision& limits = paths_.Limits();
  TNodeSimple last = PointAt(runs_[0], runs_[0].from);
  std::erase_if(runs_, [&](const Run& run) {
    // A whole segment of the source is dropped only as a crumb, which is 0 except for
    // Cover::Positive. A mere part must also be longer than the distance at which places count as
    // one.
    const double shortest = run.Whole() ? limits.crumb : std::max(limits.meet, limits.crumb);
    const TNodeSimple end = PointAt(run, run.to);
    // The middle is measured too, because a loop may end near its start and still be large.
    const bool isShort = Distance(last, end) < shortest &&
                         Distance(last, PointAt(run, (run.from + run.to) / 2)) < shortest;
    if (!isShort) last = end;
    return isShort;
  });
}

// The path starts with the first of the given segments and runs like it.
void Tracer::TurnLikeSource() {
  if (runs_.empty()) return;
  const auto place = [](const Run& run) {
    return std::pair(run.source, std::min(run.from, run.to));
  };
  // Lines from AddLine have the highest numbers, so a given segment comes first whenever the ring
  // has one. Path takes the boundary's source from this run.
  const auto first = std::ranges::min_element(runs_, {}, place);
  if (!first->Forward()) {
    areaOnLeft_ = false;
    std::ranges::reverse(runs_);
    for (Run& run : runs_) run = run.Reversed();
  }
  // Searched again, because reversing has moved the run to another place.
  std::ranges::rotate(runs_, std::ranges::min_element(runs_, {}, place));
}

// Where one run ends and the next begins; moves the ends of both there.
Tracer::Joint Tracer::Join(Run& before, Run& after) const {
  const Source& first = SourceOf(before);
  const Source& second = SourceOf(after);
  const TNodeSimple end = PointAt(before, before.to), start = PointAt(after, after.from);
  if (before.EndsAtNode() && after.StartsAtNode()) {
    // A joint is an old node only when both segments follow each other in the source and are run
    // through in the same sense. A segment holds the type of its start node: forward that is the
    // later run's, backward the earlier one's.
    const bool forward = first.next == after.source && before.to == 1 && after.from == 0;
    const bool backward = second.next == before.source && before.to == 0 && after.from == 1;
    const bool old = forward || backward;
    return {before.source < after.source ? end : start,
            forward    ? second.type
            : backward ? first.type
                       : VGNodeType::Cusp,
            old};
  }
  // A node is an exact place, while the other run's end is only known to the precision of the
  // grid, so the node decides.
  if (before.EndsAtNode()) return {end};
  if (after.StartsAtNode()) return {start};
  const auto crossing = CrossingNear(first.curve, before.to, second.curve, after.from);
  // Moving an end must not turn a run round or empty it. A forward run that starts at 0.2 can't
  // end at a crossing at 0.1; the midpoint of both ends is used then.
  const auto isOn = [](const Run& run, double from, double to) {
    return (to > from) == run.Forward() && to != from;
  };
  if (!crossing || !isOn(before, before.from, crossing->onFirst) ||
      !isOn(after, crossing->onSecond, after.to)) {
    return {(end + start) * 0.5};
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

// Crossings that lie close together may have come to be one place.
void DropEmptySegments(std::vector<CurveNode>& nodes) {
  for (std::size_t i = 0; i < nodes.size() && nodes.size() > 1;) {
    const CurveNode& start = nodes[i];
    CurveNode& end = nodes[(i + 1) % nodes.size()];
    const TNodeSimple place = start.position;
    // The handles have to lie there too, as a loop that returns to its start has no distance
    // between its nodes but still a shape.
    if (end.position == place && start.out == place && end.in == place) {
      // The start node goes and the end node takes over its place, so the handle that leads into
      // it must be carried along.
      end.in = start.in;
      nodes.erase(nodes.begin() + static_cast<std::ptrdiff_t>(i));
    } else {
      ++i;
    }
  }
}

// Two segments that are parts of one line or of one cubic.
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
  // Cutting a cubic at t leaves handles beside the cut whose lengths are as t to 1 - t. Lengths of
  // 1 and 3 give t = 0.25; the first handle is then stretched by 4 and the last by 4/3.
  const double part = before / (before + after);
  // Written as a negation, so that the undefined quotient of two empty handles is turned down as
  // well.
  if (!(part > 0.001 && part < 0.999)) return std::nullopt;
  const Bezier whole{first.start, first.start + (first.control1 - first.start) * (1 / part),
                     second.end + (second.control2 - second.end) * (1 / (1 - part)), second.end};
  // Any two segments yield some cubic above. Only cutting it again and finding the same points
  // shows that they were parts of one.
  const Bezier again = PartOf(whole, 0, part);
  const bool same = Distance(again.control2, first.control2) < kSame &&
                    Distance(again.end, first.end) < kSame &&
                    Distance(PartOf(whole, part, 1).control1, second.control1) < kSame;
  return same ? std::optional(whole) : std::nullopt;
}

// What was cut before fits together again without a node.
void JoinParts(CurvePath& path, const std::vector<bool>& mayJoin) {
  // Going down keeps the numbers of the nodes still to be looked at, and with them mayJoin, valid
  // after an erasure. Two nodes always remain.
  for (int i = path.SegmentCount() - 1; i >= 0 && path.nodes.size() > 2; --i) {
    // Nodes that the source had are kept, even where the curve would go on without them.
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
  if (runs_.size() == 1) {  // the loop of a segment that crosses itself, and a path has two nodes
    const double middle = (runs_[0].from + runs_[0].to) / 2;
    runs_.push_back({runs_[0].source, middle, runs_[0].to});
    runs_[0].to = middle;
  }
  const std::size_t count = runs_.size();
  std::vector<CurveNode>& nodes = boundary.path.nodes;
  std::vector<bool> mayJoin;
  // All joints are made before a piece is cut, because Join still moves the ends of the runs on
  // both sides.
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
    // A handle moves along with its node, which keeps its length and direction. When the node
    // hasn't moved, the handle is left untouched by rounding.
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
  // Joining comes first, since mayJoin is numbered like the nodes, and dropping segments would
  // shift them.
  JoinParts(boundary.path, mayJoin);
  DropEmptySegments(nodes);
  return boundary;
}

// It may find the same paths easier when they lie at another angle.
struct ClipperGaveUp {};

ClipperLib::Paths Execute(ClipperLib::ClipType operation, const ClipperLib::Paths& subject,
                          ClipperLib::PolyFillType fill, const ClipperLib::Paths& others = {},
                          ClipperLib::PolyFillType otherFill = ClipperLib::pftEvenOdd) {
  // Points in the middle of a straight edge are kept, so that more edges of the result match a
  // chord exactly in Between.
  ClipperLib::Clipper clipper(ClipperLib::ioPreserveCollinear);
  const bool any = clipper.AddPaths(subject, ClipperLib::ptSubject, true);
  // AddPaths fails when no ring is usable. Only if that is so on both sides is there nothing to
  // do; the others are added in any case, as their call stands first.
  if (!clipper.AddPaths(others, ClipperLib::ptClip, true) && !any) return {};
  ClipperLib::Paths result;
  if (!clipper.Execute(operation, result, fill, otherFill)) throw ClipperGaveUp();
  return result;
}

void Append(ClipperLib::Paths& paths, ClipperLib::Paths more) {
  std::ranges::move(more, std::back_inserter(paths));
}

ClipperLib::Paths Covered(const FlatPaths& flat, std::span<const OwnedPath> paths, Cover cover) {
  using enum ClipperLib::PolyFillType;
  std::map<int, ClipperLib::Paths> byOwner;
  for (std::size_t i = 0; i < paths.size(); ++i) {
    byOwner[paths[i].owner].push_back(flat.RingOf(static_cast<int>(i)));
  }
  ClipperLib::Paths first;
  // For all but a union, owner 0 is the shape that is worked on, and the other owners together are
  // the second operand.
  if (cover != Cover::Union) {
    first = std::move(byOwner[0]);
    byOwner.erase(0);
  }
  if (cover == Cover::Positive) return Execute(ClipperLib::ctUnion, first, pftPositive);

  ClipperLib::Paths areas;
  const bool single = byOwner.size() == 1;
  for (auto& [owner, rings] : byOwner) {
    Append(areas, single ? std::move(rings) : Execute(ClipperLib::ctUnion, rings, pftEvenOdd));
  }
  // Each of several owners is first resolved by itself, which turns its holes against its outer
  // rings. Counted together, a hole then gives 0, while a place under two owners gives 2 and stays
  // covered; with even-odd it would become empty. A single owner needs no such step.
  const auto fill = single ? pftEvenOdd : pftNonZero;
  if (cover == Cover::Union) return Execute(ClipperLib::ctUnion, areas, fill);
  return Execute(cover == Cover::Difference ? ClipperLib::ctDifference : ClipperLib::ctIntersection,
                 first, pftEvenOdd, areas, fill);
}

// Hairlines where edges run together almost exactly.
bool IsSpeck(const ClipperLib::Path& ring, const FlatPaths& flat) {
  double length = 0;
  for (std::size_t i = 0; i < ring.size(); ++i) {
    length += Distance(Grid::Vector(ring[i]), Grid::Vector(ring[(i + 1) % ring.size()]));
  }
  // Twice the area over the outline is about the width of a narrow strip: 1000 by 2 units gives
  // just under 2, which is below the limit of 3. An outline without length gives no number, and
  // the negated test drops it too.
  const double thickness = 2 * std::abs(ClipperLib::Area(ring)) / length;
  return !(thickness > std::max(3.0, flat.Limits().meet / flat.Places().Unit()));
}

// Whether the boundary is that of owner 0, as a whole.
bool IsFirstOwner(const FlatPaths& flat, std::span<const OwnedPath> paths,
                  const std::vector<Run>& runs) {
  // Sized after the tracing, as AddLine may have added sources by then.
  std::vector<double> covered(static_cast<std::size_t>(flat.SourceCount()));
  for (const Run& run : runs) covered[run.source] += std::abs(run.to - run.from);
  for (int i = 0; i < flat.SourceCount(); ++i) {
    const int path = flat.SourceAt(i).path;
    // Each segment of owner 0 has to be run through once in full, and nothing else at all. A line
    // from AddLine has path -1, so a single one already shows a change.
    const double expected = path >= 0 && paths[path].owner == 0 ? 1 : 0;
    if (std::abs(covered[i] - expected) > 1e-3) return false;
  }
  return true;
}

}  // namespace

std::vector<std::vector<int>> Neighbourhoods(std::span<const OwnedPath> paths) {
  std::vector<TRectDbl> boxes;
  for (const OwnedPath& owned : paths) boxes.push_back(BoxOf(*owned.path));
  const std::vector<int> order = NearOrder(boxes);
  std::vector<TRectDbl> ordered;
  for (const int path : order) ordered.push_back(boxes[path]);
  const BoxTree tree(ordered);

  std::vector<std::vector<int>> neighbourhoods;
  std::vector<bool> taken(paths.size());
  for (std::size_t first = 0; first < paths.size(); ++first) {
    if (taken[first]) continue;
    taken[first] = true;
    std::vector<int> near{static_cast<int>(first)};
    // The list grows while it is run through, so paths that touch only by way of others join the
    // group: if A touches B and B touches C, all three are together. An index stays valid when the
    // list moves in memory.
    for (std::size_t i = 0; i < near.size(); ++i) {
      tree.Visit(boxes[near[i]], kSameNode, [&](int place) {
        // The tree was built in the order of NearOrder, so its numbers are places in that order
        // and have to be translated back.
        const int other = order[place];
        if (!taken[other]) near.push_back(other);
        taken[other] = true;
      });
    }
    // Restores the given order within the group. The groups themselves follow their lowest path,
    // as the outer loop starts each with the first one not yet taken.
    std::ranges::sort(near);
    neighbourhoods.push_back(std::move(near));
  }
  return neighbourhoods;
}

namespace {

std::vector<Boundary> BoundariesAtSlant(std::span<const OwnedPath> paths, Cover cover,
                                        double slant) {
  FlatPaths flat(paths, cover, slant);
  std::vector<Boundary> boundaries;
  std::vector<Run> runs;
  for (const ClipperLib::Path& ring : Covered(flat, paths, cover)) {
    if (ring.size() < 3 || IsSpeck(ring, flat)) continue;
    Tracer tracer(flat, ring);
    // Copied before Path is called, because that moves the ends of the runs and may split a run in
    // two.
    std::ranges::copy(tracer.Runs(), std::back_inserter(runs));
    Boundary boundary = tracer.Path();
    if (boundary.path.nodes.size() >= 2) boundaries.push_back(std::move(boundary));
  }
  // When the operation changed nothing, the given paths are returned themselves, free of the small
  // shifts that flattening and tracing can bring.
  if ((cover == Cover::Difference || cover == Cover::Intersection) &&
      IsFirstOwner(flat, paths, runs)) {
    boundaries.clear();
    for (std::size_t i = 0; i < paths.size(); ++i) {
      if (paths[i].owner == 0) boundaries.push_back({*paths[i].path, static_cast<int>(i)});
    }
  }
  // Stable, so that boundaries from the same path keep the order in which they were found.
  std::ranges::stable_sort(boundaries, {}, &Boundary::source);
  return boundaries;
}

}  // namespace

std::vector<Boundary> BoundariesOf(std::span<const OwnedPath> paths, Cover cover) {
  if (paths.empty()) return {};
  for (const double slant : {0.2345, 1.1, 1.9, 2.8}) {  // far from the angles that people draw
    // A new angle means new grid points, so each attempt starts from the given paths. Only a
    // failure of the clipper is caught: a point that is not finite raises its HostError at once,
    // since turning the grid wouldn't help.
    try {
      return BoundariesAtSlant(paths, cover, slant);
    } catch (const ClipperGaveUp&) {
    }
  }
  throw HostError("These shapes can't be combined.");
}
