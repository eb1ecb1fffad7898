// Splitting paths, finding corners, grouping holes and thinning out.
#include <gtest/gtest.h>

#include "base/Random.h"
#include "base/Rounding.h"
#include "model/Containment.h"
#include "model/Corner.h"
#include "model/PathWalk.h"
#include "model/Thinning.h"

namespace {

TZelkOnePath Square(double left, double size) {
  return TZelkOnePath::CreatePathRectangle({left, left + size, left + size, left});
}

}  // namespace

TEST(PathWalk, PiecesAreEquallyLongMeetExactlyAndLieOnThePath) {
  TZelkOnePath path = TZelkOnePath::CreatePathFromTwoPoints({-100, 0}, {0, 0});
  path.AddSegment(TZelkOneSegment::MakeCurve({0, 0}, {0, 0}, {900, 600}, {1000, 0}));
  path.ApproximatePath(12, 1e-8);
  const double step = path.Length() / 50;
  std::vector<double> cuts = {-5, step, 1e9};
  for (int i = 50; i >= 0; --i) cuts.push_back(i * step);
  const auto pieces = SplitAt(path, cuts);
  ASSERT_EQ(pieces.size(), 50u);
  TNodeSimple end = path.Segment.front().StartNode;
  for (const TZelkOnePath& piece : pieces) {
    EXPECT_NEAR(piece.Length(), step, 0.01);
    EXPECT_NEAR(path.DistanceToPoint(piece.Segment.back().GetPointPosition(0.3)), 0, 0.002);
    EXPECT_EQ(piece.Segment.front().StartNode, end);
    end = piece.Segment.back().EndNode;
  }
  EXPECT_EQ(end, path.Segment.back().EndNode);
}

TEST(PathWalk, ACutAtANodeLeavesNoSliver) {
  const TZelkOnePath square = Square(0, 10);
  EXPECT_EQ(PieceOf(square, 10 - 1e-7, 30 + 1e-7).SegmentCount(), 2);
  EXPECT_EQ(PieceOf(square, 25, 25).SegmentCount(), 0);
  EXPECT_EQ(PieceOf(square, 25, 5).SegmentCount(), 0);
  EXPECT_NEAR(PieceOf(square.GetParallelPath(2, false), 0, 14).BoundBox().Right, 12, 1e-9);
}

TEST(Corners, RunsEndAtCornersButNotNearTheStart) {
  const TZelkOnePath square = Square(0, 50);
  EXPECT_EQ(SplitAtCorners(square, 135).size(), 4u);
  EXPECT_EQ(SplitAtCorners(TZelkOnePath::CreatePathCircle({}, 9), 135).size(), 1u);
  EXPECT_TRUE(SplitAtCorners({}, 135).empty());
  const auto runs = SplitAtCorners(square, 135, 60, 1);
  ASSERT_EQ(runs.size(), 2u);
  EXPECT_EQ(runs[0].last, 2);
  EXPECT_EQ(runs[0].length, 100);
  EXPECT_EQ(runs[1].offset, 150);
  EXPECT_LT(AngleAt(square, 4), 0);
}

TEST(Corners, ThoseOfADrawnOctagonCountAlike) {
  TNodeSimpleArr nodes;
  for (int i = 0; i <= 8; ++i) {
    const double angle = Radians(45 * (i % 8) + 10);
    nodes.push_back({Round(1e5 * std::cos(angle)) / 1e3, Round(1e5 * std::sin(angle)) / 1e3});
  }
  EXPECT_EQ(SplitAtCorners(PathThrough(nodes), 135).size(), 1u);
  EXPECT_EQ(SplitAtCorners(PathThrough(nodes), 135.1).size(), 8u);
}

TEST(Corners, AHandleOnItsNodeMakesNoCorner) {
  TZelkOnePath path = TZelkOnePath::CreatePathFromTwoPoints({0, 0}, {10, 0});
  path.AddSegment(TZelkOneSegment::MakeCurve({10, 0}, {10, 0}, {20, 0}, {20, 10}));
  EXPECT_NEAR(TurnAt(path, 1), 0, 1e-9);
  EXPECT_NEAR(TurnAt(path, 1, CornerSight::kChords), 45, 1e-9);
  EXPECT_NEAR(TurnAt(path, 1, CornerSight::kFlattening), 1, 1);
  EXPECT_EQ(TurnAt(path, 2), 0);
}

TEST(Holes, GoToTheNarrowestContourAroundThem) {
  // A frame with a ring inside, in mixed order, and a square beside them.
  TZelkShapes shapes;
  TZelkOneCurve& curve = shapes.Shape.emplace_back().Curve;
  curve.Path = {Square(0, 100), Square(30, 40), Square(10, 80), Square(20, 60), Square(200, 5)};
  shapes.FixDirections(false);
  const std::vector<ContourGroup> expected = {{4}, {3, {1}}, {0, {2}}};
  for (const HoleTest test : {HoleTest::kType, HoleTest::kWiderPaths, HoleTest::kAreaSign}) {
    EXPECT_EQ(GroupHoles(curve.Path, {test}).groups, expected);
  }
  curve.Path[4].ReverseDirection();
  const auto asGiven = GroupHoles(curve.Path, {HoleTest::kAreaSign, ContourOrder::kAsGiven});
  EXPECT_EQ(asGiven.groups, (std::vector<ContourGroup>{{0, {1, 2}}, {3}}));
  EXPECT_EQ(asGiven.looseHoles, std::vector<std::size_t>{4});
}

TEST(Holes, StayInTheirFrameWhereAnotherOutlineOverlapsThem) {
  std::vector<TZelkOnePath> paths{Square(0, 200), Square(50, 100), Square(20, 120)};
  paths[0].Type_ = paths[2].Type_ = 1;
  paths[1].Type_ = -1;
  EXPECT_EQ(GroupHoles(paths).groups, (std::vector<ContourGroup>{{2}, {0, {1}}}));
}

TEST(Thinning, KeepsWhatComparingAllPairsKeeps) {
  SeedRandom(1);
  std::vector<Disc> discs(600);
  // Whole numbers make many discs touch exactly.
  for (Disc& disc : discs) disc = {{1.0 * Random(90), 1.0 * Random(90)}, 1.0 * Random(4)};
  std::vector<Disc> expected;
  for (const Disc& disc : discs) {
    const auto isNear = [&](const Disc& kept) {
      return Distance(kept.centre, disc.centre) < 1 + kept.radius + disc.radius;
    };
    if (std::ranges::none_of(expected, isNear)) expected.push_back(disc);
  }
  KeepApart(discs, std::identity(), 1);
  EXPECT_TRUE(std::ranges::equal(discs, expected, {}, &Disc::centre, &Disc::centre));
}
