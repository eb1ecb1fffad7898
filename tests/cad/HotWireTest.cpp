#include "cad/HotWire.h"

#include "cad/CadTest.h"
#include "curves/ModelData.h"

namespace cad {

namespace {

using HotWireWindow = CadTest;

TEST_F(HotWireWindow, JoinsHoleOutlineAndWayInIntoOneCut) {
  Draw(kSquare + kHole);
  run.Tool(51);
  EXPECT_EQ(run.Get("Label1"), "Path count 6");
  Perform("--press Semiautomatic --mouse PreviewImage=20,20");
  EXPECT_EQ(run.Get("Prompt"), "Pick node on target path");
  run.Key("Escape");
  EXPECT_EQ(run.Get("Prompt"), "Pick source path");
  run.Mouse("PreviewImage", {20, 20});
  Perform("--mouse PreviewImage=35,0 --mouse PreviewImage=101,101 --press Undo");
  Perform("--mouse PreviewImage=0,50 --mouse PreviewImage=-1,-1");
  EXPECT_EQ(run.Get("Label1"), "Path count 4");
  Perform("--key Escape --answer No --key Escape --press Button6 --press Helper0 --press Apply");
  const std::vector<CurveData> curves = Curves();
  ASSERT_EQ(curves.size(), 2u);
  ASSERT_EQ(curves[0].paths.size(), 1u);
  EXPECT_TRUE(curves[0].paths[0].closed);
  EXPECT_NEAR(LengthOf(curves[0]), 400 + 120 + 2 * 20, 4);  // The way in adds about 2.8.
  ExpectNear(BoxOf(curves[0]), {121.2, 101, 222.2, 0}, 0.001);
}

TEST(HotWire, BridgesRunBetweenTheClicksAndThreeJoinsCanBeUndone) {
  TZelkShapes contours;
  contours.Shape.emplace_back().Curve = ModelOf(CurveOf(kSquare + kHole));
  HotWire wire(contours);
  wire.Pick(0, {70, 0}, 1);
  wire.Pick(0, {30, 0}, 1);  // This moves the source.
  wire.Pick(0, {20.5, 20}, 1);
  EXPECT_EQ(
      Rough(DataOf(wire.Shapes().Shape.back().Curve)),
      "M 30 0 L 0 0 L 0 100 L 100 100 L 100 0 L 30 0 L 20 20 L 50 20 L 50 50 L 20 50 L 20 20 Z");
  for (int i = 0; i < 3; ++i) {
    wire.Pick(wire.Shapes().ShapeCount() - 1, {0, 0}, 1);
    wire.Pick(0, wire.Shapes().Shape[0].BoundBox().Centre(), 1);
  }
  EXPECT_EQ(wire.PathCount(), 2);
  for (int i = 0; i < 4; ++i) wire.Undo();
  EXPECT_EQ(wire.PathCount(), 5);
  EXPECT_TRUE(wire.HasJoins());
  wire.Reset();
  EXPECT_FALSE(wire.HasJoins());
  EXPECT_EQ(wire.PathCount(), 6);
}

}  // namespace

}  // namespace cad
