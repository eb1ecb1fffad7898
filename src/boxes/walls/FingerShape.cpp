#include "boxes/walls/FingerShape.h"

#include <cmath>
#include <numbers>

#include "base/Message.h"
#include "base/Rounding.h"
#include "base/Texts.h"
#include "boxes/Hairlines.h"
#include "boxes/walls/Notches.h"
#include "boxes/walls/Wall.h"
#include "model/Containment.h"
#include "model/Corner.h"

namespace boxes {

namespace {

using std::numbers::pi;

// The material of the floor lies inside an outer contour and outside a hole. Along an open path it
// lies to the right.
bool MaterialIsLeft(const TZelkOnePath& path) { return path.Type_ * path.Area() < 0; }

RunEnd EndAt(const TZelkOnePath& path, int node, bool materialLeft,
             const FingerShapeOptions& options) {
  // The angle is positive where the corner of the floor is convex.
  const double angle = AngleAt(path, node) * (materialLeft ? -1 : 1), degrees = Degrees(angle);
  RunEnd end;
  if (degrees > 90 && degrees <= 175) {
    end.corner = -std::cos(angle - pi / 2);
  } else if (std::abs(degrees) <= 91 && degrees != 0) {
    end.corner = degrees > 0 ? -1 : 1;
  }
  if (options.processCorners && angle > 0 && angle < pi / 2) {
    end.allowance = 4 * (options.thickness / std::sin(angle) - options.thickness);
  }
  return end;
}

// A flat wall can't bend at a corner, so one of just the least angle ends it too: a floor with
// twelve sides gets twelve walls.
bool EndsWall(const TZelkOnePath& path, int node, const FingerShapeOptions& options) {
  return node == path.SegmentCount() || TurnsAtLeast(options.cornerAngle, AngleAt(path, node));
}

// The first node of a path always begins a run, also where a closed path is smooth there.
std::vector<Run> RunsOf(const TZelkOnePath& path, const FingerShapeOptions& options) {
  const bool left = MaterialIsLeft(path);
  std::vector<Run> runs;
  int first = 0;
  for (int node = 1; node <= path.SegmentCount(); ++node) {
    if (!EndsWall(path, node, options)) continue;
    Run run{{}, left, EndAt(path, first, left, options), EndAt(path, node, left, options)};
    run.line.Segment.assign(path.Segment.begin() + first, path.Segment.begin() + node);
    const double usable = run.line.Length() - run.start.allowance - run.end.allowance;
    if (!Fits(2 * options.minFinger, usable)) Refuse(texts::kCannotProcess);
    runs.push_back(std::move(run));
    first = node;
  }
  return runs;
}

void Append(TZelkOnePath& path, const TZelkOnePath& more) {
  for (const TZelkOneSegment& segment : more.Segment) path.AddSegment(segment);
}

// What is cut for one floor. The walls of each of its paths lie in a row.
struct Pieces {
  TZelkOneCurve base, walls, legend;
  std::vector<std::vector<Run>> runs = {};  // of the floor's paths
  std::vector<Notch> notches = {};
};

void AddPiecesOf(const TZelkOnePath& path, TNodeSimple origin, const FingerShapeOptions& options,
                 Pieces& pieces) {
  TZelkOnePath notched;
  int number = 0;
  for (const Run& run : pieces.runs.emplace_back(RunsOf(path, options))) {
    const ChordIndex edge(run.line);
    const std::vector<Period> periods = SplitRunAtFingers(run, LayOutFingers(run, edge, options));
    for (const Period& period : periods) {
      if (options.fingers) pieces.notches.push_back(NotchOf(period, run, edge, options));
      if (options.fingers && options.separateFingers) {
        TZelkOnePath piece = period.finger;
        piece.ReverseDirection();
        Append(piece, pieces.notches.back().line);
        pieces.base.AddPath(std::move(piece));
      } else {
        Append(notched, period.before);
        Append(notched, options.fingers ? pieces.notches.back().line : period.finger);
        Append(notched, period.after);
      }
    }
    AddWallNumber(pieces.legend, origin, ++number, options);
    origin.X += BuildStrip(pieces.walls, origin, run, periods, options) + options.depth;
  }
  if (!notched.Segment.empty()) pieces.base.AddPath(std::move(notched));
}

void MoveShapeTopLeftTo(TZelkOneShape& shape, TNodeSimple point, TRectDbl box) {
  shape.Move(point.X - box.Left, point.Y - box.Top);
}

// Puts the pieces one below the other, and moves `place` below them.
void LayDown(Pieces pieces, const TZelkOneShape& floor, const FingerShapeOptions& options,
             TNodeSimple& place, TZelkShapes& result) {
  TZelkOneShape base = Hairlines(std::move(pieces.base)), outline = Hairlines(floor.Curve);
  TZelkOneShape walls = Hairlines(std::move(pieces.walls));
  TZelkOneShape legend = Hairlines(std::move(pieces.legend), {0, 255, 0});
  const bool separate = options.fingers && options.separateFingers;

  MoveShapeTopLeftTo(base, place, floor.BoundBox());
  MoveShapeTopLeftTo(outline, place, floor.BoundBox());
  // Separate notches stop short of a sharp tip, so the floor may be much higher than they are.
  const bool clear = base.Height() + options.depth > outline.Height();
  place.Y -= (clear ? base.Height() : outline.Height()) + options.depth;
  MoveShapeTopLeftTo(walls, place, walls.BoundBox());
  MoveShapeTopLeftTo(legend, place + TNodeSimple{2, -2} * options.thickness, legend.BoundBox());
  place.Y -= walls.Height() + options.depth;

  result.AddShape(std::move(base));
  result.AddShape(std::move(walls));
  if (separate) result.AddShape(std::move(outline));
  if (options.legend) result.AddShape(std::move(legend));
}

void AddFloor(TZelkShapes& floors, std::vector<TZelkOnePath> paths) {
  floors.Shape.emplace_back().Curve.Path = std::move(paths);
}

}  // namespace

TZelkShapes RegroupShapes(TZelkShapes loaded, bool keepShapes) {
  loaded.ApproximateShapes(kFineDepth);
  if (keepShapes) return loaded;
  TZelkShapes floors;
  for (const TZelkOneShape& shape : loaded.Shape) {
    const std::vector<TZelkOnePath>& paths = shape.Curve.Path;
    for (const TZelkOnePath& path : paths) {
      if (path.Type_ == 0) AddFloor(floors, {path});
    }
    const ContourGroups found = GroupHoles(paths, {.order = ContourOrder::kSmallestFirst});
    for (const ContourGroup& group : found.groups)
      AddFloor(floors, CurveOfGroup(paths, group).Path);
    for (const std::size_t hole : found.looseHoles) AddFloor(floors, {paths[hole]});
  }
  floors.ApproximateShapes(kFineDepth);
  return floors;
}

TZelkShapes GenerateFingerJoints(const TZelkShapes& floors, const FingerShapeOptions& options) {
  const TRectDbl box = floors.BoundBox();
  TNodeSimple place{box.Left, box.Bottom - options.depth};
  TZelkShapes result;
  for (const TZelkOneShape& floor : floors.Shape) {
    Pieces pieces;
    TNodeSimple row{box.Left, box.Bottom};
    for (const TZelkOnePath& path : floor.Curve.Path) {
      row.Y -= 2 * options.depth;
      AddPiecesOf(path, row, options, pieces);
    }
    CheckNotches(pieces.notches, options);
    LayDown(std::move(pieces), floor, options, place, result);
  }
  return result;
}

}  // namespace boxes
