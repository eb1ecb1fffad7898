#include "cad/CadTest.h"
#include "cad/corners/Fillet.h"

namespace cad {

namespace {

using Corners = CadTest;

// The nodes at which a path changes its direction.
std::string SharpNodes(const CurveData& curve) {
  std::string text;
  for (const CurvePath& path : curve.paths) {
    const int count = path.SegmentCount();
    for (int i = path.closed ? 0 : 1; i < count; ++i) {
      const Bezier before = SegmentOf(path, (i + count - 1) % count), after = SegmentOf(path, i);
      if (Distance(DirectionOf(before, 1), DirectionOf(after, 0)) < 1e-6) continue;
      text += "(" + std::to_string(std::lround(after.start.X)) + "," +
              std::to_string(std::lround(after.start.Y)) + ")";
    }
  }
  return text;
}

TEST(Fillet, IsTangentToBothNeighboursWhereItHasRoom) {
  using enum FilletMethod;
  const std::string chamfered = "M 0 0 L 98 0 L 100 2 L 100 100";
  const struct {
    std::string curve;
    FilletSettings settings;
    std::string sharp;
  } cases[] = {
      {kSquare, {.radius = 10}, ""},
      {"M 0 0 L 20 80 L 40 0", {.radius = 2, .factor = 5}, ""},
      {"M 0 0 L 20 30 L 40 0", {.radius = 2}, ""},
      {"M 0 0 C 30 -20 70 -20 100 0 C 80 30 60 50 50 80 C 30 60 10 40 0 0 Z", {.radius = 4}, ""},
      {"M 0 0 C 0 0 -20 50 0 100 L 100 100 C 100 50 100 0 100 0 Z", {.radius = 4}, ""},
      {"M 0 0 L 20 0 L 20 20", {.radius = 30}, "(20,0)"},
      {"M 0 0 L 50 0 L 100 10", {.radius = 5}, "(50,0)"},
      {chamfered, {.radius = 20}, "(98,0)(100,2)"},
      {chamfered, {.radius = 20, .force = true}, ""},
      {kLetterL, {.radius = 5, .method = kOutside}, "(40,40)"},
      // In bars as wide as the radius, which a file in pixels makes narrower by a hair.
      {"M 0 0 L 100 0 L 100 39.998 L 39.998 39.998 L 39.998 100 L 0 100 Z",
       {.radius = 40, .method = kInside},
       "(100,0)(100,40)(40,100)(0,100)(0,0)"},
      // The inner corner of a slot that is as wide as the radius.
      {"M 0 0 L 120 0 L 120 100 L 60 100 L 60 60 L 100 60 L 100 40 L 40 40 L 40 100 L 0 100 Z",
       {.radius = 20, .method = kInside},
       "(120,0)(120,100)(60,100)(60,60)(100,40)(40,100)(0,100)(0,0)"},
      // The end of a bar with a lip, across which the arc would go.
      {"M 0 0 L 100 0 L 100 38 L 102 38 L 102 40 L 0 40 Z",
       {.radius = 40, .method = kInside, .force = true},
       "(0,40)(0,0)(100,0)(100,38)(102,38)(102,40)"},
      {"M 0 0 L 2000 0 C 2000 1100 1100 2000 0 2000 Z", {.method = kOutside}, ""},
      {kSquare + kHole, {.radius = 5, .method = kOutsideOfPath}, ""},
      {kSquare + kHole, {.radius = 5, .method = kInside}, "(100,0)(100,100)(0,100)(0,0)"},
  };
  for (const auto& [curve, settings, sharp] : cases)
    EXPECT_EQ(SharpNodes(FilletShape(CurveOf(curve), settings)), sharp) << curve;
}

TEST_F(Corners, FilletReplacesTheCurveOfTheShape) {
  Draw("M 0 0 L 100 0 L 100 100");
  Perform("--tool 18 --set nnTubeRoundD=10 --press OK --select part");
  EXPECT_EQ(Drawn(), Texts{"M 0 0 C 30 0 60 0 90 0 C 95.858 0 100 4.142 100 10 "
                           "C 100 40 100 70 100 100"});
  EXPECT_EQ(run.Steps().front(), "Zelk Fillet curve");
}

TEST_F(Corners, ForceFilletRoundsInnerAndOuterCornersAndCountsWhatVanishes) {
  const std::string sliver = "M 200 0 L 201 0 L 201 50 Z";
  Draw(kLetterL + " " + sliver);
  Perform("--tool 43:20 --set Radius=10 --press OK");
  EXPECT_EQ(run.Messages(), Texts{"error: Bad shapes. 0+1"});
  const std::vector<CurveData> curves = Curves();
  ASSERT_EQ(curves.size(), 2u);
  EXPECT_EQ(PlaceOf(curves[0], {2, 2}, 0), VGPlace::Outside);
  EXPECT_EQ(PlaceOf(curves[0], {4, 4}, 0), VGPlace::Inside);
  EXPECT_EQ(PlaceOf(curves[0], {42, 42}, 0), VGPlace::Inside);
  EXPECT_NE(Rough(curves[0]).find(sliver), std::string::npos);
}

TEST_F(Corners, LeadsAndLoopsLieOutsideTheMaterial) {
  const std::string round = "L 0 100 L 100 100 L 100 0 L 0 0";
  const std::string midSide = "M 50 0 L 100 0 L 100 100 L 0 100 L 0 0 Z";
  const struct {
    std::string curve, steps, result;
  } cases[] = {
      {kSquare, "--set FLeafSize0=5", "M 0 -5 L 0 0 " + round + " L -5 0"},
      {kSquare, "--set FCloseLeaf0=1", "M 0 -5 L 0 0 " + round + " L -5 0 Z"},
      {kSquare, "--set FLeafNode0=in --set FLeafType0=line", "M -3.536 -3.536 L 0 0 " + round},
      {midSide, "--set FLeafNode0=in+out --set FLeafType0=arc --set FCloseLeaf0=0",
       "M 55 -5 C 55 -2.5 52.5 0 50 0 L 0 0 L 0 100 L 100 100 L 100 0 L 50 0 "
       "C 47.5 0 45 -2.5 45 -5"},
      {kSquare, "--set Features=#2",
       "M 0 -1 L 0 0 L 0 100 L 0 101 M -1 100 L 0 100 L 100 100 L 101 100 "
       "M 100 101 L 100 100 L 100 0 L 100 -1 M 101 0 L 100 0 L 0 0 L -1 0"},
      {"M 0 0 L 9 0 L 9 9", "--set FCloseLeaf1=1", "M 0 0 L 9 0 L 10 0 L 9 -1 L 9 0 L 9 9"},
  };
  for (const auto& [curve, steps, result] : cases) {  // Each goes on with the stored values.
    run.Do(HostTest::NewDocument);
    Draw(curve);
    Perform("--tool 43:22 " + steps + " --press OK");
    EXPECT_EQ(Drawn(), Texts{result}) << steps;
  }
}

TEST_F(Corners, CutOutsFreeTheInnerCornersOnly) {
  const struct {
    std::string steps;
    TNodeSimple gone, kept;
  } cases[] = {{"--set Features=#3 --set FLeafSize2=10", {38.7, 43.5}, {39.9, 39.9}},
               {"--set FLeafExtend2=1", {39.9, 46.5}, {38.4, 43.5}},
               {"--set Features=#4 --set FLeafSize3=10", {36.6, 36.6}, {36.4, 36.4}}};
  for (const auto& [steps, gone, kept] : cases) {
    SCOPED_TRACE(steps);
    run.Do(HostTest::NewDocument);
    Draw(kLetterL);
    Perform("--tool 43:22 " + steps + " --press OK");
    const std::vector<CurveData> curves = Curves();
    ASSERT_EQ(curves.size(), 1u);
    EXPECT_EQ(curves[0].paths.size(), 1u);
    EXPECT_EQ(PlaceOf(curves[0], gone, 0), VGPlace::Outside);
    EXPECT_EQ(PlaceOf(curves[0], kept, 0), VGPlace::Inside);
    EXPECT_EQ(PlaceOf(curves[0], {0.1, 0.1}, 0), VGPlace::Inside);
  }
}

TEST_F(Corners, CutOutsLeaveThePlateOfALetterWhole) {
  Draw("M -10 0 L 110 0 L 110 110 L -10 110 Z", "plate");  // flush with the letter's foot
  Draw(kLetterL, "letter");
  Draw("M 45 45 L 90 45 L 90 90 L 45 90 Z", "neighbour");
  Perform("--tool 43:22 --set Features=#3 --set FLeafSize2=20 --press OK");
  const std::vector<CurveData> curves = Curves();
  EXPECT_EQ(curves[2].paths.size(), 1u);
  EXPECT_EQ(PlaceOf(curves[0], {45.1, 45.1}, 0), VGPlace::Outside);
}

TEST_F(Corners, FeatureFilletsWorkOnACopyInOneStep) {
  Draw(kSquare + kHole);
  Perform("--tool 43:22 --set Features=#6 --set FLeafSize5=5 --set FLeaveOriginal=1 --press OK");
  EXPECT_EQ(SharpNodes(Curves()[0]), "(140,20)(170,20)(170,50)(140,50)");
  run.Undo();
  EXPECT_EQ(Drawn(), Texts{kSquare + kHole});
}

}  // namespace

}  // namespace cad
