#include "cleanup/CleanupTest.h"

namespace cleanup {

namespace {

using ReduceNodesTool = CleanupTest;

TEST_F(ReduceNodesTool, StaysWithinTheToleranceInAnyUnitAndCountsOtherShapes) {
  std::string wave = "M 0 0";
  for (int i = 1; i <= 400; ++i)
    wave += " L " + std::to_string(i * 0.25) + " " + std::to_string(10 * std::sin(i * 0.025));
  DrawRectangle("box", 0, 0, 10, 10);
  Draw(wave);
  run.Do([] { HostTest::SetUserSettings(VGUnit::Inch, VGReferencePoint::Centre); });
  Perform("--tool 28 --set Tolerance=0.05 --press OK");
  EXPECT_TRUE(run.Messages().at(0).starts_with("error: Lost shapes: 1"));
  const CurveData reduced = Curves().front(), original = CurveOf(wave);
  EXPECT_LT(reduced.paths[0].nodes.size(), 40u);
  for (const CurveNode& node : original.paths[0].nodes)
    ASSERT_TRUE(HitAt(reduced, node.position, 0.05));
}

}  // namespace

}  // namespace cleanup
