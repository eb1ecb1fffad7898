#include "nesting/raster/Polygons.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <numbers>
#include <optional>

#include "base/Rounding.h"
#include "model/BoxTree.h"

namespace nesting {

using std::numbers::pi;

namespace {

double LineDistanceSquared(TNodeSimple a, TNodeSimple b, TNodeSimple point) {
  const double square = SquaredDistance(a, b);
  if (square == 0) return 0;
  const double cross = (point.X - b.X) * (b.Y - a.Y) - (point.Y - b.Y) * (b.X - a.X);
  return cross * cross / square;
}

// The last point that one straight run from `start` can skip to.
std::size_t EndOfRun(std::span<const TNodeSimple> points, std::size_t start, double limit) {
  const TNodeSimple a = points[start], b = points[start + 1];
  std::size_t end = start + 1;
  for (; end + 2 < points.size(); ++end) {
    const TNodeSimple next = points[end + 1];
    if (LineDistanceSquared(a, b, next) > limit) break;
    const auto between = points.subspan(start + 1, end - start);
    const auto liesAside = [&](TNodeSimple point) {
      return NearestTo(point, a, next).squaredDistance > limit;  // also the tip of a way and back
    };
    if (std::any_of(between.begin(), between.end(), liesAside)) break;
  }
  return end;
}

TNodeSimple Beside(TNodeSimple point, double distance, double direction) {
  return point + Towards(direction) * distance;
}

// Goes round a point on the left of the way through it. Outside a bend chords lie around the
// circle; inside it the moved sides meet, unless they are too short for that.
void AddContourPoint(TNodeSimple previous, TNodeSimple point, TNodeSimple next, double distance,
                     std::vector<TNodeSimple>& contour) {
  constexpr double kChord = 0.5;  // the most that one of them turns
  const double before = VectorAngle(previous, point) + pi / 2;
  const double after = VectorAngle(point, next) + pi / 2;
  double turn = std::remainder(before - after, 2 * pi);
  if (turn < 0.01 - pi) turn += 2 * pi;  // back from the end of an open path
  if (turn >= 0) {
    const int chords = std::max(1, static_cast<int>(std::ceil(turn / kChord)));
    const double half = turn / chords / 2;
    for (int i = 0; i < chords; ++i)
      contour.push_back(Beside(point, distance / std::cos(half), before - (2 * i + 1) * half));
    return;
  }
  const TNodeSimple a1 = Beside(previous, distance, before), a2 = Beside(point, distance, before);
  const TNodeSimple b1 = Beside(point, distance, after), b2 = Beside(next, distance, after);
  const std::optional<TNodeSimple> corner = LineIntersection(a1, a2, b1, b2);
  if (corner && PointInRect(*corner, MakeRect(a1, a2))) {
    contour.push_back(*corner);
  } else {
    contour.push_back(a2);
    contour.push_back(b1);
  }
}

// The loop ends with its first point, and so does the line beside it.
std::vector<TNodeSimple> LeftOf(const std::vector<TNodeSimple>& loop, double distance) {
  std::vector<TNodeSimple> contour;
  const std::size_t count = loop.size() - 1;
  for (std::size_t i = 0; i < count; ++i)
    AddContourPoint(loop[(i + count - 1) % count], loop[i], loop[i + 1], distance, contour);
  contour.push_back(contour.front());
  return contour;
}

bool RoundsForSure(double value) { return std::abs(value - RoundCell(value)) < 0.5 - 1e-6; }

template <class Exactly>
int RoundOr(double quick, Exactly&& exactly) {
  return RoundCell(RoundsForSure(quick) ? quick : exactly());
}

// The turn after which the shape's box has its smallest side, and has it upright.
double FlatAngle(const TNShape& shape) {
  const NodeTurner turner(shape);
  double flat = 0;
  TNestRectInt best = turner.BoundsAt(0);
  for (int degree = 0; degree < 180; ++degree) {
    const double angle = degree * (pi / 180);
    const TNestRectInt box = turner.BoundsAt(angle);
    if (std::min(box.Width(), box.Height()) >= std::min(best.Width(), best.Height())) continue;
    best = box;
    flat = angle;
  }
  return best.Width() < best.Height() ? flat + pi / 2 : flat;
}

void Turn(TNShape& shape, double angle) {
  shape.OptimalAngle = angle;
  const auto turn = [&](TNestNodeArr& nodes) {
    for (TNestNode& node : nodes) node.a = shape.AsStored(node.a + angle);
  };
  for (TNestSbpOneRec& path : shape.Sbp) {
    turn(path.Node);
    turn(path.HighResNode);
    std::for_each(path.HighResContour.begin(), path.HighResContour.end(), turn);
  }
}

int AngleCount(const TNestRectInt& box, const TNestParameters& parameters, const UserClick& options,
               int manyAngles) {
  const bool anyAngle = options.FixAngle == kAnyAngle + 1;
  switch (options.FixAngle != 0 ? options.FixAngle - 1 : parameters.Rotate) {
    case kAnyAngle:
      break;
    case kQuarterTurns:
      return 4;
    case kHalfTurns:
      return 2;
    default:
      return 1;
  }
  const double longSide = std::max(box.Width(), box.Height());
  const double shortSide = std::min(box.Width(), box.Height());
  if (!anyAngle && longSide / (shortSide + 1) > 2.5) return 4;
  if (anyAngle || (parameters.G_Enable && parameters.G_Time > 0)) return manyAngles;
  return (parameters.Approximation_AnglesSRR + 1) * 8;
}

std::int64_t SquaredDistance(Cell a, Cell b) {
  const std::int64_t dx = a.x - b.x, dy = a.y - b.y;
  return dx * dx + dy * dy;
}

int NearestNode(const std::vector<Cell>& nodes, Cell to) {
  const auto nearer = [&](Cell a, Cell b) {
    return SquaredDistance(a, to) < SquaredDistance(b, to);
  };
  return static_cast<int>(std::min_element(nodes.begin(), nodes.end(), nearer) - nodes.begin());
}

// The first nodes furthest left, up, right and down.
std::array<Cell, 4> ExtremeNodes(const std::vector<Cell>& nodes) {
  const auto byX = [](Cell a, Cell b) { return a.x < b.x; };
  const auto byY = [](Cell a, Cell b) { return a.y < b.y; };
  return {*std::min_element(nodes.begin(), nodes.end(), byX),
          *std::max_element(nodes.begin(), nodes.end(), byY),
          *std::max_element(nodes.begin(), nodes.end(), byX),
          *std::min_element(nodes.begin(), nodes.end(), byY)};
}

// Finds for a path the earlier one that comes nearest, both measured at their extreme nodes.
class NearestPaths {
 public:
  explicit NearestPaths(std::span<const CellPath> paths) {
    for (const CellPath& path : paths) {
      extremes_.push_back(ExtremeNodes(path.nodes));
      boxes_.push_back(TRectDbl::Empty());
      for (const Cell node : extremes_.back())
        boxes_.back().Grow(TNodeSimple{1.0 * node.x, 1.0 * node.y});
    }
    tree_ = BoxTree(boxes_);
  }

  struct Partner {
    int path = 0;
    Cell from;  // the node of the given path
  };
  // Of several that are equally near, the first one counts.
  Partner Before(int path) const {
    const auto gap = [](const TRectDbl& a, const TRectDbl& b) {
      const double x = std::max({0.0, a.Left - b.Right, b.Left - a.Right});
      const double y = std::max({0.0, a.Bottom - b.Top, b.Bottom - a.Top});
      return std::sqrt(x * x + y * y);
    };
    const double least =
        BoxTree({boxes_[path]}).LeastOfPairs(tree_, kNothing, gap, [&](int, int other) {
          return other < path ? Nearest(path, other).distance : kNothing;
        });
    std::optional<Partner> partner;
    tree_.Visit(boxes_[path], least + 1, [&](int other) {
      if (partner || other >= path) return;
      const Pair pair = Nearest(path, other);
      if (pair.distance == least) partner = {other, pair.from};
    });
    return partner.value();
  }

 private:
  struct Pair {
    double distance = kNothing;
    Cell from;
  };
  Pair Nearest(int path, int other) const {
    Pair nearest;
    for (const Cell mine : extremes_[path]) {
      for (const Cell theirs : extremes_[other]) {
        const double distance = std::sqrt(SquaredDistance(mine, theirs));
        if (distance < nearest.distance) nearest = {distance, mine};
      }
    }
    return nearest;
  }

  std::vector<std::array<Cell, 4>> extremes_;
  std::vector<TRectDbl> boxes_;
  BoxTree tree_;
};

}  // namespace

std::vector<TNodeSimple> SimplifyRuns(std::span<const TNodeSimple> points, double tolerance) {
  std::vector<TNodeSimple> kept;
  std::size_t i = 0;
  if (!points.empty()) kept.push_back(points[0]);
  while (i + 2 < points.size()) {
    i = EndOfRun(points, i, tolerance * tolerance / 4);
    kept.push_back(points[i]);
  }
  if (i + 1 < points.size()) kept.push_back(points.back());
  return kept;
}

NodeTurner::NodeTurner(const TNShape& shape) : shape_(shape) {
  for (const TNestSbpOneRec& path : shape.Sbp)
    for (const TNestNode node : path.Node)
      points_.push_back(RotatePoint({0, 0}, {node.q, 0}, node.a));
}

// The quick way is to turn the nodes in rectangular form; a value that it can't round for sure is
// computed from the polar form, which decides.
std::vector<CellPath> NodeTurner::At(double angle) const {
  const double cosine = std::cos(angle), sine = std::sin(angle);
  std::vector<CellPath> turned;
  turned.reserve(shape_.Sbp.size());
  const TNodeSimple* point = points_.data();
  for (const TNestSbpOneRec& path : shape_.Sbp) {
    turned.push_back({{}, path.AttrClosed, path.Solid});
    turned.back().nodes.reserve(path.Node.size());
    for (const TNestNode node : path.Node) {
      const auto [x, y] = *point++;
      turned.back().nodes.push_back(
          {RoundOr(x * cosine - y * sine, [&] { return node.q * std::cos(node.a + angle); }),
           RoundOr(x * sine + y * cosine, [&] { return node.q * std::sin(node.a + angle); })});
    }
  }
  return turned;
}

TNestRectInt NodeTurner::BoundsAt(double angle) const {
  const double cosine = std::cos(angle), sine = std::sin(angle);
  double left = kNothing, right = -kNothing, bottom = kNothing, top = -kNothing;
  for (const auto [x, y] : points_) {
    const double turnedX = x * cosine - y * sine, turnedY = x * sine + y * cosine;
    left = std::min(left, turnedX);
    right = std::max(right, turnedX);
    bottom = std::min(bottom, turnedY);
    top = std::max(top, turnedY);
  }
  for (const double side : {left, right, bottom, top})
    if (!RoundsForSure(side)) return BoundsOf(At(angle));
  return {RoundCell(left), RoundCell(right), RoundCell(bottom), RoundCell(top)};
}

TNestNode PolarNode(TNodeSimple point) {
  return {static_cast<float>(Distance({}, point)), static_cast<float>(VectorAngle({}, point))};
}

std::vector<CellLine> TurnedEdges(const TNShape& shape, const std::vector<CellPath>& nodes) {
  std::vector<CellLine> lines;
  for (const TOneEdge& edge : shape.Edge)
    lines.push_back(
        {nodes[edge.startPath].nodes[edge.startNode], nodes[edge.endPath].nodes[edge.endNode]});
  return lines;
}

std::vector<std::vector<TNodeSimple>> ContourAt(double distance,
                                                const std::vector<TNodeSimple>& outline) {
  if (distance == 0 || outline.size() < 2) return {outline};
  const std::vector<TNodeSimple> back(outline.rbegin(), outline.rend());
  if (outline.front() == outline.back()) return {LeftOf(outline, distance), LeftOf(back, distance)};
  std::vector<TNodeSimple> thereAndBack = outline;
  thereAndBack.insert(thereAndBack.end(), back.begin() + 1, back.end());
  return {LeftOf(thereAndBack, distance)};
}

void BuildSubpathEdges(TNShape& shape) {
  const std::vector<CellPath> paths = NodeTurner(shape).At(0);
  const NearestPaths nearest(paths);
  shape.Edge.clear();
  for (int path = 1; path < static_cast<int>(paths.size()); ++path) {
    const auto [partner, from] = nearest.Before(path);
    const int end = NearestNode(paths[partner].nodes, from);
    const int start = NearestNode(paths[path].nodes, paths[partner].nodes[end]);
    shape.Edge.push_back({path, start, partner, end});
  }
}

void BuildAngleTable(TNShape& shape, const TNestParameters& parameters, const UserClick& options,
                     int manyAngles) {
  if (parameters.Rotate == kAnyAngle && options.FixAngle <= kAnyAngle + 1 &&
      !options.UseShapeAsContainer)
    Turn(shape, FlatAngle(shape));
  const NodeTurner turner(shape);
  const int count = AngleCount(turner.BoundsAt(0), parameters, options, manyAngles);
  for (int i = 0; i < count; ++i) {
    const double angle = 2 * pi * i / count;
    shape.AnglesSRR.push_back({angle, turner.BoundsAt(angle)});
  }
}

void TakeAngleTable(const TNShape& other, TNShape& shape) {
  Turn(shape, other.OptimalAngle);
  const NodeTurner turner(shape);
  shape.AnglesSRR = other.AnglesSRR;
  for (TNestAngleOneRect& angle : shape.AnglesSRR) angle.Rect = turner.BoundsAt(angle.Value);
}

}  // namespace nesting
