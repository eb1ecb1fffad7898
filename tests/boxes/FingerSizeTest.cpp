#include "boxes/FingerSize.h"

#include <gtest/gtest.h>

#include "boxes/FingerJoint.h"
#include "boxes/Hairlines.h"
#include "desk/Steps.h"
#include "desk/ToolRun.h"
#include "host/IVGDocument.h"

namespace boxes {

namespace {

TZelkOnePath Rectangle(TNodeSimple corner, TNodeSimple opposite) {
  return TZelkOnePath::CreatePathRectangle(MakeRect(corner, opposite));
}

TZelkShapes Prepared(std::vector<TZelkOnePath> paths) {
  TZelkShapes shapes;
  shapes.Shape.emplace_back().Curve.Path = std::move(paths);
  return PrepareWorkingShapes(shapes);
}

TEST(FingerSize, FindsTheFingersOfATurnedBoxAndChangesThemThereAndBack) {
  TZelkShapes box = GenerateBox({.width = 200, .height = 140, .dividers = 1});
  box.Shape[0].Rotate({}, 0.7);
  const TZelkShapes first = PrepareWorkingShapes(box);
  EXPECT_NEAR(DetectFingerSize(first).value(), 3, 1e-9);
  const std::size_t sides = FingerSides(first, 3).size();
  ASSERT_GT(sides, 100u);

  TZelkShapes changed = first;
  ChangeFingerSize(changed, 3, 4.5);
  EXPECT_EQ(FingerSides(changed, 4.5).size(), sides);
  ChangeFingerSize(changed, 4.5, 3);
  for (int i = 0; i < first.Shape[0].Curve.PathCount(); ++i) {
    const TZelkOnePath &was = first.Shape[0].Curve.Path[i], &is = changed.Shape[0].Curve.Path[i];
    ASSERT_TRUE(is.Closed());
    for (int k = 0; k < was.SegmentCount(); ++k) {
      EXPECT_LT(Distance(was.Segment[k].EndNode, is.Segment[k].EndNode), 1e-9);
    }
  }
}

TEST(FingerSize, TabsGrowOutwardsAndSlotsTowardsTheNearerEdge) {
  const TZelkOnePath panel = PathThrough(TNodeSimpleArr{{0, 0},
                                                        {50, 0},
                                                        {100, 0},
                                                        {100, 60},
                                                        {60, 60},
                                                        {60, 63},
                                                        {40, 63},
                                                        {40, 60},
                                                        {0, 60},
                                                        {0, 0}});
  TZelkShapes shapes = Prepared({panel, Rectangle({20, 5}, {40, 8}), Rectangle({90, 20}, {93, 40}),
                                 Rectangle({50, 30}, {53, 33}), Rectangle({200, 0}, {220, 3})});
  ChangeFingerSize(shapes, 3, 5);
  const TRectDbl expected[] = {MakeRect({0, 0}, {100, 65}), MakeRect({20, 3}, {40, 8}),
                               MakeRect({90, 20}, {95, 40}), MakeRect({50, 30}, {53, 33}),
                               MakeRect({200, -1}, {220, 4})};
  for (int i = 0; i < 5; ++i) {
    const TRectDbl box = shapes.Shape[0].Curve.Path[i].BoundBox();
    EXPECT_LT(Distance({box.Left, box.Top}, {expected[i].Left, expected[i].Top}), 1e-9) << i;
    EXPECT_LT(Distance(box.Centre(), expected[i].Centre()), 1e-9) << i;
  }
  EXPECT_EQ(shapes.Shape[0].Curve.Path[0].SegmentCount(), 8);
}

TEST(FingerSize, ARowOfSlotsStaysInLineAlsoNearTheSidesOfItsPanel) {
  for (const double bottom : {20, 77}) {
    std::vector<TZelkOnePath> paths{Rectangle({0, 0}, {100, 100})};
    for (const double left : {5, 45, 85})
      paths.push_back(Rectangle({left, bottom}, {left + 10, bottom + 3}));
    TZelkShapes shapes = Prepared(paths);
    ChangeFingerSize(shapes, 3, 4);
    for (int i = 1; i <= 3; ++i) {
      EXPECT_NEAR(shapes.Shape[0].Curve.Path[i].BoundBox().Bottom, bottom == 20 ? 19 : 77, 1e-9);
    }
  }
}

TEST(FingerSize, LengthsWithinAHundredthCountTogetherAndTheShorterWinsATie) {
  const auto detected = [](double second) {
    return DetectFingerSize(
        Prepared({Rectangle({0, 0}, {3, 7}), Rectangle({20, 0}, {20 + second, 7})}));
  };
  EXPECT_EQ(detected(3.009), 3);
  EXPECT_EQ(detected(3.011), 7);
  EXPECT_EQ(DetectFingerSize(Prepared({TZelkOnePath::CreatePathCircle({}, 5)})), std::nullopt);
}

TEST(FingerSize, TheWindowReplacesTheSelectionOrLeavesIt) {
  ToolRun run;
  run.Do([] { ActiveDocument().ActiveLayer().CreateRectangle(0, 0, 20, 3).AddToSelection(); });
  run.Tool(60);
  EXPECT_EQ(run.Get("OldFingerSize"), "3.00");
  PerformSteps(run, "--set NewFingerSize=4 --press Apply --press Apply --press OK");
  EXPECT_EQ(run.Shapes().size(), 2u);  // a group and its curve
  run.Tool(60);
  EXPECT_EQ(run.Get("OldFingerSize"), "4.00");
  PerformSteps(run, "--set LeaveOriginal=1 --press OK");
  EXPECT_EQ(run.Shapes().size(), 4u);
  EXPECT_EQ(run.Messages(), std::vector<std::string>{});
}

}  // namespace

}  // namespace boxes
