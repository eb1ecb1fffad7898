/*
 * Checks circle filling on two levels. Some tests run the contour stages one by one and look at
 * the regions, nodes and triangles they give; the others ask for finished circles and check size,
 * spacing and position. Tests that go through CirclesIn seed the random generator first, so that a
 * failure can be repeated.
 */
#include "effects/CircleFill.h"

#include <gtest/gtest.h>

#include <set>

#include "base/Random.h"
#include "effects/circles/Packing.h"

namespace effects {

namespace {

TZelkOneShape Polygons(const std::vector<TNodeSimpleArr>& polygons) {
  TZelkOneShape shape;
  // Taken by value because closing the outline appends its first node again; a polygon therefore
  // needs at least one node.
  for (TNodeSimpleArr nodes : polygons) {
    nodes.push_back(nodes.front());
    shape.Curve.AddPolyLineFromNodesArray(nodes);
  }
  shape.ApproximateShape();
  return shape;
}

// Corners always run the same way round, so a square nested as a hole is not marked by reversed
// direction.
TNodeSimpleArr Square(double from, double to) {
  return {{from, from}, {to, from}, {to, to}, {from, to}};
}

TAllShapes RegionsOf(const TZelkOneShape& shape) {
  TZelkShapes shapes;
  shapes.AddShape(shape);
  std::vector<TOneSbp> contours = FlattenContours(shapes);
  CleanContours(contours);
  TAllShapes regions = GroupContours(contours);
  ResampleContours(regions, 1);
  for (TOneShape& region : regions) TriangulateShape(region);
  return regions;
}

// Overlapping triangles would count twice and a filled hole would add its area, so a match with
// the expected area rules out either fault alone.
double CoveredArea(const TOneShape& region) {
  double area = 0;
  for (const TOneTriangle& triangle : region.TGs) area += TriangleArea(triangle);
  return area;
}

TOutputCircles CirclesIn(const TInputCircles& request, const TZelkOneShape& shape) {
  Progress unseen;
  return FillCirclesForShape(request, shape, unseen);
}

TEST(CircleFill, AnIslandInARingIsARegionOfItsOwn) {
  const TAllShapes regions = RegionsOf(Polygons({Square(0, 100), Square(20, 80), Square(45, 55)}));
  ASSERT_EQ(regions.size(), 2u);
  EXPECT_NEAR(CoveredArea(regions[0]), 100, 1e-6);
  // The 60 by 60 hole is left out: 10000 - 3600 = 6400. The island inside it is counted only in
  // regions[0].
  EXPECT_NEAR(CoveredArea(regions[1]), 100 * 100 - 60 * 60, 1e-6);
  EXPECT_EQ(regions[1].Sbp[0].Node.size(), 4u * 8);
}

TEST(CircleFill, SmoothsAwayBumpsBelowSevenTenthsOfAMillimetre) {
  // The bump's tip lies exactly `bump` away from the straight line between its neighbours, so 0.7
  // loses the node and 0.72 keeps it.
  const auto nodesWithBump = [](double bump) {
    return RegionsOf(Polygons({{{0, 0}, {4, -bump}, {8, 0}, {8, 8}, {0, 8}}}))[0]
        .Sbp[0]
        .Node.size();
  };
  EXPECT_EQ(nodesWithBump(0.7), 4u);
  EXPECT_EQ(nodesWithBump(0.72), 5u);
}

TEST(CircleFill, CirclesKeepTheirDistanceAndStayInside) {
  const std::vector<TZelkOneShape> shapes{
      Polygons({{{0, 0}, {120, 0}, {60, 100}}, {{40, 20}, {80, 20}, {60, 55}}}),
      Polygons({{{0, 0}, {90, 3}, {10, 20}, {95, 31}, {90, 60}, {8, 37}, {70, 80}, {-9, 70}}}),
      Polygons({{{0, 0}, {100, 70}, {100, 0}, {0, 50}}}),  // crosses itself
      Polygons({Square(300000, 300060)})};
  SeedRandom(1);
  for (const TZelkOneShape& shape : shapes) {
    for (const bool ignoreEdge : {false, true}) {
      const TOutputCircles circles = CirclesIn({{{7, 1}, {8, 2}, {9, 4}}, 0.5, ignoreEdge}, shape);
      EXPECT_GT(circles.size(), 40u);
      int overEdge = 0;
      for (const TOneOutputCircle& circle : circles) {
        const TNodeSimple centre{circle.x, circle.y};
        const double toEdge = shape.Curve.DistanceToPoint(centre);
        EXPECT_TRUE(shape.Curve.IsPointInsideCurve(centre) || toEdge < 0.002);
        // IDs 7, 8 and 9 were requested with radii 1, 2 and 4, which is 1 shifted left by ID - 7.
        EXPECT_EQ(circle.R, 1 << (circle.ID - 7));
        overEdge += toEdge < circle.R - 1e-9;
        // Compares with earlier circles only, so each pair is checked once.
        for (const TOneOutputCircle* other = circles.data(); other != &circle; ++other) {
          ASSERT_GE(Distance(centre, {other->x, other->y}), circle.R + other->R + 0.5 - 1e-9);
        }
      }
      // Ignoring the edge must let at least one circle cross it, though centres still stay inside;
      // otherwise none may.
      EXPECT_EQ(overEdge > 0, ignoreEdge);
    }
  }
}

TEST(CircleFill, RandomSizesLieBelowTheLargestThatFits) {
  const TInputCircles request{.Circle = {{0, 1}, {1, 2}, {2, 3}}, .AlwaysRandomR = true};
  std::set<int> sizes;
  SeedRandom(1);
  for (const auto& circle : CirclesIn(request, Polygons({Square(0, 100)}))) {
    sizes.insert(circle.ID);
  }
  // Radius 3 fits easily in this square, yet ID 2 must never appear, while both smaller sizes
  // must.
  EXPECT_EQ(sizes, (std::set{0, 1}));
}

TEST(CircleFill, ALineHoldsNoCircleButASmallTriangleDoes) {
  TZelkOneShape line;
  line.Curve.AddPathLine({0, 0}, {100, 50});
  const TInputCircles request{{{0, 0.5}}};
  SeedRandom(1);
  EXPECT_TRUE(CirclesIn(request, line).empty());
  EXPECT_FALSE(CirclesIn(request, Polygons({{{0, 0}, {8, 0}, {4, 7}}})).empty());
}

TEST(CircleFill, AStoppedRunGivesNothingAndSpoilsNoLaterOne) {
  TZelkShapes shapes;
  shapes.AddShape(Polygons({Square(0, 50), Square(60, 120)}));
  CircleFiller filler(shapes);
  // The callback returns false to stop. Percentages up to 100 stay below 101, so the last run
  // finishes, and it reuses the filler that was stopped twice.
  for (const int stopAt : {20, 80, 101}) {
    Progress progress([=](int percent) { return percent < stopAt; });
    EXPECT_EQ(filler.FillCircles({{{0, 2}}}, progress).empty(), stopAt <= 100);
  }
}

}  // namespace

}  // namespace effects
