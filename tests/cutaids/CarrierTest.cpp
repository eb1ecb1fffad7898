#include "cutaids/Carrier.h"

#include <gtest/gtest.h>

#include <QApplication>

#include "desk/Steps.h"
#include "desk/ToolRun.h"
#include "host/IVGDocument.h"
#include "ui/NumberEdit.h"

namespace cutaids {

namespace {

TEST(Carrier, MergedBoxesLeaveNoneThatOverlaps) {
  // The second reaches the first only when it has taken in the third.
  const auto chained = CarrierBoxes(
      {MakeRect({0, 0}, {10, 10}), MakeRect({20, 0}, {30, 30}), MakeRect({5, 20}, {25, 30})}, {});
  EXPECT_EQ(std::ranges::count_if(chained, [](const auto& box) { return !box; }), 2);
  EXPECT_EQ(chained[1], MakeRect({0, 0}, {30, 30}));

  const std::vector<TRectDbl> pair{MakeRect({0, 0}, {10, 10}), MakeRect({13, 0}, {20, 10})};
  const auto merged = [&](double width) {
    return !CarrierBoxes(pair, {.method = CarrierMethod::kFrame, .frameWidth = width})[1];
  };
  EXPECT_TRUE(merged(2));
  EXPECT_FALSE(merged(1));

  const std::vector<TRectDbl> touching{MakeRect({0, 0}, {20, 10}), MakeRect({20.8, 0}, {30, 10})};
  EXPECT_FALSE(CarrierBoxes(touching, {.offset = {0.4, 0.4, 0.4, 0.4}})[1]);
}

TEST(Carrier, EachMethodIsGroupedWithItsShape) {
  const struct {
    const char* steps;
    TRectDbl box;
    double length;
  } cases[] = {
      {"--set FGapX=5 --set FGapY=2", {-15, 12, 15, -12}, 108},
      {"--set 'PageControl1=Method 2' --set FGapLeft=4 --set RemoveInters=0 --set StrokesLeft=3",
       {-14, 10, 10, -10},
       91},
      {"--set FMethod=Corners --set FSize=3", {-10, 10, 10, -10}, 24},
      {"--set FMethod=Frame --set FFrameWidth=2", {-12, 12, 12, -12}, 176},
  };
  for (const auto& one : cases) {
    ToolRun run;
    run.Do([] { ActiveDocument().ActiveLayer().CreateEllipse(0, 0, 10).AddToSelection(); });
    PerformSteps(run, std::string("--tool 38 ") + one.steps + " --press OK");
    run.Do([&] {
      const IVGShapeRange members = ActiveDocument().Selection().Shape(1).Members();
      ASSERT_EQ(members.Count(), 2);
      EXPECT_EQ(members.Shape(1).Box(), one.box) << one.steps;
      EXPECT_NEAR(members.Shape(1).DisplayCurve().Length(), one.length, 1e-9) << one.steps;
    });
  }
}

TEST(Carrier, LeavesItsShapeBehindWhatLiesOnIt) {
  ToolRun run;
  run.Do([] {
    ActiveDocument().ActiveLayer().CreateRectangle(0, 0, 20, 20).AddToSelection();
    ActiveDocument().ActiveLayer().CreateRectangle(5, 5, 15, 15).SetName("letter");
  });
  PerformSteps(run, "--tool 38 --press OK");
  run.Do([] {
    const IVGShapeRange shapes = ActiveDocument().SelectableShapes();
    EXPECT_EQ(shapes.Shape(1).Name(), "letter");
    EXPECT_EQ(shapes.Shape(2).Members().Count(), 2);
  });
}

TEST(Carrier, ATypedStrokeCounts) {
  ToolRun run;
  run.Do([] { ActiveDocument().ActiveLayer().CreateRectangle(0, 0, 10, 10).AddToSelection(); });
  run.Tool(38);
  run.Do([] {
    QApplication::activeModalWidget()->findChild<TZelkSpinEdit*>("StrokesLeft")->stepBy(3);
  });
  EXPECT_EQ(run.Get("Strokes") + run.Get("RemoveInters"), "10");
  run.Press("OK");
}

}  // namespace

}  // namespace cutaids
