#include "cleanup/CleanupTest.h"

namespace cleanup {

namespace {

using Slice = CleanupTest;

TEST_F(Slice, NeighboursOverlapAndLoseTheirCutEdges) {
  DrawRectangle("a", 0, 0, 100, 40);
  Perform("--tool 36 --set Overlap=20 --set CCount=2 --press OK");
  ASSERT_EQ(Curves().size(), 2u);
  ExpectNear(BoxOf(Curves()[0]), {40, 40, 100, 0});
  ExpectNear(BoxOf(Curves()[1]), {0, 40, 60, 0});
  Perform("--undo 1 --tool 36 --set RemoveEdges=1 --press OK");
  for (const CurveData& piece : Curves()) EXPECT_NEAR(LengthOf(piece), 160, 1e-9);
}

TEST_F(Slice, JointsGoAlsoWhereANodeLiesBesideTheCut) {
  for (const std::string x : {"49.9991", "49.9995", "50", "50.0003", "50.0008"}) {
    run.Do(HostTest::NewDocument);
    Draw("M 0 0 L 100 0 L 100 80 L " + x + " 100 L 0 80 Z");
    Perform("--tool 36 --set Overlap=0 --set CCount=2 --set RemoveEdges=1 --press OK");
    double length = 0;
    for (const CurveData& piece : Curves()) length += LengthOf(piece);
    EXPECT_NEAR(length, 260 + 2 * std::hypot(50, 20), 0.01) << x;
  }
}

TEST_F(Slice, TheArtworksOwnLinesAlongACutStay) {
  const std::string step = "M 0 0 L 100 0 L 100 60 L 50 60 L 50 100 L 0 100 Z ",
                    line = "M 20 50 L 30 50";
  for (const std::string& artwork : {step, step + line}) {
    run.Do(HostTest::NewDocument);
    Draw(artwork);
    Perform(
        "--tool 36 --set Overlap=0 --set CCount=2 --set RCount=2 --set RemoveEdges=1 --press OK");
    double length = 0;
    for (const CurveData& piece : Curves()) length += LengthOf(piece);
    EXPECT_NEAR(length, LengthOf(CurveOf(artwork)), 0.01) << artwork;
  }
}

TEST_F(Slice, TakesEachGuidelineInsideOnce) {
  DrawRectangle("a", 0, 0, 100, 40);
  Perform("--guide x=100 --guide y=70 --tool 36 --set Method=Guidelines --set Overlap=0");
  const Texts shapes = run.Shapes();
  run.Press("OK");
  EXPECT_EQ(run.Messages(), Texts{"error: No guideline crosses the selection."});
  EXPECT_EQ(run.Shapes(), shapes);
  Perform("--guide x=30 --guide x=30 --guide y=10 --press OK");
  ASSERT_EQ(Curves().size(), 4u);
  ExpectNear(BoxOf(Curves()[3]), {0, 10, 30, 0});
}

TEST_F(Slice, SlicesOfLettersCoverTheOriginal) {
  const CurveData letters = Letters();
  Draw(TextOf(letters));
  Perform("--tool 36 --set Overlap=0 --set CCount=7 --set RCount=5 --press OK");
  double area = 0;
  for (const CurveData& piece : Curves()) area += AreaOf(piece);
  EXPECT_NEAR(area, AreaOf(letters), 0.01);
}

TEST_F(Slice, CutsOffTheTipOfAStraightCubicExactly) {
  Draw("M 0 0 L 100 0 C 100 0 0 100 0 100 Z");
  Perform("--guide x=78 --guide y=20 --tool 36 --set Method=Guidelines --set Overlap=0 --press OK");
  ExpectNear(BoxOf(Curves().at(0)), {78, 22, 80, 20});
}

TEST_F(Slice, OutlinesThatLieOnEachOtherStay) {
  const std::string plate = BoxText(0, 0, 100, 40), hole = BoxText(10, 10, 20, 20),
                    letters = TextOf(Letters()) + " ";
  for (const std::string& paths :
       {plate + hole + hole, plate + plate, plate + BoxText(45, 40, 200, 50), letters + letters,
        plate + "M 5 5 L 95 30 L 50 17.5 Z"}) {
    run.Do(HostTest::NewDocument);
    Draw(paths);
    Perform("--tool 36 --set Overlap=0 --set CCount=3 --set RemoveEdges=1 --press OK");
    double length = 0;
    for (const CurveData& piece : Curves()) length += LengthOf(piece);
    EXPECT_NEAR(length, LengthOf(CurveOf(paths)), 0.01) << paths;
  }
}

TEST_F(Slice, ALineAlongACutStaysOnce) {
  Draw("M 0 0 L 50 0 L 50 40 L 100 40");
  Draw("M 0 20 L 100 20");
  Perform("--tool 36 --set Overlap=0 --set CCount=2 --set RCount=2 --press OK");
  double length = 0;
  for (const CurveData& piece : Curves()) length += LengthOf(piece);
  EXPECT_NEAR(length, 240, 1e-6);
}

}  // namespace

}  // namespace cleanup
