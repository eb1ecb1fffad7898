#include "cutaids/Bridges.h"

#include <gtest/gtest.h>

#include "curves/CurveEdit.h"
#include "curves/CurveMeasure.h"
#include "desk/Steps.h"
#include "desk/ToolRun.h"
#include "host/IVGDocument.h"

namespace cutaids {

namespace {

TEST(Bridges, ArePlacedByDistanceOrCount) {
  const struct {
    double length;
    bool closed;
    TBridgeSettings settings;
    std::size_t holes;
    double first, third;  // The third hole begins the second bridge.
  } cases[] = {
      {1000, true, {}, 18, 0, 120},
      {1000, true, {.DistributeBridges = true}, 18, 0, 1000 / 9.0},
      {1000, false, {.DistributeBridges = true}, 18, 82, 184},
      {1000, false, {.ByCount = true, .BridgeCount = 4}, 8, 0, 250},
      {1000, true, {.BridgeLength = 0.3, .StrokeLength = 0.1, .StrokeGap = 0.1}, 20, 0, 100.3},
      {1000, true, {.SwapStrokes = true}, 18, 5, 125},
      {499.99999, true, {}, 10, 0, 120},
      {1000.00001, true, {.MinPathLength = 1000}, 0, 0, 0},
      {79, true, {.ByCount = true, .BridgeCount = 4}, 0, 0, 0},
      {19, true, {}, 0, 0, 0},
  };
  for (const auto& one : cases) {
    const std::vector<TSHole> holes = HolesAlong(one.length, one.closed, one.settings);
    ASSERT_EQ(holes.size(), one.holes) << &one - cases;
    if (holes.empty()) continue;
    EXPECT_NEAR(holes[0].Start_, one.first, 1e-9) << &one - cases;
    EXPECT_NEAR(holes[2].Start_, one.third, 1e-9) << &one - cases;
  }
}

TEST(Bridges, LeaveTheOldPathLessExactlyTheirGaps) {
  ToolRun run;
  CurveData letters;
  run.Do([&] {
    letters =
        *ActiveDocument().ActiveLayer().CreateText(0, 0, "B8g", "", 600).DisplayCurve().Data();
  });
  for (const bool swap : {false, true}) {
    const TBridgeSettings settings{.StrokeGap = 3, .SwapStrokes = swap, .BridgeDistance = 37};
    double gaps = 0;
    for (const CurvePath& path : letters.paths) {
      for (const TSHole& hole : HolesAlong(LengthOf(path), true, settings))
        gaps += hole.End_ - hole.Start_;
    }
    const CurveData left = WithBridges(letters, settings);
    ASSERT_GT(gaps, 100);
    EXPECT_NEAR(LengthOf(left), LengthOf(letters) - gaps, 0.001);
    for (const CurvePath& path : left.paths) {
      EXPECT_FALSE(path.closed);
      for (int i = 0; i < path.SegmentCount(); ++i)
        EXPECT_TRUE(HitAt(letters, PointOf(SegmentOf(path, i), 0.4), 1e-6));
    }
  }
}

TEST(Bridges, LeaveNoSliverBesideANode) {
  CurveData angle;
  const int path = AddSubPath(angle, {0, 0});
  AppendLine(angle, path, {5.0001, 0});
  AppendLine(angle, path, {5.0001, 50});
  const CurveData left = WithBridges(angle, {.BridgeLength = 5});
  ASSERT_EQ(left.paths.size(), 1u);
  EXPECT_EQ(left.paths[0].SegmentCount(), 1);
}

TEST(Bridges, SayWhyThereIsNoRoomForOne) {
  ToolRun run;
  run.Do([] { ActiveDocument().ActiveLayer().CreateLine(0, 0, 100, 0).AddToSelection(); });
  const std::vector<std::string> before = run.Shapes();
  PerformSteps(run, "--tool 49 --click 90,0 --press Manual --set B1=3 --press Auto");
  EXPECT_EQ(run.Messages(),
            (std::vector<std::string>{
                "error: Press ESC when done",
                "error: There is no room for a bridge before the end of the path.",
                "error: The gap between strokes must not be longer than the bridge."}));
  EXPECT_EQ(run.Shapes(), before);
}

TEST(Bridges, AClickMakesOneAndEscapeBringsTheWindowBack) {
  ToolRun run;
  IVGShape square;
  run.Do([&] {
    (square = ActiveDocument().ActiveLayer().CreateRectangle(0, 0, 100, 100)).AddToSelection();
  });
  PerformSteps(run, "--tool 49 --set B1=5 --press Auto --click 50,100 --press Manual");
  EXPECT_EQ(
      run.Messages(),
      (std::vector<std::string>{
          "error: Ungroup and convert to curves all shapes before processing.\rGroups are not "
          "allowed.",
          "error: Press ESC when done",
          "error: Convert to curves and select one shape! You Cannot select group of objects!"}));
  run.Do([&] { square.ConvertToCurves(); });
  PerformSteps(run, "--click 50,100 --click 50,50 --press Manual");
  EXPECT_EQ(run.Window(), "Zelk - Create links");
  run.Do([&] {
    ASSERT_EQ(square.Curve().SubPaths().Count(), 1);
    const IVGSubPath rest = square.Curve().SubPaths()(1);
    EXPECT_NEAR(rest.Length(), 395, 1e-9);
    EXPECT_LT(Distance(rest.LastNode().Position(), {50, 100}), 1e-9);
  });
}

}  // namespace

}  // namespace cutaids
