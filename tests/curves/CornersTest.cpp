/*
 * Checks that corners of a path can be rounded, hollowed out or cut off, and what that leaves.
 * Curves come from text, go through an Edit made by Fillet, Scallop or Chamfer, and are then
 * judged by segment kinds, area, text or tangents. An Edit hides the sizes, so one loop can serve
 * the three operations. A refused edit must throw HostError and leave the curve equal to a copy
 * taken before.
 */
#include "curves/Corners.h"

#include <gtest/gtest.h>

#include <functional>
#include <random>

#include "curves/CurveMeasure.h"
#include "curves/CurveText.h"

namespace {

std::vector<std::uint32_t> AllNodes(const CurveData& curve) {
  std::vector<std::uint32_t> ids;
  for (const CurvePath& path : curve.paths) {
    for (const CurveNode& node : path.nodes) ids.push_back(node.id);
  }
  return ids;
}

// By fine chords; clockwise is positive.
double AreaOf(const CurvePath& path) {
  constexpr int kSteps = 1000;
  double area = 0;
  for (int i = 0; i < path.SegmentCount(); ++i) {
    const Bezier segment = SegmentOf(path, i);
    for (int step = 0; step < kSteps; ++step) {
      const TNodeSimple a = PointOf(segment, step / double{kSteps});
      const TNodeSimple b = PointOf(segment, (step + 1) / double{kSteps});
      // Half the cross product of two neighbouring points. In kSquare the two sides through the
      // origin give 0 and the others 5000 each, so 10000. No closing chord is added, so the path
      // has to be closed.
      area += (a.Y * b.X - a.X * b.Y) / 2;
    }
  }
  return area;
}

using Edit = std::function<void(CurveData&, std::span<const std::uint32_t>)>;
const auto Fillet = [](double radius) -> Edit {
  return [=](CurveData& curve, auto nodes) { FilletNodes(curve, nodes, radius); };
};
const auto Scallop = [](double radius) -> Edit {
  return [=](CurveData& curve, auto nodes) { ScallopNodes(curve, nodes, radius); };
};
const auto Chamfer = [](double arriving, double leaving) -> Edit {
  return [=](CurveData& curve, auto nodes) { ChamferNodes(curve, nodes, arriving, leaving); };
};

// A square corner filleted by r loses r * r * (1 - pi / 4), 21.46 for r = 10, and four of them
// take 85.84 from 10000. A scallop takes the quarter disc itself, 78.54 a corner, and the chamfer
// a triangle of 2 * 6 / 2 = 6.
TEST(Corners, TakeThisMuchOff) {
  const char* const small = "M 0 0 L 0 10 L 10 10 L 10 0 Z";
  // The notch is 4 wide and 20 deep, which is the 80 off the area. Its floor can't hold two
  // fillets of 3, so those corners stay sharp while the other six lose 1.93 each.
  const char* const notched = "M 0 0 L 0 100 L 48 100 L 48 80 L 52 80 L 52 100 L 100 100 L 100 0 Z";
  const struct {
    const char* what;
    const char* curve;
    Edit edit;
    int lines, arcs;
    double area;
  } cases[] = {
      {"fillet", kSquare, Fillet(10), 4, 4, 9914.16},
      {"scallop", kSquare, Scallop(10), 4, 4, 9685.84},
      {"chamfer", kSquare, Chamfer(2, 6), 8, 0, 9976},
      {"radius 0", kSquare, Fillet(0), 4, 0, 10000},
      {"no line is left", small, Fillet(5), 0, 4, 78.54},
      {"but two corners on a short edge", notched, Fillet(3), 8, 6, 10000 - 80 - 6 * 1.93},
  };
  for (const auto& test : cases) {
    CurveData curve = CurveOf(test.curve);
    test.edit(curve, AllNodes(curve));
    const CurvePath& path = curve.paths[0];
    int lines = 0;
    for (int i = 0; i < path.SegmentCount(); ++i) lines += SegmentOf(path, i).line;
    EXPECT_EQ(lines, test.lines) << test.what;
    EXPECT_EQ(path.SegmentCount() - lines, test.arcs) << test.what;
    EXPECT_NEAR(AreaOf(path), test.area, 0.1) << test.what;
  }
}

TEST(Corners, AreExactAndDoneOnce) {
  CurveData curve = CurveOf(kSquare);
  const std::uint32_t corner = curve.paths[0].nodes[1].id;
  ChamferNodes(curve, std::vector{corner}, 2, 6);
  EXPECT_EQ(TextOf(curve), "M 0 0 L 0 98 L 6 100 L 100 100 L 100 0 Z");
  EXPECT_EQ(curve.paths[0].nodes[2].id, corner) << "the segment that leaves keeps its name";

  FilletNodes(curve, std::vector{curve.paths[0].nodes[3].id}, 10);
  EXPECT_EQ(SegmentOf(curve.paths[0], 2).end, (TNodeSimple{90, 100}));
  EXPECT_EQ(SegmentOf(curve.paths[0], 4).start, (TNodeSimple{100, 90}));

  FilletNodes(curve, AllNodes(curve), 1);
  const CurveData filleted = curve;
  FilletNodes(curve, AllNodes(curve), 1);
  EXPECT_EQ(curve, filleted) << "smooth nodes are no corners";
}

TEST(Corners, MayUseUpASegmentButNotItsOuterEnd) {
  CurveData curve = CurveOf("M 0 0 L 0 10 L 10 10");
  const std::vector<std::uint32_t> nodes = AllNodes(curve);
  // 10 back from the corner is the first node itself, so the first line vanishes and the chamfer
  // starts there; 5 onward is (5, 10).
  ChamferNodes(curve, nodes, 10, 5);
  EXPECT_EQ(TextOf(curve), "M 0 0 L 5 10 L 10 10");
  EXPECT_EQ(AllNodes(curve), nodes);
}

TEST(Corners, ThatCantBeDoneChangeNothing) {
  // No corner can be done in these rows: fillets of 6 need 6 + 6 on a side of 10. The notched
  // curve above doesn't throw, because six of its corners still fit.
  const struct {
    const char* curve;
    Edit edit;
  } cases[] = {
      {"M 0 0 L 0 10 L 10 10 L 10 0 Z", Fillet(6)},
      {"M 0 0 L 0 10 L 10 10", Scallop(11)},
      {"M 0 0 L 50 0 L 20 0", Fillet(1)},                    // folded back
      {"M 17 0 L 20 0 C 20 1 21 2 22 2 L 40 2", Fillet(9)},  // the line is too short
  };
  for (const auto& test : cases) {
    CurveData curve = CurveOf(test.curve);
    const CurveData before = curve;
    EXPECT_THROW(test.edit(curve, AllNodes(curve)), HostError) << test.curve;
    EXPECT_EQ(curve, before) << test.curve;
  }
}

TEST(Corners, BetweenLineAndCurveAreTangentToBoth) {
  const double k = 50 * 0.5522847498307936;
  CurveData disc;  // the upper half
  AddSubPath(disc, {-50, 0});
  AppendLine(disc, 0, {50, 0});
  AppendCurve(disc, 0, {0, 50}, {50, k}, {k, 50});
  AppendCurve(disc, 0, {-50, 0}, {-k, 50}, {-50, k});
  SetClosed(disc, 0, true);
  FilletNodes(disc, std::vector{disc.paths[0].nodes[1].id}, 10);
  const Bezier arc = SegmentOf(disc.paths[0], 1);
  // The fillet's centre is 10 above the line and 50 - 10 = 40 from the disc's, so at x = sqrt(1600
  // - 100) = 38.73. It touches the disc at that centre times 50 / 40, which is (48.41, 12.50). It
  // turns by more than 90 degrees and takes two segments, 1 and 2.
  EXPECT_LT(Distance(arc.start, {38.73, 0}), 0.02);
  EXPECT_LT(Distance(SegmentOf(disc.paths[0], 2).end, {48.41, 12.50}), 0.02);
  for (int i = 0; i < 3; ++i) {
    const TNodeSimple before = DirectionOf(SegmentOf(disc.paths[0], i), 1);
    const TNodeSimple after = DirectionOf(SegmentOf(disc.paths[0], i + 1), 0);
    EXPECT_LT(Distance(before, after), 1e-6) << i;
  }
}

TEST(Corners, OfAnyShapeLeaveASoundPath) {
  std::mt19937 random(5);
  const auto point = [&] {
    return TNodeSimple{static_cast<double>(random() % 9), static_cast<double>(random() % 9)};
  };
  for (int run = 0; run < 2000; ++run) {
    CurveData curve;
    AddSubPath(curve, point());
    for (int i = 0; i < 6; ++i) {
      if (random() % 2) AppendLine(curve, 0, point());
      if (random() % 2) AppendCurve(curve, 0, point(), point(), point());
    }
    SetClosed(curve, 0, random() % 2);
    const Edit edits[] = {Fillet(0.7), Scallop(0.7), Chamfer(0.4, 1.1)};
    try {
      edits[run % 3](curve, AllNodes(curve));
    } catch (const HostError&) {
    }
    for (int i = 0; i < curve.paths[0].SegmentCount(); ++i) {
      // A Bezier drawn on this grid is no longer than its control polygon, at most 3 * 11.4, so
      // 100 is far beyond a sound result. A NaN fails the comparison too. Paths whose edit was
      // refused are checked as well.
      const double length = LengthOf(SegmentOf(curve.paths[0], i));
      ASSERT_TRUE(length > 0 && length < 100) << run << ": " << TextOf(curve);
    }
  }
}

}  // namespace
