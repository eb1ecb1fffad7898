#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "base/Random.h"
#include "model/ShapesClass.h"

using std::numbers::pi;

namespace {

TZelkOnePath PathOf(const std::vector<TNodeSimple>& nodes) {
  TZelkOneCurve curve;
  curve.AddPolyLineFromNodesArray(nodes);
  return curve.Path.front();
}

// A long way of `count` curves that crosses itself and others.
TZelkOnePath Scribble(int count) {
  TZelkOnePath path;
  TNodeSimple at{50, 50};
  const auto near = [&] { return TNodeSimple{at.X / 2 + Random() * 50, at.Y / 2 + Random() * 50}; };
  for (int i = 0; i < count; ++i) {
    const TNodeSimple end = near();
    path.AddSegment(TZelkOneSegment::MakeCurve(at, near(), near(), end));
    at = end;
  }
  return path;
}

}  // namespace

TEST(Segments, FlatteningKeepsTheEndsAndLiesOnTheGrid) {
  const auto curve =
      TZelkOneSegment::MakeCurve({0.00001, 0}, {0, 50.123456}, {100, 50}, {100, 1.0 / 3});
  const auto nodes = curve.ApproxNode();
  ASSERT_EQ(nodes.size(), 65u);
  EXPECT_EQ(nodes.front(), curve.StartNode);
  EXPECT_EQ(nodes.back(), curve.EndNode);
  for (std::size_t i = 1; i + 1 < nodes.size(); ++i) {
    EXPECT_EQ(nodes[i].X, std::round(nodes[i].X * 10000) / 10000);
  }
  curve.ApproximateSegment(0);
  EXPECT_EQ(curve.ApproxNode().size(), 2u);
}

TEST(Segments, FlatteningStopsWhereOneHandleIsNear) {
  // (depth, tolerance) and the number of points that lengths and prices rest on.
  const auto gentle = TZelkOneSegment::MakeCurve({0, 0}, {3, 1}, {7, 1}, {10, 0});
  const struct {
    int depth;
    double tolerance;
    std::size_t nodes;
  } cases[] = {{1, 0.001, 9}, {4, 0.001, 10}, {4, 1, 4}, {10, 1e-6, 59}};
  for (const auto& [depth, tolerance, nodes] : cases) {
    gentle.ApproximateSegment(depth, tolerance);
    EXPECT_EQ(gentle.ApproxNode().size(), nodes) << depth << " " << tolerance;
  }
}

TEST(Segments, FarFromTheOriginStaysExact) {
  auto curve = TZelkOneSegment::MakeCurve({0, 0}, {0, 50}, {100, 50}, {100, 0});
  const double length = curve.ApproxLength();
  curve.Move(500000, 0);
  curve.ApproximateSegment();
  EXPECT_NEAR(curve.ApproxLength(), length, 1e-6);
  EXPECT_EQ(curve.BoundBox().Left, 500000);
}

TEST(Segments, Arcs) {
  const auto quarter = TZelkOneSegment::MakeARC({10, 0}, {0, 10}, pi / 2);
  EXPECT_NEAR(quarter.StartControlNode.Y, 5.523, 0.001);
  EXPECT_NEAR(quarter.EndControlNode.X, 5.523, 0.001);
  EXPECT_NEAR(Distance(quarter.GetPointPosition(0.5), {0, 0}), 10, 0.01);
  const auto back = TZelkOneSegment::MakeARC({0, 10}, {10, 0}, -pi);  // at most a quarter turn
  EXPECT_NEAR(back.StartControlNode.X, 5.523, 0.001);
  EXPECT_EQ(TZelkOneSegment::MakeARC({0, 0}, {1, 0}, 0).Type_, 0);
}

TEST(Segments, BreakingKeepsTheForm) {
  const auto curve = TZelkOneSegment::MakeCurve({0, 0}, {0, 80}, {100, 80}, {100, 0});
  const auto [first, second] = curve.BreakAtPoint(0.25);
  EXPECT_EQ(first.EndNode, second.StartNode);
  EXPECT_EQ(second.EndNode, curve.EndNode);
  EXPECT_NEAR(first.ApproxLength(), curve.ApproxLength() / 4, 0.5);
  EXPECT_NEAR(curve.GetDistanceToSegment(first.EndNode), 0, 0.1);
  EXPECT_EQ(curve.BreakAtPoint(-3).first.ApproxLength(), 0);
  EXPECT_EQ(curve.BreakAtPoint(1).second.ApproxLength(), 0);
}

TEST(Paths, MeasuresOfTheSimpleForms) {
  TZelkOnePath rectangle = TZelkOnePath::CreatePathRectangle({0, 10, 20, 0});
  EXPECT_DOUBLE_EQ(rectangle.Area(), -200);
  EXPECT_DOUBLE_EQ(rectangle.Length(), 60);
  EXPECT_EQ(rectangle.BoundBox(), (TRectDbl{0, 10, 20, 0}));
  rectangle.ReverseDirection();
  EXPECT_DOUBLE_EQ(rectangle.Area(), 200);

  const TZelkOnePath circle = TZelkOnePath::CreatePathCircle({3, 4}, 10);
  EXPECT_TRUE(circle.Closed());
  EXPECT_EQ(circle.Segment.front().StartNode, (TNodeSimple{3, 14}));
  EXPECT_NEAR(circle.Length(), 20 * pi, 0.1);
  EXPECT_NEAR(circle.Area(), -100 * pi, 1);

  TZelkOnePath open = PathOf({{0, 0}, {10, 0}, {10, 10}, {1e-9, 0}});
  EXPECT_EQ(open.Area(), 0);
  EXPECT_FALSE(open.IsPointInsidePath({8, 2}));
  open.ClosePath();
  EXPECT_TRUE(open.IsPointInsidePath({8, 2}));
}

TEST(Paths, InsideIsTheSameWhereverNodesLie) {
  const TZelkOnePath diamond = PathOf({{-5, 0}, {0, 5}, {5, 0}, {0, -5}, {-5, 0}});
  EXPECT_TRUE(diamond.IsPointInsidePath({0, 0}));  // level with two corners
  EXPECT_TRUE(diamond.IsPointInsidePath({4.9, 0}));
  EXPECT_FALSE(diamond.IsPointInsidePath({4.9995, 0}));  // on the outline
  EXPECT_FALSE(diamond.IsPointInsidePath({-6, 0}));
  EXPECT_FALSE(diamond.IsPointInsidePath({4, 4}));
}

TEST(Paths, PlacesAlongThePath) {
  const TZelkOnePath path = PathOf({{0, 0}, {10, 0}, {10, -10}});
  EXPECT_EQ(path.GetPointPositionAt_New(4), (TNodeSimple{4, 0}));
  EXPECT_EQ(path.GetPointPositionAt_New(15), (TNodeSimple{10, -5}));
  EXPECT_EQ(path.GetPointPositionAt_New(99), (TNodeSimple{10, -10}));
  EXPECT_EQ(path.GetPointPositionAt_New(-1), (TNodeSimple{10, -10}));
  EXPECT_EQ(path.GetTangentAt_New(4), 0);
  EXPECT_EQ(path.GetTangentAt_New(15), -90);
  EXPECT_EQ(path.GetTangentAt_New(99), -90);

  EXPECT_EQ(PathOf({{0, 0}, {10, 0}, {10, 0}}).GetPointPositionAt_New(99), (TNodeSimple{10, 0}));

  const auto nearest = path.GetNearestPoint({12, -3});
  EXPECT_DOUBLE_EQ(nearest.distance, 2);
  EXPECT_EQ(nearest.position, (TNodeSimple{10, -3}));
  EXPECT_DOUBLE_EQ(nearest.offset, 13);
  EXPECT_EQ(nearest.segment, 1);
  EXPECT_DOUBLE_EQ(nearest.segmentOffset, 3);
  EXPECT_EQ(path.GetNearestPoint({11, 1}).segment, 0);  // equally near: the earlier one
  EXPECT_EQ(TZelkOnePath().GetNearestPoint({0, 0}).distance, kNothing);
}

TEST(Paths, NodesCanBeAddedAndMoved) {
  TZelkOnePath path = PathOf({{0, 0}, {10, 0}, {10, 10}, {0, 0}});
  EXPECT_EQ(path.AddPoint({10, 0.005}).index, 1);  // there already
  EXPECT_EQ(path.SegmentCount(), 3);
  const auto added = path.AddPoint({4, -1});
  EXPECT_EQ(added.index, 1);
  EXPECT_EQ(added.position, (TNodeSimple{4, 0}));
  EXPECT_EQ(path.SegmentCount(), 4);

  path.MovePoint(4, {0.1, 0.2});  // of a closed path: node 0
  EXPECT_TRUE(path.Closed());
  EXPECT_EQ(path.Segment.front().StartNode, (TNodeSimple{0.1, 0.2}));

  TZelkOnePath open = PathOf({{0, 0}, {10, 0}, {10, 10}});
  open.MoveNode(2, 1, 1);
  EXPECT_EQ(open.Segment.back().EndNode, (TNodeSimple{11, 11}));
  EXPECT_EQ(open.Segment.front().StartNode, (TNodeSimple{0, 0}));
  open.MoveNode(3, 1, 1);
  EXPECT_DOUBLE_EQ(open.Length(), 10 + std::sqrt(122));
}

TEST(Paths, ParallelPaths) {
  const TZelkOnePath square = TZelkOnePath::CreatePathRectangle({0, 10, 10, 0});
  EXPECT_EQ(square.GetParallelPath(2, true).BoundBox(), (TRectDbl{2, 8, 8, 2}));
  EXPECT_EQ(square.GetParallelPath(2, false).BoundBox(), (TRectDbl{-2, 12, 12, -2}));
  const TZelkOnePath line = PathOf({{0, 0}, {10, 0}}).GetParallelPath(3, true);
  EXPECT_NEAR(line.Segment.front().ApproxNode().back().Y, 3, 1e-12);
  EXPECT_NEAR(line.Length(), 10, 1e-12);
}

TEST(Paths, CrossingsComeInTheOrderOfThePaths) {
  SeedRandom(1);
  const TZelkOnePath a = Scribble(60), b = Scribble(90);
  TNodeSimpleArr expected;  // every piece against every other
  for (const auto& mine : a.Segment) {
    for (const auto& theirs : b.Segment) {
      for (std::size_t i = 1; i < mine.ApproxNode().size(); ++i) {
        for (std::size_t k = 1; k < theirs.ApproxNode().size(); ++k) {
          const auto crossing =
              SegmentIntersection(mine.ApproxNode()[i - 1], mine.ApproxNode()[i],
                                  theirs.ApproxNode()[k - 1], theirs.ApproxNode()[k], 0.001);
          if (crossing) expected.push_back(*crossing);
        }
      }
    }
  }
  EXPECT_GT(expected.size(), 100u);
  EXPECT_EQ(a.GetIntersections(b, 0.001), expected);
}
