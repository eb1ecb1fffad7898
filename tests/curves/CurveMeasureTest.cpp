/*
 * Measures curves and compares the results with answers known by other means: fine chords, the
 * geometry of circles and squares, or points chosen so that the result can be read off. Lengths
 * along the path tie the functions together: PlaceAt and ParameterAt take one, and a hit reports
 * one. Two tests feed in degenerate, huge and NaN points, where coming back and staying on the
 * curves is what counts.
 */
#include "curves/CurveMeasure.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <numbers>
#include <random>

#include "curves/CurveText.h"

namespace {

constexpr double kArm = 0.5522847498307936;  // of a quarter circle's handles

// Four quarter curves, from the right by way of the largest y. AppendCurve takes the end before
// the handles. The last curve comes back to the start, and closing merges the two nodes.
CurveData Circle(double x, double y, double r) {
  const double k = kArm * r;
  CurveData curve;
  AddSubPath(curve, {x + r, y});
  AppendCurve(curve, 0, {x, y + r}, {x + r, y + k}, {x + k, y + r});
  AppendCurve(curve, 0, {x - r, y}, {x - k, y + r}, {x - r, y + k});
  AppendCurve(curve, 0, {x, y - r}, {x - r, y - k}, {x - k, y - r});
  AppendCurve(curve, 0, {x + r, y}, {x + k, y - r}, {x + r, y - k});
  SetClosed(curve, 0, true);
  return curve;
}

// Chords are shorter than the curve, so the sum comes from below; the many steps bring it within
// the 1e-6 asked for.
double ChordSum(const Bezier& segment) {
  constexpr int kSteps = 200000;
  double sum = 0;
  for (int i = 0; i < kSteps; ++i) {
    sum +=
        Distance(PointOf(segment, i / double{kSteps}), PointOf(segment, (i + 1) / double{kSteps}));
  }
  return sum;
}

TEST(CurveMeasure, LengthsAreThoseOfTheCurve) {
  const char* const curves[] = {
      "M 0 0 C 0 50 100 -50 100 0",   // an S
      "M 0 0 C 100 100 0 100 100 0",  // with a loop
      "M 0 0 C 100 100 0 100 98 2",   // nearly a cusp
      "M 0 0 C 90 0 -30 0 60 0",      // back and forth on a line
      "M 0 0 C 0 0 30 40 30 40",      // handles without length
  };
  for (const char* text : curves) {
    const Bezier segment = SegmentOf(CurveOf(text).paths[0], 0);
    const double length = LengthOf(segment);
    EXPECT_NEAR(length, ChordSum(segment), 1e-6) << text;
    for (const double part : {0.001, 0.3, 0.77}) {
      const double parameter = ParameterAt(segment, part * length);
      EXPECT_NEAR(LengthUpTo(segment, parameter), part * length, 1e-8) << text;
    }
  }
}

TEST(CurveMeasure, BoxesFollowTheCurveAndNotItsHandles) {
  EXPECT_EQ(BoxOf(Circle(10, 20, 5)), (TRectDbl{5, 25, 15, 15})) << "bit for bit";
  // The handles reach y = 8, but the curve just 3 * 8 / 4 = 6, at its middle. The rectangle is
  // given as left, top, right, bottom, with top the larger y.
  const TRectDbl arch = BoxOf(CurveOf("M 0 0 C 0 8 4 8 4 0"));
  EXPECT_EQ(arch, (TRectDbl{0, 6, 4, 0}));
  EXPECT_TRUE(BoxOf(CurveData{}).IsEmpty());
}

TEST(CurveMeasure, FindsPlacesByLength) {
  const CurvePath square = CurveOf("M 0 0 L 0 100 L 100 100 L 100 0 Z").paths[0];
  EXPECT_EQ(PlaceAt(square, 0).point, (TNodeSimple{0, 0}));
  // 130 is the first side of 100 and 30 along the second. A hair past the total of 400 still
  // counts as the end; a whole unit doesn't.
  EXPECT_EQ(PlaceAt(square, 130).point, (TNodeSimple{30, 100}));
  EXPECT_EQ(PlaceAt(square, 400 + 1e-9).point, (TNodeSimple{0, 0}))
      << "sums of lengths are rounded";
  EXPECT_THROW(PlaceAt(square, 401), HostError);
  EXPECT_THROW(PlaceAt(square, -1), HostError);
  EXPECT_EQ(TangentAt(square, 50), 90);
  EXPECT_EQ(TangentAt(square, 100), 0) << "at a corner, that of the segment that starts there";
  EXPECT_EQ(TangentAt(square, 350), 180);
  const CurvePath noHandle = CurveOf("M 0 0 C 0 0 0 5 9 9").paths[0];
  EXPECT_EQ(TangentAt(noHandle, 0), 90) << "a handle without length has no direction";
}

TEST(CurveMeasure, HitsTheNearestSegment) {
  const CurveData curve = CurveOf("M 0 0 L 0 10 L 100 10 M 0 12 L 100 12");
  // Paths 0 and 1 are 1.5 and 0.5 away. The distance in the hit is the length along the path up to
  // there, not how far off the point was: 30 here, and 10 + 30 = 40 on path 0 below.
  const auto hit = HitAt(curve, {30, 11.5}, 5);
  ASSERT_TRUE(hit);
  EXPECT_EQ(hit->path, 1);
  EXPECT_EQ(hit->point, (TNodeSimple{30, 12}));
  EXPECT_EQ(hit->distance, 30);
  EXPECT_EQ(HitAt(curve, {30, 9}, 5)->distance, 40);
  EXPECT_FALSE(HitAt(curve, {30, 5}, 4));
  const CurveData circle = Circle(0, 0, 50);
  EXPECT_NEAR(HitAt(circle, {-30, 40}, 1)->distance, 50 * std::atan2(40, -30), 0.02);
}

TEST(CurveMeasure, TellsInsideFromOutside) {
  // Both circles run the same way and yet the middle is outside, so the even-odd rule holds. The
  // open triangle doesn't change that for (0, 35) within it, but (0, 30.4) is on the edge, being
  // 0.4 from its line.
  CurveData ring = Circle(0, 0, 50);
  AppendCurveData(ring, Circle(0, 0, 20));
  AppendCurveData(ring, CurveOf("M -9 30 L 9 30 L 0 45"));  // open: encloses nothing
  const struct {
    TNodeSimple point;
    VGPlace place;
  } cases[] = {
      {{0, 0}, VGPlace::Outside},     {{20.6, 0}, VGPlace::Inside},
      {{-30, 0}, VGPlace::Inside},    {{50.4, 0}, VGPlace::OnEdge},
      {{-50.6, 0}, VGPlace::Outside}, {{35.2, 35.2}, VGPlace::OnEdge},
      {{34, 34}, VGPlace::Inside},    {{0, 35}, VGPlace::Inside},
      {{0, 30.4}, VGPlace::OnEdge},   {{200, 20}, VGPlace::Outside},
      {{-200, 20}, VGPlace::Outside},
  };
  for (const auto& test : cases) {
    EXPECT_EQ(PlaceOf(ring, test.point, 0.5), test.place) << test.point.X << " " << test.point.Y;
  }
}

TEST(CurveMeasure, CrossingsComeOnceAndInOrder) {
  const struct {
    const char *a, *b;
    // In order along the first path: going from 90 to 10 it meets the zigzag at 50, 30 and 10.
    // Where the paths share a stretch, its ends are reported; two equal closed paths give their
    // start alone.
    TNodeSimpleArr points;
    double within = 1e-6;
  } cases[] = {
      {"M 0 0 L 100 100", "M 0 100 L 100 0", {{50, 50}}},
      {"M 0 0 L 50 50 L 100 100", "M 0 100 L 100 0", {{50, 50}}},
      {"M 0 0 L 50 50 L 100 100", "M 0 100 L 50 50 L 100 0", {{50, 50}}},
      {"M 0 0 L 100 0", "M 30 50 L 50 0 L 70 50", {{50, 0}}},
      {"M 0 0 L 100 0", "M 50 0 L 150 0", {{50, 0}, {100, 0}}},
      {"M 0 0 L 60 0 L 100 0", "M 50 0 L 70 0 L 150 0", {{50, 0}, {100, 0}}},
      {"M 0 0 L 100 0", "M 0 1 L 100 1", {}},
      {"M 90 0 L 10 0", "M 0 -5 L 20 5 L 40 -5 L 60 5", {{50, 0}, {30, 0}, {10, 0}}},
      {"M 0 0 L 0 9 L 9 9 L 9 0 Z", "M 0 0 L 0 9 L 9 9 L 9 0 Z", {{0, 0}}},
      {"M 0 0 L 0 9 L 9 9 L 9 0 Z", "M 0 5 L 0 -5", {{0, 0}, {0, 5}}},
      {"M 0 0 C 0 8 4 8 4 0", "M 2 0 L 2 9", {{2, 6}}},
      {"M 0 0 C 0 8 4 8 4 0", "M 0 6 L 4 6", {{2, 6}}, 0.002},       // touches at the top
      {"M 0 0 C -6 6 -3 9 3 3", "M -7 2 L 2 11", {{-3, 6}}, 0.002},  // and a slanted line
      {"M 0 0 C 0 8 4 8 4 0", "M 4 0 C 4 8 0 8 0 0", {{0, 0}, {4, 0}}},
  };
  for (const auto& test : cases) {
    const auto points = CrossingsOf(CurveOf(test.a).paths[0], CurveOf(test.b).paths[0]);
    ASSERT_EQ(points.size(), test.points.size()) << test.a << " and " << test.b;
    for (std::size_t i = 0; i < points.size(); ++i) {
      EXPECT_LT(Distance(points[i], test.points[i]), test.within) << test.a << " and " << test.b;
    }
  }
}

// Points on a coarse grid make segments without length, doubled, folded back and touching.
TEST(CurveMeasure, DegenerateSegmentsEndWellAndCrossOnBoth) {
  std::mt19937 random(3);
  const auto point = [&] {
    return TNodeSimple{static_cast<double>(random() % 4), static_cast<double>(random() % 4)};
  };
  for (int i = 0; i < 5000; ++i) {
    const Bezier a{point(), point(), point(), point()}, b{point(), point(), point(), point()};
    EXPECT_TRUE(std::isfinite(LengthOf(a)));
    for (const TNodeSimple& crossing : CrossingsOf(a, b)) {
      CurveData both;
      for (const Bezier& each : {a, b}) {
        AppendCurve(both, AddSubPath(both, each.start), each.end, each.control1, each.control2);
      }
      for (const CurvePath& path : both.paths) {
        // A curve whose points coincide may add no segment, and then there is nothing to hit.
        EXPECT_TRUE(path.SegmentCount() == 0 || HitAt(path, crossing, 0.001)) << TextOf(both);
      }
    }
  }
}

TEST(CurveMeasure, EndsWellFarAwayAndNowhere) {
  const double nowhere = std::numeric_limits<double>::quiet_NaN();
  for (const double far : {1e6, 1e12, 1e200, nowhere}) {
    const Bezier a{{far, 0}, {far, 90}, {0, far}, {90, 0}},
        b{{0, 0}, {far, far}, {far, 9}, {9, far}};
    // The results are dropped, since returning at all is the test. The square of 1e200 overflows
    // to infinity and comparisons with NaN are false, so a loop that waits for a difference to get
    // small might not end.
    CrossingsOf(a, b);
    CurveData curve;
    AppendCurve(curve, AddSubPath(curve, a.start), a.end, a.control1, a.control2);
    SetClosed(curve, 0, true);
    PlaceOf(curve, {far / 2, 7}, 0.5);
    LengthOf(curve);
  }
  const CurveData line = CurveOf("M 1000000 0 C 1000030 0 1000060 0 1000090 9");
  // The tolerance of 2e6 reaches from the origin to the curve, and the nearest point has to be the
  // start node exactly.
  EXPECT_EQ(HitAt(line, {0, 0}, 2e6)->point, (TNodeSimple{1e6, 0}));
}

}  // namespace
