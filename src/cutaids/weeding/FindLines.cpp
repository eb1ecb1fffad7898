#include "cutaids/weeding/FindLines.h"

#include <algorithm>
#include <array>

#include "curves/IndexedPath.h"
#include "model/BoxTree.h"

namespace cutaids {

namespace {

constexpr double kHotArea = 0.00001;
constexpr double kClearance = 0.01;         // mm, at both ends of a line; twice that backwards
constexpr int DirectionWindow = 5;          // paths compared before and after each one
constexpr double DirectionPreference = 10;  // between squared distances

// What holds for lines to the right also holds for lines upwards, with x and y exchanged.
enum Axis { kRight, kUp };
constexpr Axis Other(Axis axis) { return axis == kRight ? kUp : kRight; }
double& Along(TNodeSimple& point, Axis axis) { return axis == kRight ? point.X : point.Y; }
double Along(const TNodeSimple& point, Axis axis) { return axis == kRight ? point.X : point.Y; }
double Low(const TRectDbl& box, Axis axis) { return axis == kRight ? box.Left : box.Bottom; }
double High(const TRectDbl& box, Axis axis) { return axis == kRight ? box.Right : box.Top; }

TNodeSimple MovedTo(TNodeSimple point, Axis axis, double place) {
  Along(point, axis) = place;
  return point;
}

struct Line {
  TNodeSimple start, end;
  double Length() const { return Distance(start, end); }
  TZelkOnePath Path() const { return TZelkOnePath::CreatePathFromTwoPoints(start, end); }
};

// A path, with the outermost points at which the two middle lines of its box cross it.
struct CrossPath {
  const TZelkOnePath* path;
  const TZelkOneShape* shape;
  TRectDbl box;
  int type;
  Axis direction;                                  // of its shape
  std::size_t firstOfShape;                        // its index among all paths
  std::array<TNodeSimple, 2> low = {}, high = {};  // by axis
  std::array<bool, 2> reached = {};                // A line arrives at its low side.
};

void FindCrossPoints(CrossPath& cross) {
  for (const Axis axis : {kRight, kUp}) {
    const TNodeSimple middle = cross.box.Centre();
    const double from = Low(cross.box, axis), to = High(cross.box, axis);
    const Line through{MovedTo(middle, axis, from - kHotArea),
                       MovedTo(middle, axis, to + kHotArea)};
    double least = to, most = from;
    for (const TNodeSimple& point : cross.path->GetIntersections(through.Path(), kHotArea)) {
      least = std::min(least, Along(point, axis));
      most = std::max(most, Along(point, axis));
    }
    cross.low[axis] = MovedTo(middle, axis, std::min(least, most));
    cross.high[axis] = MovedTo(middle, axis, std::max(least, most));
  }
}

std::vector<CrossPath> CrossPathsOf(const TZelkShapes& source) {
  std::vector<CrossPath> paths;
  for (const TZelkOneShape& shape : source.Shape) {
    const Axis direction = RunsHorizontally(shape) ? kRight : kUp;
    const std::size_t first = paths.size();
    for (const TZelkOnePath& path : shape.Curve.Path) {
      paths.push_back({&path, &shape, path.BoundBox(), path.Type_, direction, first});
      FindCrossPoints(paths.back());
    }
  }
  return paths;
}

std::vector<TRectDbl> BoxesOf(const std::vector<CrossPath>& paths) {
  std::vector<TRectDbl> boxes;
  for (const CrossPath& path : paths) boxes.push_back(path.box);
  return boxes;
}

std::vector<std::size_t> Overlapping(const ScatteredBoxes& boxes, const Line& line) {
  return BoxesNear(boxes, MakeRect(line.start, line.end), kHotArea);
}

// Before a frame that touches the job a line ends on the very edge that it leaves, which then
// counts as reached. So the lines are sought as if the frame lay beside the job.
TRectDbl BesideJob(const TRectDbl& frame, const TRectDbl& job) {
  return frame.Right - job.Right > kClearance + kHotArea ? frame : Widened(job, 0.1);
}

class LineFinder {
 public:
  LineFinder(const TZelkShapes& source, const TRectDbl& frame, double shorten)
      : paths_(CrossPathsOf(source)),
        boxes_(BoxesOf(paths_)),
        frame_(frame),
        bounds_(BesideJob(frame, source.BoundBox())),
        shorten_(shorten) {}

  std::vector<Line> Find() {
    for (const CrossPath& path : paths_) {
      if (path.type == 1) LeaveForwards(path);
    }
    for (const CrossPath& path : paths_) {
      if (path.type == 1 && !path.reached[path.direction]) LeaveBackwards(path);
    }
    return std::move(lines_);
  }

 private:
  struct Neighbour {
    CrossPath* path = nullptr;  // None is nearer than the frame.
    double squaredDistance = 0;
  };

  // A line ends on the near side of a contour, and on the far side of the hole in which it runs.
  static TNodeSimple Facing(const CrossPath& path, Axis axis) {
    return path.type == 1 ? path.low[axis] : path.high[axis];
  }

  Line ToFrame(const CrossPath& path, Axis axis) const {
    return {path.high[axis], MovedTo(path.high[axis], axis, High(bounds_, axis))};
  }

  Neighbour NeighbourOf(const CrossPath& path, Axis axis) {
    const TNodeSimple start = path.high[axis], first = path.path->Segment.front().StartNode;
    const Axis aside = Other(axis);
    Neighbour nearest{nullptr, SquaredDistance(start, ToFrame(path, axis).end)};
    for (CrossPath& other :
         std::span(paths_).subspan(path.firstOfShape, path.shape->Curve.Path.size())) {
      const TNodeSimple way = Facing(other, axis) - start;
      if (Along(way, axis) <= 0 || Dot(way, way) >= nearest.squaredDistance || &other == &path)
        continue;
      const bool apart = High(path.box, aside) < Low(other.box, aside) ||
                         High(other.box, aside) < Low(path.box, aside);
      if (apart && 2 * Along(way, axis) < std::abs(Along(way, aside))) continue;
      if (other.type == -1 && !other.path->IsPointInsidePath(first)) continue;
      nearest = {&other, Dot(way, way)};
    }
    return nearest;
  }

  // A neighbour across the shape's direction wins only when it is much nearer than the one along
  // it.
  void LeaveForwards(const CrossPath& path) {
    const Axis direction = path.direction;
    const Neighbour along = NeighbourOf(path, direction),
                    across = NeighbourOf(path, Other(direction));
    Line line = ToFrame(path, direction);
    if (!along.path && !across.path) {
      if (CrossPath* hit = TrimWeedingLine(line, direction, false)) hit->reached[direction] = true;
      return Add(line, direction, false, path);
    }
    const double preference = along.path ? DirectionPreference : 1;
    const bool turns = across.path && across.squaredDistance * preference <= along.squaredDistance;
    Axis axis = turns ? Other(direction) : direction;
    CrossPath* const target = turns ? across.path : along.path;
    if (target) line = {path.high[axis], Facing(*target, axis)};
    if (TrimWeedingLine(line, axis, false, &path, target)) {
      axis = direction;
      line = ToFrame(path, axis);
      TrimWeedingLine(line, axis, false, &path, target);
    }
    if (target) target->reached[axis] = true;
    Add(line, axis, false, path);
  }

  void LeaveBackwards(const CrossPath& path) {
    const Axis axis = path.direction;
    Line line{path.low[axis], MovedTo(path.low[axis], axis, Low(bounds_, axis))};
    TrimWeedingLine(line, axis, true);
    Add(line, axis, true, path);
  }

  // The line starts where it last leaves `from`, and ends at the first other path or at the frame.
  // Returns the nearest path in its way besides `from` and `to`.
  CrossPath* TrimWeedingLine(Line& line, Axis axis, bool reverse, const CrossPath* from = nullptr,
                             const CrossPath* to = nullptr) {
    const auto forward = [&](const TNodeSimple& point) {
      return reverse ? -Along(point, axis) : Along(point, axis);
    };
    const double clearance = reverse ? -2 * kClearance : kClearance;
    Along(line.start, axis) += clearance;
    Along(line.end, axis) -= clearance;
    // On a long roll the line passes hundreds of paths, of which the nearest few matter.
    const auto isBehindEnd = [&](const TRectDbl& box) {
      const double nearSide = reverse ? -High(box, axis) : Low(box, axis);
      return nearSide > forward(line.end) + 2 * kHotArea;
    };
    const TZelkOnePath whole = line.Path();
    CrossPath* hit = nullptr;
    for (const std::size_t i : Overlapping(boxes_, line)) {
      CrossPath& path = paths_[i];
      if (hit && &path != from && isBehindEnd(path.box)) continue;
      for (const TNodeSimple& point : path.path->GetIntersections(whole, kHotArea)) {
        const bool nearer = forward(point) < forward(line.end);
        if (&path == from) {
          if (forward(point) > forward(line.start)) line.start = point;
          continue;
        }
        if (&path != to && (nearer || !hit)) hit = &path;
        if (nearer) line.end = point;
      }
    }
    double& end = Along(line.end, axis);
    end = reverse ? std::max(end, Low(frame_, axis) - clearance)
                  : std::min(end, High(frame_, axis) - clearance);
    return hit;
  }

  static bool Surrounds(const CrossPath& plate, const CrossPath& letter) {
    TRectDbl both = plate.box;
    both.Grow(letter.box);
    return both == plate.box && plate.path->GetIntersections(*letter.path, kHotArea).empty();
  }

  // Where letters overlap, a line may start inside its neighbour. A plate around the letter is no
  // such neighbour: the waste lies on it.
  bool RunsInAnotherLetter(const Line& line, const CrossPath& own) const {
    const TNodeSimple middle = Between(line.start, line.end, 0.5);
    return std::ranges::any_of(Overlapping(boxes_, {middle, middle}), [&](std::size_t i) {
      const CrossPath& other = paths_[i];
      return other.path->IsPointInsidePath(middle) && !Surrounds(other, own) &&
             other.shape->Curve.IsPointInsideCurve(middle);
    });
  }

  void Add(const Line& line, Axis axis, bool reverse, const CrossPath& own) {
    const double advance = Along(line.end - line.start, axis);
    if ((reverse ? -advance : advance) <= 0 || line.Length() <= 2 * shorten_) return;
    if (RunsInAnotherLetter(line, own)) return;
    const TNodeSimple way = (line.end - line.start) * (shorten_ / line.Length());
    lines_.push_back({line.start + way, line.end - way});
  }

  std::vector<CrossPath> paths_;
  const ScatteredBoxes boxes_;
  const TRectDbl frame_, bounds_;
  const double shorten_;
  std::vector<Line> lines_;
};

// Of two lines that cross, the longer one ends at the crossing.
void FinishWeedingLines(std::vector<Line>& lines) {
  std::vector<TRectDbl> boxes;
  for (const Line& line : lines) boxes.push_back(MakeRect(line.start, line.end));
  const ScatteredBoxes tree(boxes);
  for (std::size_t first = 0; first < lines.size(); ++first) {
    for (const std::size_t second : Overlapping(tree, lines[first])) {
      if (second <= first) continue;
      const TNodeSimpleArr crossings =
          lines[first].Path().GetIntersections(lines[second].Path(), -kHotArea);
      if (crossings.empty()) continue;
      lines[lines[first].Length() > lines[second].Length() ? first : second].end =
          crossings.front();
    }
  }
}

}  // namespace

bool RunsHorizontally(const TZelkOneShape& shape) {
  const std::vector<TZelkOnePath>& paths = shape.Curve.Path;
  std::array<int, 2> overlaps{};
  for (std::size_t i = 0; i < paths.size(); ++i) {
    for (std::size_t j = i + 1; j < paths.size() && j <= i + DirectionWindow; ++j) {
      const TRectDbl &a = paths[i].BoundBox(), &b = paths[j].BoundBox();
      for (const Axis axis : {kRight, kUp}) {
        if (Low(a, axis) < High(b, axis) && Low(b, axis) < High(a, axis)) ++overlaps[axis];
      }
    }
  }
  if (overlaps[kRight] == overlaps[kUp]) return shape.Width() > shape.Height();
  return overlaps[kRight] < overlaps[kUp];
}

TZelkOneCurve FindWeedingLines(const TZelkShapes& source, const TRectDbl& bounds, double shorten) {
  std::vector<Line> lines = LineFinder(source, bounds, shorten).Find();
  FinishWeedingLines(lines);
  TZelkOneCurve curve;
  for (const Line& line : lines) curve.AddPathLine(line.start, line.end);
  return curve;
}

}  // namespace cutaids
