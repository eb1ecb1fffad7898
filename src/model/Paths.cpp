// Making, measuring and editing one path.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "model/BoxTree.h"
#include "model/Containment.h"
#include "model/PathWalk.h"
#include "model/ShapesClass.h"

using std::numbers::pi;

namespace {

// Calls visit(a, b) for every piece of the flattening until it returns true.
template <class Visitor>
bool AnyChord(const TZelkOneSegment& segment, Visitor&& visit) {
  const auto nodes = segment.ApproxNode();
  for (std::size_t i = 1; i < nodes.size(); ++i) {
    if (visit(nodes[i - 1], nodes[i])) return true;
  }
  return false;
}

// One chord of a flattening and a place on it; `fraction` is the share of the chord that lies
// before the place.
struct ChordPlace {
  TNodeSimple from, to;
  double fraction = 0;
  double along = 0;  // from the start of the path
};

// The piece of the segment that holds the offset, which is measured from the start of the path like
// `before`. An offset outside the segment is at the end of its last piece.
std::optional<ChordPlace> PlaceIn(const TZelkOneSegment& segment, double before, double offset) {
  // Stays empty if no chord has a length. Otherwise each chord overwrites it until one holds the
  // offset. With `before` at 10 and chords of 2 and 3 mm, offset 13 passes the first chord, which
  // ends at 12, and lies at a third of the second.
  std::optional<ChordPlace> place;
  AnyChord(segment, [&](TNodeSimple a, TNodeSimple b) {
    const double length = Distance(a, b);
    // A chord without length has no direction, and the division below would fail.
    if (length == 0) return false;
    const bool holds = before <= offset && offset <= before + length;
    place = {a, b, holds ? (offset - before) / length : 1, holds ? offset : before + length};
    before += length;
    return holds;
  });
  return place;
}

// Zero for a point within the box. Nothing in the box can be nearer than this, so GetNearestPoint
// may skip a segment by it.
double SquaredDistanceToBox(TNodeSimple point, const TRectDbl& box) {
  const double dx = std::max({box.Left - point.X, 0.0, point.X - box.Right});
  const double dy = std::max({box.Bottom - point.Y, 0.0, point.Y - box.Top});
  return dx * dx + dy * dy;
}

// A node of the offset line, with the direction of the line there in radians.
struct ShiftedNode {
  TNodeSimple position;
  double tangent = 0;
};

// Offsets the two chords that meet at `node` and returns their mitre. Where LineIntersection takes
// them for parallel, the node moves along the normal of the arriving chord.
ShiftedNode ShiftAside(TNodeSimple before, TNodeSimple node, TNodeSimple after, double offset,
                       bool left) {
  // Gives the shift for the chord from `from` to `node`: `offset` long, at `turn` from the chord's
  // direction.
  const auto aside = [&](TNodeSimple from, double turn) {
    const double angle = VectorAngle(from, node) + turn;
    return Towards(angle) * offset;
  };
  const double turn = left ? pi / 2 : -pi / 2;
  // The leaving chord is looked at from its far end, against the direction of travel, so it needs
  // the opposite turn to be shifted to the same side.
  const TNodeSimple shift = aside(before, turn);
  const TNodeSimple arriving = before + shift, leaving = after + aside(after, -turn);
  const TNodeSimple moved =
      LineIntersection(arriving, arriving + (node - before), leaving, leaving + (node - after))
          .value_or(node + shift);
  // The tangent stands at a right angle to the way the node has moved.
  return {moved, VectorAngle(node, moved) + pi / 2};
}

}  // namespace

TZelkOnePath TZelkOnePath::CreatePathFromTwoPoints(TNodeSimple start, TNodeSimple end) {
  TZelkOnePath path;
  path.AddSegment(TZelkOneSegment::MakeLine(start, end));
  path.LengthFromCDR = Distance(start, end);
  return path;
}

// The quarters are built around the origin and then moved. The index wraps round, so the last arc
// ends on the very node where the first begins, which Closed() needs.
TZelkOnePath TZelkOnePath::CreatePathCircle(TNodeSimple centre, double radius) {
  TZelkOnePath path;
  const TNodeSimple quarters[] = {{0, radius}, {-radius, 0}, {0, -radius}, {radius, 0}};
  for (int i = 0; i < 4; ++i) {
    path.AddSegment(TZelkOneSegment::MakeARC(quarters[i], quarters[(i + 1) % 4], pi / 2));
  }
  path.Move(centre.X, centre.Y);
  path.ClosedFromCDR = true;
  path.LengthFromCDR = path.Length();
  return path;
}

// Starts at the lower left corner and goes on by the lower right one, so Area() is negative for
// this path.
TZelkOnePath TZelkOnePath::CreatePathRectangle(const TRectDbl& box) {
  TZelkOnePath path;
  const TNodeSimple corners[] = {
      {box.Left, box.Bottom}, {box.Right, box.Bottom}, {box.Right, box.Top}, {box.Left, box.Top}};
  for (int i = 0; i < 4; ++i) {
    path.AddSegment(TZelkOneSegment::MakeLine(corners[i], corners[(i + 1) % 4]));
  }
  path.ClosedFromCDR = true;
  path.LengthFromCDR = path.Length();
  return path;
}

// Joins the end to the start with a straight line. ClosedFromCDR keeps its value, since it is
// separate from what Closed() finds out from the nodes.
void TZelkOnePath::ClosePath() {
  if (Segment.empty() || Closed()) return;
  AddSegment(TZelkOneSegment::MakeLine(Segment.back().EndNode, Segment.front().StartNode));
}

void TZelkOnePath::ColorSet(int fill, int outline, double width) {
  Color.Fill = fill;
  Color.Outline = outline;
  Color.Width = width;
}

void TZelkOnePath::ApproximatePath(int depth, double tolerance) const {
  Segment.Flatten(depth, tolerance);
}

// Looks at the end nodes alone, not at ClosedFromCDR, so any edit that moves only one of them
// opens the path.
bool TZelkOnePath::Closed() const {
  return !Segment.empty() && Segment.front().StartNode == Segment.back().EndNode;
}

double TZelkOnePath::Length() const { return Segment.Length(); }

// The area has a sign that depends on the direction, and an open path has none. Each chord adds
// the trapezium between itself and the Y axis: for (0,0), (2,0), (2,1), (0,1) only the second
// chord counts, with (2 + 2) * (0 - 1) / 2 = -2. The reversed path gives +2.
double TZelkOnePath::Area() const {
  Segment.Measure();
  if (!Closed()) return 0;
  double area = 0;
  for (const TZelkOneSegment& segment : Segment) {
    AnyChord(segment, [&](TNodeSimple a, TNodeSimple b) {
      area += (a.X + b.X) * (a.Y - b.Y) / 2;
      return false;
    });
  }
  return area;
}

const TRectDbl& TZelkOnePath::BoundBox() const { return Segment.BoundBox(); }

// Item 0 is the start of the path, and each segment then adds three: its two handles and its end.
// Item 5 gives (5 - 1) / 3 = 1 and a remainder of 1, the end handle of segment 1. Other items give
// the start, so the path must have at least one segment.
TNodeSimple TZelkOnePath::ArrayOfNodes(int item) const {
  if (item < 1 || item >= ArrayOfNodesCount()) return Segment.front().StartNode;
  const TZelkOneSegment& segment = Segment[static_cast<std::size_t>((item - 1) / 3)];
  switch ((item - 1) % 3) {
    case 0:
      return segment.StartControlNode;
    case 1:
      return segment.EndControlNode;
    default:
      return segment.EndNode;
  }
}

void TZelkOnePath::Move(double dx, double dy) {
  for (TZelkOneSegment& segment : Segment.Changed()) segment.Move(dx, dy);
}

void TZelkOnePath::Flip(TNodeSimple about, int direction) {
  for (TZelkOneSegment& segment : Segment.Changed()) segment.Flip(about, direction);
}

void TZelkOnePath::Rotate(TNodeSimple centre, double alpha) {
  for (TZelkOneSegment& segment : Segment.Changed()) segment.Rotate(centre, alpha);
}

void TZelkOnePath::Transform(const std::function<TNodeSimple(TNodeSimple)>& map) {
  for (TZelkOneSegment& segment : Segment.Changed()) segment.Transform(map);
}

// Both steps are needed: the segments change their order, and each one swaps its own ends, so that
// neighbours still meet.
void TZelkOnePath::ReverseDirection() {
  std::ranges::reverse(Segment.Changed());
  for (TZelkOneSegment& segment : Segment.Changed()) segment.ReverseDirection();
}

// Node `index` is the start of segment `index` and the end of the one before. Each handle goes
// along with its node. An open path has no segment before node 0 or after node `count`; in a
// closed path these two are one node, so both numbers move the start of the first segment and the
// end of the last.
void TZelkOnePath::MoveNode(int index, double dx, double dy) {
  const int count = SegmentCount();
  if (index < 0 || index > count || count == 0) return;
  // Must be read before anything moves: once the first start node has changed, the path would
  // count as open.
  const bool closed = Closed();
  const TNodeSimple way{dx, dy};
  if (closed || index < count) {
    TZelkOneSegment& leaving = Segment[static_cast<std::size_t>(index % count)];
    leaving.StartNode = leaving.StartNode + way;
    leaving.StartControlNode = leaving.StartControlNode + way;
  }
  if (closed || index > 0) {
    TZelkOneSegment& arriving = Segment[static_cast<std::size_t>((index + count - 1) % count)];
    arriving.EndNode = arriving.EndNode + way;
    arriving.EndControlNode = arriving.EndControlNode + way;
  }
}

// Moves the node together with its handles by the difference to `position`, then writes the
// position itself to both segments that meet there.
void TZelkOnePath::MovePoint(int index, TNodeSimple position) {
  const int count = SegmentCount();
  if (index < 0 || index > count || count == 0) return;
  const bool closed = Closed();
  const auto at = static_cast<std::size_t>(index % count);
  const auto before = static_cast<std::size_t>((index + count - 1) % count);
  const TNodeSimple way =
      position - (closed || index < count ? Segment[at].StartNode : Segment[before].EndNode);
  MoveNode(index, way.X, way.Y);
  if (closed || index < count) Segment[at].StartNode = position;  // Adding `way` may round.
  if (closed || index > 0) Segment[before].EndNode = position;
}

// Splits the segment nearest to `near` and returns the new node with its index, which fits
// MoveNode. Within 0.01 mm of a node nothing is split and that node is returned, so its index may
// equal the number of segments.
TZelkOnePath::AddedPoint TZelkOnePath::AddPoint(TNodeSimple near) {
  if (Segment.empty()) return {near, 0};
  constexpr double kSameNode = 0.01;
  const NearestPoint nearest = GetNearestPoint(near);
  const auto at = static_cast<std::size_t>(nearest.segment);
  const double length = Segment[at].ApproxLength();
  // This also catches a segment without length, by which the share below could not be divided.
  if (nearest.segmentOffset < kSameNode) return {Segment[at].StartNode, nearest.segment};
  if (nearest.segmentOffset > length - kSameNode) return {Segment[at].EndNode, nearest.segment + 1};
  TZelkOneSegment::Halves halves = Segment[at].BreakAtPoint(nearest.segmentOffset / length);
  // Taken from the split, not from the nearest point: BreakAtPoint finds its place on the curve,
  // while the nearest point lies on a chord.
  const TNodeSimple node = halves.first.EndNode;
  Segment[at] = std::move(halves.first);
  Segment.insert(Segment.begin() + nearest.segment + 1, std::move(halves.second));
  return {node, nearest.segment + 1};
}

// Finds the place at a length along the path, with its direction in radians. The search begins at
// the segment that IndexAt names, limited to the last one, and goes on while segments have no
// length.
TZelkOnePath::PlaceOnPath TZelkOnePath::PlaceAt(double offset) const {
  if (Segment.empty()) return {};
  const std::size_t last = Segment.size() - 1;
  const std::size_t first = std::min(Segment.IndexAt(offset < 0 ? kNothing : offset), last);
  for (std::size_t i = first; i <= last; ++i) {  // Segments without length are passed over.
    if (const auto place = PlaceIn(Segment[i], Segment.LengthBefore(i), offset)) {
      return {Between(place->from, place->to, place->fraction), VectorAngle(place->from, place->to),
              static_cast<int>(i), place->along - Segment.LengthBefore(i)};
    }
  }
  // Reached only if all segments from `first` on have no length.
  const TNodeSimple end = Segment.back().ApproxNode().back();
  return {end, VectorAngle(end, end), static_cast<int>(last), 0};
}

TNodeSimple TZelkOnePath::GetPointPositionAt_New(double offset) const {
  return PlaceAt(offset).position;
}

double TZelkOnePath::GetTangentAt_New(double offset) const {
  return Degrees(PlaceAt(offset).direction);
}

// Compares the flattenings in three steps, from coarse to exact: segment boxes in the tree, the
// box of one chord against a segment, then chord against chord. Crossings are listed by the
// segments of this path and are not merged, so callers must not count on distinct points.
TNodeSimpleArr TZelkOnePath::GetIntersections(const TZelkOnePath& other, double hotArea) const {
  Segment.Measure();
  other.Segment.Measure();
  std::vector<TRectDbl> boxes;
  boxes.reserve(other.Segment.size());
  for (const TZelkOneSegment& segment : other.Segment) boxes.push_back(segment.BoundBox());
  const BoxTree tree(boxes);

  TNodeSimpleArr crossings;
  for (const TZelkOneSegment& mine : Segment) {
    tree.Visit(mine.BoundBox(), hotArea, [&](int i) {
      const TZelkOneSegment& theirs = other.Segment[static_cast<std::size_t>(i)];
      AnyChord(mine, [&](TNodeSimple a, TNodeSimple b) {
        if (!RectsOverlap(MakeRect(a, b), theirs.BoundBox(), hotArea)) return false;
        return AnyChord(theirs, [&](TNodeSimple c, TNodeSimple d) {
          if (const auto crossing = SegmentIntersection(a, b, c, d, hotArea)) {
            crossings.push_back(*crossing);
          }
          // Returning false keeps AnyChord going, as two curves may cross more than once.
          return false;
        });
      });
    });
  }
  return crossings;
}

// An open path contains no point. For a closed one, only segments whose box touches the probe's
// reach are passed to it.
bool TZelkOnePath::IsPointInsidePath(TNodeSimple point) const {
  if (!Closed() || !PointInRect(point, BoundBox())) return false;
  InsideProbe probe(point);
  for (const TZelkOneSegment& segment : Segment) {
    if (RectsOverlap(probe.Reaches(), segment.BoundBox())) probe.Pass(segment);
  }
  return probe.Inside();
}

double TZelkOnePath::DistanceToPoint(TNodeSimple point) const {
  return GetNearestPoint(point).distance;
}

// Compares squared distances and takes the root only for a new best. Of equally near places the
// first along the path wins. A path without segments gives the default result.
TZelkOnePath::NearestPoint TZelkOnePath::GetNearestPoint(TNodeSimple point) const {
  Segment.Measure();
  NearestPoint nearest;
  double best = kNothing * kNothing, before = 0;
  // The length is added in the loop header so that skipped segments count as well; otherwise later
  // offsets would be too short.
  for (std::size_t i = 0; i < Segment.size(); before += Segment[i].ApproxLength(), ++i) {
    if (SquaredDistanceToBox(point, Segment[i].BoundBox()) >= best) continue;
    double inside = 0;
    AnyChord(Segment[i], [&](TNodeSimple a, TNodeSimple b) {
      const double length = Distance(a, b);
      const NearestOnChord place = NearestTo(point, a, b);
      if (place.squaredDistance < best) {
        best = place.squaredDistance;
        const double offset = inside + place.fraction * length;
        // At the end of a chord its node is used as it is, since the formula may round.
        nearest = {std::sqrt(best), place.fraction == 1 ? b : a + (b - a) * place.fraction,
                   before + offset, static_cast<int>(i), offset};
      }
      inside += length;
      return false;
    });
  }
  return nearest;
}

// Shifts the flattened line and stores it back in copies of the segments, whose own nodes and
// handles stay those of the source. Name, colours and tags are not taken over, and LengthFromCDR
// is that of the source. The flag reaches ShiftAside as `left`.
TZelkOnePath TZelkOnePath::GetParallelPath(double offset, bool rightDirection) const {
  Segment.Measure();
  TZelkOnePath path;
  path.Segment = Segment;
  path.Type_ = Type_;
  path.ClosedFromCDR = ClosedFromCDR;
  path.LengthFromCDR = LengthFromCDR;

  const TNodeSimpleArr line = PolylineOf(*this);
  const std::size_t count = line.size();
  const bool closed = count > 0 && line.front() == line.back();
  std::vector<ShiftedNode> shifted;
  for (std::size_t i = 0; i < count; ++i) {
    const bool first = i == 0, last = i + 1 == count;
    // In a closed line the first and last point are the same, so the neighbour across the joint is
    // one further in. Both points then get the same mitre, and the line stays closed.
    TNodeSimple before = first ? line[count - 2] : line[i - 1];
    TNodeSimple after = last ? line[1] : line[i + 1];
    // For (0,0) and (10,0), the first point gets (-10,0) as its neighbour, so it moves straight
    // aside.
    if (!closed && first) before = line[i] * 2 - after;  // The other neighbour is mirrored.
    if (!closed && last) after = line[i] * 2 - before;
    shifted.push_back(ShiftAside(before, line[i], after, offset, rightDirection));
  }

  std::size_t next = 0;
  for (TZelkOneSegment& segment : path.Segment.Changed()) {
    TZelkOneSegment::Flattening& flat = segment.flat_;
    // The source may itself be parallel and have tangents already.
    flat.tangents.clear();
    for (std::size_t i = 0; i < flat.nodes.size(); ++i) {
      flat.nodes[i] = shifted[next + i].position;
      flat.tangents.push_back(shifted[next + i].tangent);
    }
    // Records the present nodes as those of the shifted flattening. Without this, a later change
    // check could take it for outdated.
    segment.AdoptNodes();
    // Neighbours share one point, which PolylineOf lists once. Segments with 3 and 4 nodes
    // therefore take points 0 to 2 and 2 to 5.
    next += flat.nodes.size() - 1;
  }
  path.Segment.Measure();
  return path;
}

bool TZelkOnePath::IsParallel() const {
  return std::ranges::any_of(Segment, &TZelkOneSegment::IsParallel);
}

// Makes a straight line of every chord, so an offset that was only in the flattening moves into
// real nodes, where it can be cut. The copy keeps the path's other fields.
TZelkOnePath TZelkOnePath::Straightened() const {
  Segment.Measure();
  const TNodeSimpleArr line = PolylineOf(*this);
  TZelkOnePath path = *this;
  path.Segment.clear();
  for (std::size_t i = 1; i < line.size(); ++i) {
    path.AddSegment(TZelkOneSegment::MakeLine(line[i - 1], line[i]));
  }
  return path;
}
