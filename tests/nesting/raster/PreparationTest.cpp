/*
 * Checks the work done between drawing a shape and searching for its place: how entered settings
 * become whole numbers, and how a shape becomes the angles, parts, ties and outlines held in a
 * TNShape. Most cases build a shape from rectangles or letters, pass it through Ready and then
 * Prepare, and read the fields that come back. The thinning of nodes and the grouping by colour
 * are checked by direct calls.
 */
#include "nesting/raster/Preparation.h"

#include <gtest/gtest.h>

#include <numbers>

#include "nesting/Letters.h"
#include "nesting/raster/Parameters.h"
#include "nesting/raster/Polygons.h"

namespace nesting {

namespace {

using std::numbers::pi;

// The centre is taken after any turn, because prepared boxes are measured from it: the turned 80
// by 50 rectangle below comes out as -40 to 40 by -25 to 25.
TZelkOneShape Ready(TZelkOneShape shape) {
  shape.ApproximateShape();
  shape.OriginalPointerPosition = shape.BoundBox().Centre();
  return shape;
}

TZelkOneShape Rectangle(double width, double height, double turn = 0) {
  TZelkOneShape shape;
  shape.Curve.AddPathRectangle({0, 0}, {width, height});
  shape.Rotate({0, 0}, turn);
  return Ready(shape);
}

TNShape Prepare(const TZelkOneShape& shape, const TNestParameters& parameters = {},
                const UserClick& options = {}) {
  return PrepareShape(shape, parameters, options, ColorSource::kAuto);
}

TEST(Parameters, RoundDistancesUpUnlessTheyAreKeptExactly) {
  struct Case {
    double entered, kept;
    int cells;
  };
  for (const Case& c :
       {Case{2.3, 3, 3}, {2.01, 2, 2}, {5, 5, 5}, {0.5, 0.5, 2}, {0.9, 0.9, 3}, {0, 0, 2}}) {
    const TNestParameters parameters = ParametersFrom({.Distance = c.entered}, 1);
    EXPECT_EQ(parameters.DistanceD, c.kept) << c.entered;
    EXPECT_EQ(parameters.Distance, c.cells) << c.entered;
  }
}

TEST(Parameters, TakeWholeMillimetresOfTheSheet) {
  // The width falls short of 700 only by a floating-point hair and must count as 700, while 20.9
  // really drops to 20.
  const TNestParameters parameters = ParametersFrom(
      {.Media_Width = 0.7 * 999.99999999999, .Media_Height = 20.9, .Margin = 0}, 100);
  EXPECT_EQ(parameters.Media_W, 700);
  EXPECT_EQ(parameters.Media_H, 20);
  EXPECT_EQ(parameters.G_Group, 20);
  EXPECT_EQ(ParametersFrom({.Media_Width = 12, .Margin = 7}, 1).Media_W, 10);
}

TEST(Preparation, ListsTheAnglesWorthTrying) {
  struct Case {
    double width, height;
    int rotate, fixAngle;
    bool timer;
    std::size_t angles;
  };
  // The first two rows differ only in their proportions: 24 angles for 50 by 40, but 4 for the
  // slender 100 by 20. The shape's own FixAngle outranks Rotate: with Rotate at 2, a FixAngle of 4
  // cuts the angles from 2 to 1.
  for (const Case& c : {Case{50, 40, 0, 0, false, 24},
                        {100, 20, 0, 0, false, 4},
                        {100, 20, 0, 1, false, 48},
                        {50, 40, 0, 0, true, 48},
                        {50, 40, 2, 0, false, 2},
                        {50, 40, 2, 4, false, 1},
                        {50, 40, 3, 2, false, 4}}) {
    TNestParameters parameters;
    parameters.Rotate = c.rotate;
    parameters.G_Enable = c.timer;
    parameters.G_Time = c.timer ? 1000 : 0;
    const TNShape shape =
        Prepare(Rectangle(c.width, c.height), parameters, {.FixAngle = c.fixAngle});
    EXPECT_EQ(shape.AnglesSRR.size(), c.angles) << c.width << " " << c.rotate << " " << c.fixAngle;
  }
}

TEST(Preparation, LaysShapesFlat) {
  const TNShape turned = Prepare(Rectangle(80, 50, pi / 6));
  EXPECT_EQ(turned.AnglesSRR[0].Rect, (TNestRectInt{-40, 40, -25, 25}));
  EXPECT_NEAR(Prepare(Rectangle(10, 100)).OptimalAngle, pi / 2, 1e-6);
  EXPECT_EQ(Prepare(Rectangle(100, 10)).OptimalAngle, 0);
}

TEST(Preparation, TakesTextAsBoxesAndTellsItFromOtherShapes) {
  // Letters start 20 apart whatever their height, which is how a height of 25 makes two neighbours
  // overlap.
  const auto word = [](std::string_view letters, double height = 12) {
    TZelkOneShape shape;
    for (std::size_t i = 0; i < letters.size(); ++i)
      for (TZelkOnePath& path : Letter(letters[i], {i * 20.0, 0}, height).Curve.Path)
        shape.AddPath(std::move(path));
    TZelkShapes one;
    one.AddShape(Ready(shape));
    one.FixDirections(false);
    return one.Shape[0];
  };
  EXPECT_EQ(AutoApproximation(word("EHLTVX")), 1);
  EXPECT_EQ(AutoApproximation(word("EHLTVXOD")), 2);
  EXPECT_EQ(Prepare(word("EHLTVXOD")).Sbp.size(), 8u);
  TNestParameters middle;
  middle.Approximation = 2;
  EXPECT_EQ(Prepare(word("i"), middle).Sbp.size(), 2u);       // the dot lies apart from the stem
  EXPECT_EQ(Prepare(word("VV", 25), middle).Sbp.size(), 1u);  // overlapping boxes
  // As a container the same word keeps 10 paths instead of 8 boxes, since the inner outlines of O
  // and D count too.
  EXPECT_EQ(Prepare(word("EHLTVXOD"), middle, {.UseShapeAsContainer = true}).Sbp.size(), 10u);
}

TEST(Preparation, TiesEachPartToTheNearestBeforeIt) {
  TZelkOneShape shape;
  // The third part spans 60 to 70, so it is 50 away from the first and 30 from the second, and is
  // tied to the second. The part at 100 has only the first before it.
  for (const double x : {0.0, 100.0, 60.0}) shape.Curve.AddPathRectangle({x, 0}, {x + 10, 10});
  const TNShape prepared = Prepare(Ready(shape), {}, {.FixAngle = 4});
  ASSERT_EQ(prepared.Edge.size(), 2u);
  EXPECT_EQ(prepared.Edge[0].endPath, 0);
  EXPECT_EQ(prepared.Edge[1].endPath, 1);
}

TEST(Preparation, KeepsFineOutlinesOnlyForExactDistances) {
  TNestParameters parameters;
  EXPECT_TRUE(Prepare(Rectangle(50, 40), parameters).Sbp[0].HighResNode.empty());
  parameters.DistanceD = 0.5;
  const TNShape shape = Prepare(Rectangle(50, 40), parameters);
  // Four corners, with the first one repeated to close the outline.
  EXPECT_EQ(shape.Sbp[0].HighResNode.size(), 5u);
  EXPECT_EQ(shape.Sbp[0].HighResContour.size(), 2u);  // on both sides
}

TEST(Preparation, LeavesOutNodesOnStraightRuns) {
  // Nodes up to 0.5 off a run may go, so 10 and 20 vanish and the corner at 30 stays. The node
  // before the last is kept in both lists, although it lies on a straight run.
  const std::vector<TNodeSimple> line{{0, 0},   {10, 0.1}, {20, 0}, {30, 0.1},
                                      {30, 10}, {30, 20},  {30, 30}};
  const std::vector<TNodeSimple> kept{{0, 0}, {30, 0.1}, {30, 20}, {30, 30}};
  EXPECT_EQ(SimplifyRuns(line, 0.5), kept);
  const std::vector<TNodeSimple> thereAndBack{{0, 0}, {10, 0}, {20, 0}, {20, 0}, {10, 0}, {0, 0}};
  const std::vector<TNodeSimple> tip{{0, 0}, {20, 0}, {10, 0}, {0, 0}};
  EXPECT_EQ(SimplifyRuns(thereAndBack, 0.5), tip);
}

TEST(Preparation, GroupsByColorAndNestsOneLast) {
  TNShapes shapes;
  for (const int color : {7, 5, 7, 3}) {
    TNShape shape;
    shape.Color = color;
    shape.Layer = color > 4;
    shapes.push_back(std::make_shared<TNShape>(shape));
  }
  using Groups = std::vector<std::vector<int>>;
  // Mode 0 ignores colour, mode 1 groups in order of first appearance, and mode 4 goes by layer.
  // In mode 3 the group of colour 7, which is passed in, comes last.
  EXPECT_EQ(BuildColorGroups(shapes, 0, 7), (Groups{{0, 1, 2, 3}}));
  EXPECT_EQ(BuildColorGroups(shapes, 1, -1), (Groups{{0, 2}, {1}, {3}}));
  EXPECT_EQ(BuildColorGroups(shapes, 3, 7), (Groups{{3}, {1}, {0, 2}}));
  EXPECT_EQ(BuildColorGroups(shapes, 4, 7), (Groups{{0, 1, 2}, {3}}));
}

}  // namespace

}  // namespace nesting
