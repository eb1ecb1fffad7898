/*
 * Tests contours at a distance from an area, and strokes, which turn a line into an area. Straight
 * shapes are compared as exact text, and simple curved ones by their parts and a length worked out
 * by hand. For wilder shapes the tests check properties instead: points lie at the asked distance,
 * on the right side, and no path is degenerate. Two independent measures serve for this, the
 * library's own HitAt and a plain comparison of dense samples. Fixed seeds make the random numbers
 * repeatable.
 */
#include "curves/Contours.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <numbers>
#include <random>

#include "curves/Areas.h"
#include "curves/CurveMeasure.h"
#include "curves/CurveText.h"
#include "drawing/Outlines.h"

namespace {

constexpr VGSide kOut = VGSide::Outside, kIn = VGSide::Inside;
constexpr VGCorner kSquareCorner = VGCorner::Square, kRound = VGCorner::Round;

// Empty when there is none.
CurveData Contour(const CurveData& area, VGSide side, double offset, VGCorner corner) {
  const std::vector<CurveData> contours = ContoursOf(area, side, offset, corner);
  return contours.empty() ? CurveData() : contours[0];
}

// Counts the segments by kind and the nodes that are cusps, so that a smooth contour chopped into
// needless pieces is noticed even when its length is right.
struct Parts {
  int lines = 0, curves = 0, corners = 0;
  friend bool operator==(const Parts&, const Parts&) = default;
};
Parts PartsOf(const CurveData& curve) {
  Parts parts;
  for (const CurvePath& path : curve.paths) {
    for (const CurveNode& node : path.nodes) {
      // The conditional yields the counter itself, so the increment reaches the chosen field.
      ++(node.segment == VGSegmentType::Line ? parts.lines : parts.curves);
      parts.corners += node.type == VGNodeType::Cusp;
    }
  }
  return parts;
}

TEST(Contours, OfStraightEdgesAreExact) {
  const char* const holed = "M 0 0 L 0 100 L 100 100 L 100 0 Z M 40 40 L 40 60 L 60 60 L 60 40 Z";
  const char* const joined =
      "M 0 0 L 0 40 L 40 40 L 40 25 L 60 25 L 60 40 L 100 40 L 100 0 L 60 0 L 60 15 L 40 15 "
      "L 40 0 Z";
  const char* const inner = "M 10 10 L 10 90 L 90 90 L 90 10 Z";
  // Shrinking keeps outer corners sharp whatever corner is asked for, and a negative offset
  // outside equals a positive one inside. With the hole, 15 leaves a ring 10 wide between 15 and
  // 25, while at 20 both edges meet and nothing is left. The bridge of the joined squares is 10
  // thick, so an inset of 6 from both sides removes it and two squares remain.
  const struct {
    const char* area;
    VGSide side;
    double offset;
    VGCorner corner;
    const char* contour;
  } cases[] = {
      {kSquare, kOut, 10, kSquareCorner, "M -10 -10 L -10 110 L 110 110 L 110 -10 Z"},
      {kSquare, kIn, 10, kSquareCorner, inner},
      {kSquare, kIn, 10, kRound, inner},
      {kSquare, kIn, 10, VGCorner::Bevel, inner},
      {kSquare, kOut, -10, kRound, inner},
      {kSquare, kIn, 50, kSquareCorner, ""},
      {kSquare, kIn, 0, kSquareCorner, kSquare},
      {"M 0 0 L 100 0", kOut, 10, kRound, ""},
      {holed, kIn, 15, kSquareCorner,
       "M 15 15 L 15 85 L 85 85 L 85 15 Z M 25 25 L 25 75 L 75 75 L 75 25 Z"},
      {holed, kIn, 20, kSquareCorner, ""},
      {holed, kOut, 10, kSquareCorner, "M -10 -10 L -10 110 L 110 110 L 110 -10 Z"},
      {joined, kIn, 6, kSquareCorner,
       "M 6 6 L 6 34 L 34 34 L 34 6 Z M 66 6 L 66 34 L 94 34 L 94 6 Z"},
  };
  for (const auto& test : cases) {
    const CurveData contour = Contour(CurveOf(test.area), test.side, test.offset, test.corner);
    EXPECT_EQ(TextOf(contour), test.contour) << test.area << ' ' << test.offset;
  }
}

TEST(Contours, HaveFewSmoothCurves) {
  const CurveData circle = EllipseOutline({50, 50});
  const CurveData corner = CurveOf("M 0 0 L 0 100 L 40 100 L 40 40 L 100 40 L 100 0 Z");
  const CurveData grown = Contour(corner, kOut, 10, kRound);
  // The lengths follow from the shapes: rounding adds a full circle of radius 10 to the 400 of the
  // square, 462.83, while a bevel adds four times 14.14. Growing by 10, shrinking by 20 and
  // growing by 10 returns to the old edges but rounds all six corners, each replacing 20 of
  // straight line by an arc of 15.708. The bent stroke has 110 outside, 100 inside, two ends of 10
  // and a bevel of 7.07.
  const struct {
    const char* what;
    CurveData contour;
    Parts parts;
    double length;
  } cases[] = {
      {"round", Contour(CurveOf(kSquare), kOut, 10, kRound), {4, 4, 0}, 462.84},
      {"bevel", Contour(CurveOf(kSquare), kOut, 10, VGCorner::Bevel), {8, 0, 8}, 456.57},
      {"circle", Contour(circle, kOut, 10, kSquareCorner), {0, 4, 0}, 376.99},
      {"used up", Contour(circle, kIn, 51, kRound), {0, 0, 0}, 0},
      {"a mitre beyond the limit",
       Contour(CurveOf("M 0 0 L 100 5 L 100 -5 Z"), kOut, 1, kSquareCorner),
       {4, 0, 4},
       218.26},
      {"all corners rounded",
       Contour(Contour(grown, kIn, 20, kRound), kOut, 10, kRound),
       {6, 6, 0},
       400 - 6 * (20 - 15.708)},
      {"ring", StrokeArea(circle, 10, VGCap::Butt, VGJoin::Mitre), {0, 8, 0}, 628.32},
      {"butt",
       StrokeArea(CurveOf("M 0 0 L 100 0"), 20, VGCap::Butt, VGJoin::Round),
       {4, 0, 4},
       240},
      {"slanted",
       StrokeArea(CurveOf("M 0 0 L 100 100"), 4, VGCap::Butt, VGJoin::Mitre),
       {4, 0, 4},
       290.84},
      {"square caps and a bevel",
       StrokeArea(CurveOf("M 0 0 L 30 40 L 70 10"), 10, VGCap::Square, VGJoin::Bevel),
       {7, 0, 7},
       237.07},
      {"a curve that turns back",
       StrokeArea(CurveOf("M 0 0 C 80 60 0 60 80 0"), 2, VGCap::Butt, VGJoin::Mitre, {4}),
       {2, 12, 5},
       243.80},
      {"a hook is no corner",
       Contour(CurveOf("M 0 0 C 0 0 100.01 0.01 100 0 L 100 100 L 0 100 Z"), kOut, 10,
               kSquareCorner),
       {5, 1, 4},
       480},
      {"slot",
       StrokeArea(CurveOf("M 0 0 L 100 0"), 20, VGCap::Round, VGJoin::Mitre),
       {2, 4, 0},
       262.83},
  };
  for (const auto& test : cases) {
    EXPECT_EQ(PartsOf(test.contour), test.parts) << test.what << ' ' << TextOf(test.contour);
    EXPECT_NEAR(LengthOf(test.contour), test.length, 0.1) << test.what;
  }
}

TEST(Contours, InStepsEndWhenTheAreaIsUsedUp) {
  const CurveData square = CurveOf("M 0 0 L 0 89.98 L 89.98 89.98 L 89.98 0 Z");
  std::vector<double> widths;
  // Each step takes 20 from the width of 89.98. After 9.98 nothing is left, so four contours come
  // back although 100 were asked for.
  for (const CurveData& contour : ContoursOf(square, kIn, 10, kRound, 100)) {
    // Rounding to six places removes the noise of the arithmetic, so that the widths can be
    // compared exactly.
    widths.push_back(std::round(BoxOf(contour).Width() * 1e6) / 1e6);
  }
  EXPECT_EQ(widths, (std::vector{69.98, 49.98, 29.98, 9.98}));

  const std::vector<CurveData> rings =
      ContoursOf(EllipseOutline({0.01, 0.01}), kOut, 10, kRound, 3);
  ASSERT_EQ(rings.size(), 3u);
  for (int i = 0; i < 3; ++i) EXPECT_NEAR(BoxOf(rings[i]).Width(), 20 * (i + 1) + 0.02, 1e-3);
}

// Checks points of the contour against the source, so a contour too near fails as well as one too
// far; it does not notice a missing piece. The end of a segment is covered by the start of the
// next. A failed ASSERT leaves only this function, and the caller goes on.
void ExpectAtDistance(const CurveData& contour, const CurveData& source, double distance) {
  for (const CurvePath& path : contour.paths) {
    for (int i = 0; i < path.SegmentCount(); ++i) {
      for (const double part : {0.0, 0.2, 0.5, 0.7}) {
        // The search reaches twice the distance, so a point somewhat too far away is still found
        // and reported with its gap.
        const auto hit = HitAt(source, PointOf(SegmentOf(path, i), part), distance * 2);
        ASSERT_TRUE(hit);
        ASSERT_NEAR(hit->gap, distance, 0.01);
      }
    }
  }
}

// Each side leads to the tip that lies so many steps further.
std::string StarOf(int tips, int step) {
  std::string star = "M 200 0";
  for (int i = 1; i < tips; ++i) {
    // For 5 tips and step 2 each side turns by 144 degrees. The two numbers must have no common
    // factor, or the path would meet its start too early and miss tips.
    const TNodeSimple tip = RotatePoint({}, {200, 0}, i * 2 * std::numbers::pi * step / tips);
    star += " L " + std::to_string(tip.X) + ' ' + std::to_string(tip.Y);
  }
  return star + " Z";
}

TEST(Contours, OfHooksCuspsBarsAndTanglesLieAtTheDistance) {
  const std::string cases[] = {
      "M 0 0 C 0 0 100.01 0.01 100 0 L 100 100 L 0 100 Z",
      "M 0 0 C 0 0 102 1 100 0 L 100 100 L 0 100 Z",
      "M 0 0 C 0.05 -0.02 70 30 100 0 L 100 100 L 0 100 Z",
      "M 0 0 C 100 100 0 100 100 0 L 50 -50 Z",
      "M 0 0 C 99 100 1 100 100 0 L 50 -50 Z",
      "M 0 0 C 0 0 257.7 18 258.3 18 C 259 18 298 -40 298 -100 L 0 -100 Z",
      "M 0 0 L 100 0 C 100 1e-7 60 50 100 100 L 0 100 Z",
      "M -99 -99 L 99 -99 L 99 99 L -99 99 Z M 0 0 C 5 -5 10 -5 15 0 C 10 3 5 3 0 0 Z",
      "M 961.194 552.854 C 863.799 503.388 845.126 460.961 845.126 460.961 "
      "C 845.126 460.961 822.7 414.729 817.938 414.729 L 1000 300 Z",
      "M 100 100 L 144.3 40.8 L 160.4 52.7 L 116 112 Z",
      StarOf(21, 8),
  };
  for (const std::string& text : cases) {
    SCOPED_TRACE(text);
    const CurveData area = CurveOf(text);
    for (const VGSide side : {kIn, kOut}) {
      // Only round corners keep the whole contour at the distance; a square corner lies further
      // out than 10.
      const CurveData contour = Contour(area, side, 10, kRound);
      ASSERT_FALSE(contour.paths.empty());
      ExpectAtDistance(contour, area, 10);
      for (const CurvePath& path : contour.paths) {
        // One node tells the side of a whole path, since a contour at this distance does not cross
        // the outline.
        EXPECT_EQ(PlaceOf(area, path.nodes[0].position, 0) == VGPlace::Inside, side == kIn);
      }
    }
  }
}

// Shapes are welded by a contour as near as that.
TEST(Contours, AHairsbreadthAwayAreAsLongAsTheOutline) {
  for (const auto& [tips, step] : {std::pair{5, 2}, {13, 6}, {45, 22}}) {
    const CurveData star = CurveOf(StarOf(tips, step));
    for (const double offset : {0.001, 0.002, 0.003}) {
      // The sides of a star cross each other, yet the contour is as long as all of them together.
      // So the pieces between the crossings count as edges too, not just the outer rim.
      const double length = LengthOf(Contour(star, kOut, offset, kRound));
      EXPECT_NEAR(length, LengthOf(star), 0.002 * length) << tips << ' ' << offset;
    }
  }
}

TEST(Contours, LieOnTheirSideWhereAreasTouch) {
  const CurveData area = CurveOf(
      "M 387 459 L 387 121 L 774 314 L 774 653 Z M 387 459 L 387 169 L 774 363 L 774 653 Z "
      "M 0 313 L 387 119 L 774 313 L 387 506 Z");
  for (const VGSide side : {kIn, kOut}) {
    const CurveData contour = Contour(area, side, 5, kRound);
    ASSERT_FALSE(contour.paths.empty());
    for (const CurvePath& path : contour.paths) {
      // Here the areas share edges and corners, so each node is checked, not only the first of a
      // path.
      for (const CurveNode& node : path.nodes)
        EXPECT_EQ(PlaceOf(area, node.position, 0) == VGPlace::Inside, side == kIn);
    }
  }
}

TNodeSimpleArr DenseSamples(const CurveData& curve) {
  TNodeSimpleArr samples;
  for (const CurvePath& path : curve.paths) {
    for (int i = 0; i < path.SegmentCount(); ++i) {
      // The cubic formula is used for lines too, which relies on their control points lying on the
      // line. Computing the points here keeps this measure apart from the library's own search.
      const auto [p0, p1, p2, p3, line] = SegmentOf(path, i);
      // About 500 points for each segment. The end is left to the next segment, so the last node
      // of an open path is not sampled.
      for (double t = 0; t < 1; t += 0.002) {
        const double s = 1 - t;
        samples.push_back(p0 * (s * s * s) + p1 * (3 * s * s * t) + p2 * (3 * s * t * t) +
                          p3 * (t * t * t));
      }
    }
  }
  return samples;
}

// Compares each sample with each other one, so the time grows with the product of both: two curves
// of four segments take about four million steps. Squares are compared, and the root is drawn once
// at the end.
double LeastDistance(const CurveData& one, const CurveData& other) {
  const TNodeSimpleArr samples = DenseSamples(other);
  double least = kNothing;
  for (const TNodeSimple point : DenseSamples(one)) {
    for (const TNodeSimple sample : samples)
      least = std::min(least, SquaredDistance(point, sample));
  }
  return std::sqrt(least);
}

TEST(Contours, ComeNoNearerAtHooksAndNeedles) {
  std::vector<std::string> cases{
      "M 0 0 L 100 1 L 0 2 Z", "M 0 0 C 40 120 -40 120 0.0005 0 L 0 0 Z",
      "M 0 0 C 2.762 3.907 7.177 3.268 6.135 10.225 C 4.412 7.957 1.744 2.463 0 0 Z",
      "M 61.704 97.816 L 16.075 81.356 L 16.642 82.284 C 16.388 81.859 16.319 81.851 16.42 81.919 "
      "L 16.473 81.888 L 32.92 22.02 Z"};
  std::mt19937 random(4);
  for (int run = 0; run < 12; ++run) {
    // The length runs evenly through the powers of ten, from 0.01 to almost 10, so that very short
    // hooks at the closing corner are as frequent as long ones.
    const double length = std::pow(10, random() % 300 / 100.0 - 2), turn = random() % 628 / 100.0;
    const TNodeSimple hook = Towards(turn) * length;
    cases.push_back("M 0 0 L 40 -90 L 47 17 C 23 9 " + std::to_string(hook.X) + ' ' +
                    std::to_string(hook.Y) + " 0 0 Z");
  }
  for (const std::string& text : cases) {
    const CurveData area = CurveOf(text);
    for (const VGCorner corner : {kRound, kSquareCorner}) {
      const CurveData contour = Contour(area, kOut, 10, corner);
      ASSERT_FALSE(contour.paths.empty()) << text;
      // Unlike ExpectAtDistance this sets only a lower limit, because a square corner may lie
      // further away than 10.
      EXPECT_GT(LeastDistance(contour, area), 9.95) << text;
    }
    // A bevel cuts straight across the corner and passes nearer than the offset: at a right angle
    // 10 becomes about 7.07, and at a needle far less.
    EXPECT_GT(LeastDistance(Contour(area, kOut, 10, VGCorner::Bevel), area), 1) << text;
  }
}

TEST(Contours, OfOpenLinesKeepTheirEnds) {
  std::mt19937 random(3);
  const auto point = [&] {
    return TNodeSimple{random() % 10000 / 100.0, random() % 10000 / 100.0};
  };
  for (int run = 0; run < 200; ++run) {
    CurveData line;
    AddSubPath(line, point());
    for (int i = 0; i <= run % 3; ++i) {
      // Odd runs use straight lines and even ones curves, with one to three segments.
      run % 2 ? AppendLine(line, 0, point()) : AppendCurve(line, 0, point(), point(), point());
    }
    // The trace holds the whole line, so a failing shape can be tried again without repeating the
    // random run.
    SCOPED_TRACE(TextOf(line));
    const CurveData stroke = StrokeArea(line, 4, VGCap::Round, VGJoin::Round);
    ExpectAtDistance(stroke, line, 2);
    for (const CurveNode& node : line.paths[0].nodes) {
      // The stroke is 4 wide and its caps are round, so each node, the two ends included, lies 2
      // deep. It must therefore count as inside even with a margin of 1.9.
      EXPECT_EQ(PlaceOf(stroke, node.position, 1.9), VGPlace::Inside);
    }
  }
}

TEST(Contours, OfLettersLieAtTheDistance) {
  std::mt19937 random(1);
  const char* const fonts[] = {"DejaVu Sans", "DejaVu Serif"};
  for (int run = 0; run < 200; ++run) {
    const std::string letter(1, "ABCGKMOQRSWaegkrsy&%@358"[random() % 24]);
    const CurveData area = TextOutline({letter, fonts[run % 2], 30.0 + random() % 300});
    const double offset = std::array{0.1, 1.0, 2.0, 5.0, 10.0, 40.0}[random() % 6];
    SCOPED_TRACE(letter + " in run " + std::to_string(run));
    for (const VGSide side : {kIn, kOut}) {
      // An offset of 40 can use up a letter entirely. The contour is then empty and passes, since
      // there is no point to measure.
      ExpectAtDistance(Contour(area, side, offset, kRound), area, offset);
    }
  }
}

// Wild shapes: each must come to an end, and leave sound paths.
TEST(Contours, AndAreasOfAnyShapeEnd) {
  std::mt19937 random(2);
  for (int run = 0; run < 150; ++run) {
    const double size = std::array{0.01, 1.0, 1e5}[random() % 3];
    const auto point = [&] {
      // The points fall on a grid of seven by seven, so nodes, edges and whole segments often
      // coincide, which is what makes these shapes hard. The size shows whether the limits hold
      // for tiny and huge drawings.
      return TNodeSimple{static_cast<double>(random() % 7), static_cast<double>(random() % 7)} *
             (size / 6);
    };
    CurveData curve;
    for (int path = 0; path < 2; ++path) {
      AddSubPath(curve, point());
      for (int i = 0; i < 5; ++i) {
        if (random() % 2) {
          AppendLine(curve, path, point());
        } else {
          AppendCurve(curve, path, point(), point(), point());
        }
      }
      // The largest shapes are closed in all cases, the others three times out of four.
      SetClosed(curve, path, size > 1 || random() % 4 > 0);
    }
    if (random() % 4 == 0) AppendCurveData(curve, curve);  // doubled
    // Points that coincide can leave paths without any extent, which are removed before the
    // operations run.
    DropEmptyPaths(curve);
    CurveData half = curve;
    // The cutter is the curve without its last path, so it shares its edges with the subject
    // exactly. With a single path left, the curve is cut by itself.
    if (half.paths.size() > 1) half.paths.pop_back();
    std::vector<CurveData> results =
        ContoursOf(curve, random() % 2 ? kIn : kOut, size / (1 << random() % 8), kRound, 2);
    results.push_back(Trimmed(curve, std::vector<const CurveData*>{&half}));
    results.push_back(Intersected(curve, std::vector<const CurveData*>{&half}));
    results.push_back(StrokeArea(curve, size / 10, VGCap::Round, VGJoin::Mitre));
    for (const CurveData& result : results) {
      for (const CurvePath& path : result.paths) {
        // A path with one node or a segment without length would trouble whatever uses the result
        // next. No particular form is expected beyond that.
        ASSERT_GE(path.nodes.size(), 2u) << run;
        for (int i = 0; i < path.SegmentCount(); ++i) {
          ASSERT_GT(LengthOf(SegmentOf(path, i)), 0) << run << ' ' << TextOf(curve);
        }
      }
    }
  }
}

}  // namespace
