#include "nesting/Letters.h"

#include <string>

namespace nesting {

namespace {

// Corners on a grid that is ten units high.
const std::vector<std::vector<TNodeSimple>> kStraight[] = {
    {{{0, 0},
      {0, 10},
      {7, 10},
      {7, 8},
      {2, 8},
      {2, 6},
      {6, 6},
      {6, 4},
      {2, 4},
      {2, 2},
      {7, 2},
      {7, 0}}},
    {{{0, 0},
      {0, 10},
      {2, 10},
      {2, 6},
      {6, 6},
      {6, 10},
      {8, 10},
      {8, 0},
      {6, 0},
      {6, 4},
      {2, 4},
      {2, 0}}},
    {{{0, 0}, {0, 10}, {2, 10}, {2, 0}}},
    {{{0, 0}, {0, 10}, {2, 10}, {2, 2}, {7, 2}, {7, 0}}},
    {{{3, 0}, {3, 8}, {0, 8}, {0, 10}, {8, 10}, {8, 8}, {5, 8}, {5, 0}}},
    {{{3.5, 0}, {0, 10}, {2.1, 10}, {4.6, 2.7}, {7.1, 10}, {9.2, 10}, {5.7, 0}}},
    {{{0, 0},
      {3.4, 5.1},
      {0.3, 10},
      {2.6, 10},
      {4.5, 6.9},
      {6.4, 10},
      {8.7, 10},
      {5.6, 5.1},
      {9, 0},
      {6.6, 0},
      {4.5, 3.3},
      {2.4, 0}}},
};

TZelkOnePath Polygon(const std::vector<TNodeSimple>& corners) {
  TZelkOnePath path;
  for (std::size_t i = 0; i < corners.size(); ++i)
    path.AddSegment(TZelkOneSegment::MakeLine(corners[i], corners[(i + 1) % corners.size()]));
  return path;
}

TZelkOnePath Ellipse(TNodeSimple centre, double rx, double ry) {
  constexpr double kArm = 0.5523;
  const auto at = [&](double x, double y) {
    return TNodeSimple{centre.X + x * rx, centre.Y + y * ry};
  };
  TZelkOnePath path;
  path.AddSegment(TZelkOneSegment::MakeCurve(at(-1, 0), at(-1, kArm), at(-kArm, 1), at(0, 1)));
  path.AddSegment(TZelkOneSegment::MakeCurve(at(0, 1), at(kArm, 1), at(1, kArm), at(1, 0)));
  path.AddSegment(TZelkOneSegment::MakeCurve(at(1, 0), at(1, -kArm), at(kArm, -1), at(0, -1)));
  path.AddSegment(TZelkOneSegment::MakeCurve(at(0, -1), at(-kArm, -1), at(-1, -kArm), at(-1, 0)));
  return path;
}

std::vector<TZelkOnePath> PathsOf(char letter) {
  if (const std::size_t straight = std::string_view("EHILTVX").find(letter);
      straight != std::string_view::npos) {
    std::vector<TZelkOnePath> paths;
    for (const auto& corners : kStraight[straight]) paths.push_back(Polygon(corners));
    return paths;
  }
  if (letter == 'O') return {Ellipse({4.5, 5}, 4.5, 5), Ellipse({4.5, 5}, 2.6, 3.1)};
  if (letter == 'D')
    return {Polygon({{0, 0}, {0, 10}, {5, 10}, {8, 7}, {8, 3}, {5, 0}}),
            Polygon({{2, 2}, {2, 8}, {4.4, 8}, {6, 6}, {6, 4}, {4.4, 2}})};
  return {Polygon({{0, 0}, {0, 7}, {2, 7}, {2, 0}}), Ellipse({1, 9}, 1, 1)};
}

}  // namespace

TZelkOneShape Letter(char letter, TNodeSimple at, double height) {
  TZelkOneShape shape;
  const auto placed = [&](TNodeSimple point) { return at + point * (height / 10); };
  for (TZelkOnePath& path : PathsOf(letter)) {
    for (TZelkOneSegment& segment : path.Segment) {
      segment = segment.Type_ == 0
                    ? TZelkOneSegment::MakeLine(placed(segment.StartNode), placed(segment.EndNode))
                    : TZelkOneSegment::MakeCurve(
                          placed(segment.StartNode), placed(segment.StartControlNode),
                          placed(segment.EndControlNode), placed(segment.EndNode));
    }
    shape.AddPath(std::move(path));
  }
  return shape;
}

TZelkShapes LetterShapes(std::string_view letters, const std::vector<double>& heights) {
  TZelkShapes shapes;
  double x = 0;
  for (std::size_t i = 0; i < letters.size(); ++i) {
    shapes.AddShape(Letter(letters[i], {x, 0}, heights[i % heights.size()]));
    x += heights[i % heights.size()];
  }
  shapes.ApproximateShapes();
  shapes.FixDirections(false);
  for (TZelkOneShape& shape : shapes.Shape)
    shape.OriginalPointerPosition = shape.BoundBox().Centre();
  return shapes;
}

}  // namespace nesting
