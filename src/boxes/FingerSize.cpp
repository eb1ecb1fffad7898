#include "boxes/FingerSize.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <tuple>
#include <utility>

#include "base/Message.h"
#include "base/Rounding.h"
#include "base/Texts.h"
#include "bridge/DocumentJob.h"
#include "bridge/LoneGroups.h"
#include "bridge/Stacking.h"
#include "bridge/WriteShapes.h"
#include "model/Corner.h"

namespace boxes {

namespace {

constexpr double kSameSize = 0.01;   // mm
constexpr double kSameAngle = 0.01;  // radians
constexpr double kFar = 40000;       // mm

const TZelkOneSegment& SegmentAt(const TZelkOnePath& closed, int index) {
  const int count = closed.SegmentCount();
  return closed.Segment[static_cast<std::size_t>((index + count) % count)];
}

double ChordOf(const TZelkOneSegment& segment) {
  return Distance(segment.StartNode, segment.EndNode);
}

bool RunsOn(const TZelkOneSegment& line, const TZelkOneSegment& next) {
  constexpr double kStraightOn = 1e-10;
  return line.Type_ == 0 && next.Type_ == 0 &&
         std::abs(AngleTurn(VectorAngle(line.StartNode, line.EndNode),
                            VectorAngle(next.StartNode, next.EndNode))) < kStraightOn;
}

void JoinStraightLines(TZelkOnePath& path) {
  std::vector<TZelkOneSegment> joined;
  for (const TZelkOneSegment& segment : std::as_const(path).Segment) {
    if (segment.ApproxLength() == 0) continue;
    if (!joined.empty() && RunsOn(joined.back(), segment)) {
      joined.back() = TZelkOneSegment::MakeLine(joined.back().StartNode, segment.EndNode);
    } else {
      joined.push_back(segment);
    }
  }
  if (path.Closed() && joined.size() > 2 && RunsOn(joined.back(), joined.front())) {
    joined.front() = TZelkOneSegment::MakeLine(joined.back().StartNode, joined.front().EndNode);
    joined.pop_back();
  }
  path.Segment = std::move(joined);
}

// A line between two right angles. A finger's rising and falling sides are steps, between opposite
// turns; the end of a slot or the top of a finger lies between equal ones.
enum class SideKind { kEnd, kRising, kFalling };

std::optional<SideKind> KindOfSide(const TZelkOnePath& path, int index) {
  for (const int near : {index - 1, index, index + 1}) {
    if (SegmentAt(path, near).Type_ != 0) return std::nullopt;
  }
  const double first = AngleAt(path, index, CornerSight::kChords);
  const double second = AngleAt(path, index + 1, CornerSight::kChords);
  if (std::abs(std::cos(first)) + std::abs(std::cos(second)) > kSameAngle) return std::nullopt;
  if (std::abs(first + second) > kSameAngle) return SideKind::kEnd;
  return first <= 0 ? SideKind::kRising : SideKind::kFalling;
}

struct Side {
  int index;
  SideKind kind;
};

// The two ends of a rectangular slot, or sides that rise and fall in turn; else none.
std::vector<Side> SidesOfSize(const TZelkOnePath& path, double size) {
  if (!path.Closed()) return {};
  std::vector<Side> sides;
  for (int i = 0; i < path.SegmentCount(); ++i) {
    if (std::abs(ChordOf(SegmentAt(path, i)) - size) >= kSameSize) continue;
    if (const auto kind = KindOfSide(path, i)) sides.push_back({i, *kind});
  }
  const auto ends = std::ranges::count(sides, SideKind::kEnd, &Side::kind);
  const bool inTurn = std::ranges::adjacent_find(sides, {}, &Side::kind) == sides.end();
  const bool fits = path.SegmentCount() == 4 ? sides.size() == 2 && ends == 2
                                             : sides.size() % 2 == 0 && ends == 0 && inTurn;
  return fits ? sides : std::vector<Side>{};
}

// Two sides of about this size between corners that are nearly right. Locks, kerfs and the marks of
// a round tool may lie between.
bool SeemsToHaveFingers(const TZelkOnePath& path, double size) {
  constexpr double kNearlyRight = 0.2, kAbout = 0.25;
  if (!path.Closed()) return false;
  TNodeSimpleArr corners;
  for (int i = 0; i < path.SegmentCount(); ++i) {
    if (SegmentAt(path, i - 1).Type_ == 0 && SegmentAt(path, i).Type_ == 0 &&
        std::abs(std::cos(AngleAt(path, i, CornerSight::kChords))) < kNearlyRight)
      corners.push_back(SegmentAt(path, i).StartNode);
  }
  int sides = 0;
  for (std::size_t i = 0; i < corners.size(); ++i) {
    const double side = Distance(corners[i], corners[(i + 1) % corners.size()]);
    if (std::abs(side - size) < kAbout * size) ++sides;
  }
  return sides >= 2;
}

TNodeSimple Outwards(const TZelkOnePath& slot, int index) {
  const TZelkOneSegment& side = SegmentAt(slot, index);
  const TNodeSimple along = (side.EndNode - side.StartNode) * (1 / ChordOf(side));
  return LeftOf(along) * (slot.Area() > 0 ? 1 : -1);
}

void MoveSideOutwards(TZelkOnePath& slot, int index, double distance) {
  const TNodeSimple way = Outwards(slot, index) * distance;
  slot.MoveNode((index + 4) % 4, way.X, way.Y);
  slot.MoveNode((index + 5) % 4, way.X, way.Y);
}

// It is measured straight out from the side's middle. An edge beyond the slot's end must not count,
// or the outer slots of a row would grow another way than the inner ones. Where the middle faces
// the corner of a tab, the nearer of both edges counts, however the drawing was rounded.
double RoomBeside(const TZelkOnePath& slot, int index, const TZelkOnePath& outline) {
  const TZelkOneSegment& side = SegmentAt(slot, index);
  const TNodeSimple out = Outwards(slot, index);
  double room = kFar;
  for (const double aside : {-kFitting, kFitting}) {
    const TNodeSimple from = Between(side.StartNode, side.EndNode, 0.5) + LeftOf(out) * aside;
    TZelkOnePath ray;
    ray.AddSegment(TZelkOneSegment::MakeLine(from, from + out * kFar));
    for (const TNodeSimple crossing : outline.GetIntersections(ray, 1e-9)) {
      room = std::min(room, Distance(from, crossing));
    }
  }
  return room;
}

struct Slot {
  int path;
  int end;                  // one of the two sides that are as long as the fingers
  std::vector<int> around;  // the outlines of its panel; none for a lone rectangle
  TNodeSimple middle;
  TNodeSimple way;  // towards the nearer edge
  bool clear;       // Else the slot lies about the middle, and either edge may count as nearer.
};

Slot FindSlot(const TZelkOneCurve& curve, int path, int end) {
  constexpr double kClearlyNearer = 0.9;
  const TZelkOnePath& slot = curve.Path[path];
  const int flanks[] = {end + 1, end - 1};
  std::vector<int> around;
  double rooms[] = {kFar, kFar}, nearest = kFar;
  int chosen = 0;
  for (int i = 0; i < curve.PathCount(); ++i) {
    if (i == path || !curve.Path[i].IsPointInsidePath(SegmentAt(slot, end).EndNode)) continue;
    around.push_back(i);
    for (const int side : {0, 1}) {
      const double room = RoomBeside(slot, flanks[side], curve.Path[i]);
      rooms[side] = std::min(rooms[side], room);
      if (Fits(kClearlyNearer * nearest, room)) continue;
      nearest = room;
      chosen = side;
    }
  }
  return {.path = path,
          .end = end,
          .around = std::move(around),
          .middle = slot.BoundBox().Centre(),
          .way = Outwards(slot, flanks[chosen]),
          .clear = !Fits(kClearlyNearer * rooms[1 - chosen], nearest)};
}

using Row = std::vector<Slot>;

// The slots of a row lie in one line on their panel, and hold the same shelf.
std::vector<Row> RowsOf(const TZelkOneCurve& curve, double width) {
  std::vector<Row> rows;
  for (int i = 0; i < curve.PathCount(); ++i) {
    if (curve.Path[i].SegmentCount() != 4) continue;
    const std::vector<Side> ends = SidesOfSize(curve.Path[i], width);
    if (ends.empty()) continue;
    const Slot slot = FindSlot(curve, i, ends.front().index);
    auto row = std::ranges::find_if(rows, [&](const Row& other) {
      const Slot& first = other.front();
      return slot.around == first.around && std::abs(Cross(first.way, slot.way)) < kSameAngle &&
             std::abs(Dot(slot.middle - first.middle, first.way)) < width / 2;
    });
    if (row == rows.end()) row = rows.emplace(row);
    row->push_back(slot);
  }
  return rows;
}

// A row grows towards the nearer edge of its panel, a lone rectangle to both sides. Beside a tab an
// edge is farther away than beside a gap, so the slots that lie clearly nearer to one decide.
void WidenRow(TZelkOneCurve& curve, const Row& row, double growth) {
  int agreeing = 0;
  for (const Slot& slot : row) {
    if (slot.clear) agreeing += Dot(slot.way, row.front().way) > 0 ? 1 : -1;
  }
  const TNodeSimple way = row.front().way * (agreeing < 0 ? -1 : 1);
  for (const Slot& slot : row) {
    TZelkOnePath& path = curve.Path[slot.path];
    for (const int flank : {slot.end + 1, slot.end - 1}) {
      if (slot.around.empty()) {
        MoveSideOutwards(path, flank, growth / 2);
      } else if (Dot(Outwards(path, flank), way) > 0) {
        MoveSideOutwards(path, flank, growth);
      }
    }
  }
}

// Moves all that lies between a rising side and the falling one after it.
void LengthenFinger(TZelkOnePath& path, int rising, int falling, double growth) {
  const int count = path.SegmentCount(), between = (falling - rising - 1 + count) % count;
  if (between == 0) return;
  TZelkOnePath top;
  for (int i = 1; i <= between; ++i) {
    const TZelkOneSegment& segment = SegmentAt(path, rising + i);
    top.AddSegment(TZelkOneSegment::MakeLine(segment.StartNode, segment.EndNode));
  }
  const TZelkOnePath moved = top.GetParallelPath(growth, true);
  int node = rising;
  for (const TZelkOneSegment& line : moved.Segment) {
    path.MovePoint(++node % count, line.ApproxNode().front());
  }
  path.MovePoint(falling, moved.Segment.back().ApproxNode().back());
}

// A group has been read as one shape, whose paths keep their own colours, those in front first. The
// curves are stacked as their backmost paths were, and come from the back.
std::vector<TZelkOneShape> CurvesByColor(const TZelkOneShape& shape) {
  const auto look = [](const TShapeColor& color) {
    return std::tuple(color.Fill, color.Outline, color.Width);
  };
  std::vector<TZelkOneShape> curves;
  for (const TZelkOnePath& path : shape.Curve.Path) {
    auto curve = std::ranges::find(curves, look(path.Color),
                                   [&](const TZelkOneShape& other) { return look(other.Color); });
    if (curve == curves.end()) {
      curve = curves.emplace(curve);
      curve->Color = path.Color;
    }
    curve->AddPath(path);
    std::rotate(curves.begin(), curve, std::next(curve));
  }
  return curves;
}

using Stack = std::vector<const TZelkOneShape*>;

IVGShape OriginalOf(const TZelkOneShape& shape) { return IVGShape(shape.OriginalPointer); }

Stack BackToFront(const TZelkShapes& shapes) {
  Stack stack;
  for (const TZelkOneShape& shape : shapes.Shape) stack.push_back(&shape);
  std::ranges::sort(stack, [](const TZelkOneShape* a, const TZelkOneShape* b) {
    return a != b && OriginalOf(*b).IsInFrontOf(OriginalOf(*a));
  });
  return stack;
}

// Parts the stack, which comes from the back, where a shape that was not read lies on what is
// behind it. The group of all would hide that one.
std::vector<Stack> PartedByOthers(const Stack& stack) {
  std::map<ShapeId, Stack> read;
  for (const TZelkOneShape* shape : stack) {
    IVGShape outermost = OriginalOf(*shape);
    while (const IVGShape group = outermost.ParentGroup()) outermost = group;
    read[outermost.Id()].push_back(shape);
  }
  std::vector<Stack> parts;
  TRectDbl box = TRectDbl::Empty();  // of the last part
  bool starts = true;
  for (const IVGShape& shape : BackToFront(ActiveDocument().ActivePage().SelectableShapes())) {
    const auto found = read.find(shape.Id());
    if (found == read.end()) {
      starts = starts || RectsOverlap(shape.Box(), box, -kSameSize);
      continue;
    }
    if (std::exchange(starts, false)) {
      parts.emplace_back();
      box = TRectDbl::Empty();
    }
    box.Grow(shape.Box());
    parts.back().insert(parts.back().end(), found->second.begin(), found->second.end());
  }
  return parts;
}

}  // namespace

TZelkShapes PrepareWorkingShapes(TZelkShapes shapes) {
  for (TZelkOneShape& shape : shapes.Shape) {
    for (TZelkOnePath& path : shape.Curve.Path) JoinStraightLines(path);
  }
  shapes.ApproximateShapes();
  shapes.FixDirections(false);
  return shapes;
}

std::optional<double> DetectFingerSize(const TZelkShapes& shapes) {
  std::vector<double> lengths;
  for (const TZelkOneShape& shape : shapes.Shape) {
    for (const TZelkOnePath& path : shape.Curve.Path) {
      for (int i = 0; path.Closed() && i < path.SegmentCount(); ++i) {
        if (KindOfSide(path, i)) lengths.push_back(ChordOf(SegmentAt(path, i)));
      }
    }
  }
  std::ranges::sort(lengths);
  std::optional<double> commonest;
  std::ptrdiff_t most = 0;
  for (auto first = lengths.begin(); first != lengths.end();) {
    const auto next = std::upper_bound(first, lengths.end(), *first + kSameSize);
    if (next - first > most) {
      most = next - first;
      commonest = *first;
    }
    first = next;
  }
  return commonest;
}

std::vector<TZelkOneSegment> FingerSides(const TZelkShapes& shapes, double size) {
  std::vector<TZelkOneSegment> found;
  for (const TZelkOneShape& shape : shapes.Shape) {
    for (const TZelkOnePath& path : shape.Curve.Path) {
      for (const Side& side : SidesOfSize(path, size)) found.push_back(SegmentAt(path, side.index));
    }
  }
  return found;
}

ChangedOutlines ChangeFingerSize(TZelkShapes& shapes, double oldSize, double newSize) {
  const double growth = newSize - oldSize;
  ChangedOutlines outlines;
  for (TZelkOneShape& shape : shapes.Shape) {
    const std::vector<Row> rows = RowsOf(shape.Curve, oldSize);  // before the panels grow
    for (TZelkOnePath& path : shape.Curve.Path) {
      const std::vector<Side> sides = SidesOfSize(path, oldSize);
      if (sides.empty() || growth == 0) {
        outlines.missed += growth != 0 && SeemsToHaveFingers(path, oldSize);
        continue;
      }
      ++outlines.changed;
      for (std::size_t i = 0; i < sides.size(); ++i) {
        if (sides[i].kind != SideKind::kRising) continue;
        LengthenFinger(path, sides[i].index, sides[(i + 1) % sides.size()].index, growth);
      }
    }
    for (const Row& row : rows) WidenRow(shape.Curve, row, growth);
  }
  return outlines;
}

void WriteChangedShapes(const TZelkShapes& shapes, bool leaveOriginal) {
  const DocumentJob job;
  const Stack stack = BackToFront(shapes);
  IVGShapeRange groups;
  for (const Stack& part : PartedByOthers(stack)) {
    TZelkShapes curves;
    for (const TZelkOneShape* shape : part) {
      for (TZelkOneShape& curve : CurvesByColor(*shape)) curves.Shape.push_back(std::move(curve));
    }
    const std::optional<IVGShape> written = CreateShapeInDocument(curves, false);
    if (!written) continue;
    // A group round that shape alone goes with it.
    PlaceInFront(*written, WithLoneGroups(OriginalOf(*part.back())));
    groups.Add(*written);
  }
  if (groups.Count() == 0) Refuse(texts::kCannotProcess);
  groups.Select();
  if (leaveOriginal) return;
  for (const TZelkOneShape* shape : stack) OriginalOf(*shape).Delete();
}

}  // namespace boxes
