/*
 * Turns paths into chords on an integer grid and later finds the chord that an edge of the grid
 * came from. The constructor runs its steps in a fixed order, each on the results of the one
 * before: it collects the sources, merges nodes that coincide and notes where nodes lie on other
 * segments, cuts the sources there into pieces and chords, and hashes the chords. Pieces that run
 * together get the same grid points. The lookups then work on chord indices, which ascend in the
 * order of the given paths.
 */
#include "curves/FlatPaths.h"

#include <bit>
#include <optional>

#include "base/Watch.h"
#include "curves/CurveMeasure.h"

using ClipperLib::IntPoint;

namespace {

// Both control points must lie beside the chord, between its ends and within the tolerance; the
// curve then does so too, as it stays in the hull of its points. The cross product is the distance
// times the chord's length, so the tolerance is multiplied by that length.
bool RunsStraight(const Bezier& curve, double tolerance) {
  if (curve.line) return true;
  const TNodeSimple way = curve.end - curve.start;
  if (way == TNodeSimple{}) return false;  // the segment forms a loop
  const auto isBetween = [&](TNodeSimple control) {
    const TNodeSimple arm = control - curve.start;
    const double along = Dot(arm, way), square = Dot(way, way);
    return along >= 0 && along <= square &&
           std::abs(Cross(arm, way)) <= tolerance * std::sqrt(square);
  };
  return isBetween(curve.control1) && isBetween(curve.control2);
}

// Returns the parameter at which the curve passes within the tolerance of the point, if it does.
std::optional<double> ParameterAtPoint(const Bezier& curve, TNodeSimple point, double tolerance) {
  if (curve.line) {
    const NearestOnChord nearest = NearestTo(point, curve.start, curve.end);
    if (nearest.squaredDistance > tolerance * tolerance) return std::nullopt;
    return nearest.fraction;
  }
  // The curve is the part alone, while its range counts in parameters of the whole curve.
  struct Part {
    Bezier curve;
    double from, to;
  };
  std::vector<Part> parts{{curve, 0, 1}};
  while (!parts.empty()) {
    const Part part = parts.back();
    parts.pop_back();
    const TRectDbl hull = HullOf(part.curve);
    // The hull encloses the curve, so a part whose hull is too far from the point can be dropped
    // unseen.
    if (!RectsOverlap(hull, MakeRect(point, point), tolerance)) continue;
    const double middle = (part.from + part.to) / 2;
    if (std::max(hull.Width(), hull.Height()) < tolerance || part.to - part.from < 1e-12) {
      const TNodeSimple way = Velocity(curve).At(middle);
      const double square = Dot(way, way);
      // One step along the tangent refines the middle of the tiny part. Where the derivative
      // vanishes there is no direction, and the middle itself is the answer.
      const double step = square > 0 ? Dot(point - PointOf(curve, middle), way) / square : 0;
      return std::clamp(middle + step, 0.0, 1.0);
    }
    // The first half goes on the stack last and is searched first, so of several passes the
    // earliest is found.
    parts.push_back({PartOf(part.curve, 0.5, 1), middle, part.to});
    parts.push_back({PartOf(part.curve, 0, 0.5), part.from, middle});
  }
  return std::nullopt;
}

// Control points count too, so the box encloses the curves and the handles.
TRectDbl BoxOf(std::span<const OwnedPath> paths) {
  TRectDbl box = TRectDbl::Empty();
  for (const OwnedPath& owned : paths) {
    for (const CurveNode& node : owned.path->nodes) {
      for (const TNodeSimple& point : {node.position, node.in, node.out}) {
        RequireWithinReach(point);
        box.Grow(point);
      }
    }
  }
  return box;
}

}  // namespace

// Areas grow with the square of the scale: at 1024 units per millimetre, 1048576 square units are
// 1 square millimetre.
double Grid::AreaOf(const ClipperLib::Path& ring) const {
  return ClipperLib::Area(ring) / (scale_ * scale_);
}

FlatPaths::FlatPaths(std::span<const OwnedPath> paths, Cover cover)
    : limits_(BoxOf(paths), cover), grid_(BoxOf(paths)) {
  std::vector<TRectDbl> hulls;
  for (std::size_t path = 0; path < paths.size(); ++path) {
    const CurvePath& given = *paths[path].path;
    const int first = SourceCount(), count = given.SegmentCount();
    for (int i = 0; i < count; ++i) {
      GoOn();
      // The last segment is followed by the first, so a path with the sources 4, 5 and 6 has the
      // successors 5, 6 and 4. Its end is thus taken to be its start, and a path must be closed
      // for that to hold.
      sources_.push_back({SegmentOf(given, i),
                          static_cast<int>(path),
                          first + (i + 1) % count,
                          given.nodes[i].type,
                          {}});
      hulls.push_back(HullOf(sources_.back().curve));
    }
  }
  // The hulls are in the order of the sources, so the tree reports source numbers.
  tree_ = BoxTree(hulls);
  FindMeetings();
  Flatten();
  BuildIndex();
}

// Shortens the chain while climbing it: with 7 under 5 under 2, asking for 7 hangs it directly
// under 2.
int FlatPaths::Root(int node) {
  while (roots_[node] != node) node = roots_[node] = roots_[roots_[node]];
  return node;
}

void FlatPaths::FindMeetings() {
  roots_.resize(sources_.size());
  for (int i = 0; i < SourceCount(); ++i) roots_[i] = i;
  met_.resize(sources_.size());
  for (int node = 0; node < SourceCount(); ++node) {
    GoOn();
    const TNodeSimple point = sources_[node].curve.start;
    tree_.Visit(MakeRect(point, point), limits_.meet, [&](int source) {
      // The segments that start and end at this node touch it anyway and are left out.
      if (source != node && sources_[source].next != node) Meet(node, source);
    });
  }
}

// Merges the node with an end of the segment if one is near enough, and otherwise notes a stop
// where it lies on the middle.
void FlatPaths::Meet(int node, int source) {
  Source& other = sources_[source];
  const TNodeSimple point = sources_[node].curve.start;
  for (const int end : {source, other.next}) {
    if (Distance(point, sources_[end].curve.start) >= limits_.meet) continue;
    if (AreNeighbours(node, end)) return;  // the ends of a short segment are not merged
    // The braces make std::minmax return values; given two temporaries it would return dangling
    // references. The lower root stays on top, so a group goes by its lowest node.
    const auto [low, high] = std::minmax({Root(node), Root(end)});
    roots_[high] = low;
    met_[node] = met_[end] = true;
    return;
  }
  const auto parameter = ParameterAtPoint(other.curve, point, limits_.meet);
  // At 0 or 1 a stop would cut off an empty piece.
  if (!parameter || *parameter <= 0 || *parameter >= 1) return;
  other.stops.push_back({*parameter, node});
  met_[node] = true;
}

void FlatPaths::Flatten() {
  int path = -1;
  for (int i = 0; i < SourceCount(); ++i) {
    GoOn();
    Source& source = sources_[i];
    if (source.path != path) {
      path = source.path;
      firstOfPath_.push_back(static_cast<int>(chords_.size()));
    }
    source.firstChord = static_cast<int>(chords_.size());
    // Stops were found in the order of their nodes, but the pieces must follow the curve.
    std::ranges::sort(source.stops, {}, &Stop::parameter);
    Stop last{0, Root(i)};
    for (const Stop& stop : source.stops) {
      const Stop next{stop.parameter, Root(stop.node)};
      // Stops on the same merged node would give a piece without extent.
      if (next.node == last.node) continue;
      AddPiece(i, last, next);
      last = next;
    }
    AddPiece(i, last, {1, Root(source.next)});
    source.endChord = static_cast<int>(chords_.size());
  }
  // A closing entry, so that the chords of the last path also end where the next entry begins.
  firstOfPath_.push_back(static_cast<int>(chords_.size()));
}

// Takes the inner points from an earlier piece of the same form if there is one, or computes them.
// The ends come from the root nodes, so pieces that meet share them exactly.
void FlatPaths::AddPiece(int source, const Stop& from, const Stop& to) {
  Piece piece{source, from, to, static_cast<int>(chords_.size()), 0};
  const bool mayBeCommon = met_[from.node] && met_[to.node];
  const Piece* same = mayBeCommon ? SamePiece(piece) : nullptr;
  std::vector<IntPoint> points{grid_.At(sources_[from.node].curve.start)};
  if (same) {
    for (int i = same->firstChord + 1; i < same->endChord; ++i) {
      points.push_back(chords_[i].start);
    }
    // The other piece runs the opposite way. The start node is already in front and stays there.
    if (same->from.node != from.node) std::reverse(points.begin() + 1, points.end());
  } else {
    const std::vector<IntPoint> inner = InnerPoints(piece);
    points.insert(points.end(), inner.begin(), inner.end());
  }
  points.push_back(grid_.At(sources_[to.node].curve.start));

  // The parameters are spread evenly: from 0.2 to 0.8 over 4 points the step is 0.2.
  const double step = (to.parameter - from.parameter) / static_cast<double>(points.size() - 1);
  double start = from.parameter;
  for (std::size_t i = 1; i < points.size(); ++i) {
    const bool last = i + 1 == points.size();
    const double end = last ? to.parameter : from.parameter + static_cast<double>(i) * step;
    // Points that round to the same place give no chord; their share of the parameters goes to the
    // next chord, since its start is not moved on.
    if (points[i] != points[i - 1]) {
      double& longest = sources_[source].longestChord;
      longest = std::max(longest, Distance(Grid::Vector(points[i - 1]), Grid::Vector(points[i])));
      chords_.push_back({points[i - 1], points[i], source, start, end});
      start = end;
    }
  }
  piece.endChord = static_cast<int>(chords_.size());
  if (mayBeCommon && !same) {
    common_[std::minmax({from.node, to.node})].push_back(piece);
  }
}

// Finds an earlier piece between the same nodes that has the same form.
const FlatPaths::Piece* FlatPaths::SamePiece(const Piece& piece) const {
  const auto known = common_.find(std::minmax({piece.from.node, piece.to.node}));
  if (known == common_.end()) return nullptr;
  const auto pointOf = [&](const Piece& of, double part) {
    const double length = of.to.parameter - of.from.parameter;
    return PointOf(sources_[of.source].curve, of.from.parameter + part * length);
  };
  for (const Piece& other : known->second) {
    // On a piece that runs the other way, the place at 0.25 is compared with the one at 0.75.
    const bool turned = other.from.node != piece.from.node;
    const auto agrees = [&](double part) {
      return Distance(pointOf(piece, part), pointOf(other, turned ? 1 - part : part)) <
             limits_.meet;
    };
    if (agrees(0.25) && agrees(0.5) && agrees(0.75)) return &other;
  }
  return nullptr;
}

// Tells whether the curve stays within the box of its ends, and no other segment enters that box.
// Two chords then do for it, since no line inside the box can cross anything.
bool FlatPaths::StandsAlone(int source) const {
  const Bezier& curve = sources_[source].curve;
  const TRectDbl box = MakeRect(curve.start, curve.end);
  if (!PointInRect(curve.control1, box) || !PointInRect(curve.control2, box)) return false;
  bool alone = true;
  tree_.Visit(box, limits_.meet, [&](int other) {
    if (other == source || !alone) return;
    const TRectDbl hull = HullOf(sources_[other].curve);
    // Neighbours share an end with the curve and so may touch its box; others must keep their
    // distance.
    const double margin = AreNeighbours(source, other) ? 0 : limits_.meet;
    alone = hull.Right <= box.Left - margin || hull.Left >= box.Right + margin ||
            hull.Top <= box.Bottom - margin || hull.Bottom >= box.Top + margin;
  });
  return alone;
}

std::vector<IntPoint> FlatPaths::InnerPoints(const Piece& piece) const {
  const Bezier& curve = sources_[piece.source].curve;
  if (RunsStraight(curve, limits_.meet)) return {};
  const TNodeSimple bend1 = curve.start - curve.control1 * 2 + curve.control2;
  const TNodeSimple bend2 = curve.control1 - curve.control2 * 2 + curve.end;
  // The second derivative is at most 6 times this, and a chord over a parameter step h strays by
  // at most an eighth of h squared times that, hence the 0.75 below. With a bend of 6 and a
  // tolerance of 0.002, a whole curve takes the root of 2250, rounded up to 48 chords.
  const double bend = std::sqrt(std::max(Dot(bend1, bend1), Dot(bend2, bend2)));
  const double length = piece.to.parameter - piece.from.parameter;
  constexpr double kMost = 1000;
  const int count = StandsAlone(piece.source)
                        ? 2
                        : static_cast<int>(std::min(
                              kMost, std::ceil(length * std::sqrt(0.75 * bend / limits_.flat))));

  std::vector<IntPoint> points;
  const TNodeSimple linear = (curve.control1 - curve.start) * 3, square = bend1 * 3;
  const TNodeSimple cube = curve.end - curve.start + (curve.control1 - curve.control2) * 3;
  // The ends are left out, as AddPiece sets them from the nodes.
  for (int i = 1; i < count; ++i) {
    const double t = piece.from.parameter + length * i / count;
    points.push_back(grid_.At(curve.start + (linear + (square + cube * t) * t) * t));
  }
  return points;
}

void FlatPaths::BuildIndex() {
  // A power of two, which SlotOf needs for its mask: 100 chords give 256 slots. The value -1 ends
  // a chain.
  slots_.assign(std::bit_ceil(chords_.size() * 2 + 1), -1);
  more_.resize(chords_.size());
  // Going backwards puts the lowest index first in each chain, so Between may stop at its first
  // match.
  for (int i = static_cast<int>(chords_.size()) - 1; i >= 0; --i) {
    int& first = slots_[SlotOf(chords_[i].start)];
    more_[i] = first;
    first = i;
  }
}

std::size_t FlatPaths::SlotOf(IntPoint place) const {
  // The low bits of a product depend only on the low bits of its factors, so the better mixed
  // upper half is used.
  const std::uint64_t mixed = static_cast<std::uint64_t>(place.X) * 0x9E3779B97F4A7C15u +
                              static_cast<std::uint64_t>(place.Y) * 0xC2B2AE3D27D4EB4Fu;
  return (mixed >> 32) & (slots_.size() - 1);
}

ClipperLib::Path FlatPaths::RingOf(int path) const {
  ClipperLib::Path ring;
  for (int i = firstOfPath_[path]; i < firstOfPath_[path + 1]; ++i) {
    // Each chord ends where the next begins, so the starts are enough and the first point is not
    // repeated.
    ring.push_back(chords_[i].start);
  }
  return ring;
}

const Chord* FlatPaths::Between(IntPoint a, IntPoint b) const {
  int found = -1;
  const auto look = [&](IntPoint start, IntPoint end) {
    for (int i = slots_[SlotOf(start)]; i >= 0; i = more_[i]) {
      if (chords_[i].start != start || chords_[i].end != end) continue;
      if (found < 0 || i < found) found = i;
      return;
    }
  };
  look(a, b);
  look(b, a);
  return found < 0 ? nullptr : &chords_[found];
}

// Rates chords by their distance from the edge's middle plus their slant against it, both in grid
// units. Gives null when none rates below kFar.
const Chord* FlatPaths::Along(IntPoint a, IntPoint b) const {
  const TNodeSimple start = Grid::Vector(a), way = Grid::Vector(b) - start;
  const TNodeSimple middle = start + way * 0.5;
  const double length = std::sqrt(Dot(way, way));
  constexpr double kEqual = 1.5, kFar = 50;  // grid units; the clipper rounds crossings
  const Chord* best = nullptr;
  double smallest = kFar;
  const TNodeSimple place = grid_.PointAt(a) * 0.5 + grid_.PointAt(b) * 0.5;
  tree_.Visit(MakeRect(place, place), limits_.flat + kFar * grid_.Unit(), [&](int index) {
    const Source& source = sources_[index];
    for (int i = source.firstChord; i < source.endChord; ++i) {
      const TNodeSimple from = Grid::Vector(chords_[i].start), to = Grid::Vector(chords_[i].end);
      const double beside = std::sqrt(NearestTo(middle, from, to).squaredDistance);
      // With a distance of 130, a best of 50 and chords of at most 10, the next 7 chords cannot
      // beat the best and are skipped.
      if (beside >= smallest) {
        // The next ones come no nearer than their lengths allow.
        i += std::max(0, static_cast<int>((beside - smallest) / source.longestChord) - 1);
        continue;
      }
      // The sideways drift of the shorter of the two over its own length.
      const double slant = std::abs(Cross(way, to - from)) / std::max(length, Distance(from, to));
      // A later chord must be better by more than kEqual, so among near equals the one found first
      // stays.
      if (beside + slant >= smallest - (best ? kEqual : 0)) continue;
      smallest = beside + slant;
      best = &chords_[i];
    }
  });
  return best;
}

// The new source has no chords and is not in the tree, so the lookups never give it. Adding it may
// move the sources, which ends references taken from SourceAt.
int FlatPaths::AddLine(IntPoint a, IntPoint b) {
  Source line;
  line.curve = StraightLine(grid_.PointAt(a), grid_.PointAt(b));
  line.path = line.next = -1;
  sources_.push_back(std::move(line));
  return SourceCount() - 1;
}
