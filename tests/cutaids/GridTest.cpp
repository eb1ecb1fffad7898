#include "cutaids/Grid.h"

#include <gtest/gtest.h>

#include "curves/CurveText.h"
#include "desk/ToolRun.h"
#include "host/IVGDocument.h"

namespace cutaids {

namespace {

TEST(Grid, DrawsEveryEdgeOnceToAndFro) {
  const TZelkOneCurve lines =
      GridLines({.cellWidth = 30, .cellHeight = 20, .columns = 2, .rows = 1, .overcut = 2});
  EXPECT_EQ(TextOf(lines),
            "M -2 0 L 62 0 M 62 20 L -2 20 "
            "M 0 -2 L 0 22 M 30 22 L 30 -2 M 60 -2 L 60 22");
}

TEST(Grid, IsOneRedHairlineAndOneUndoStep) {
  ToolRun run;
  run.Tool(26);
  run.Set("Units", "cm");
  run.Set("Cell width", "3");
  run.Set("Column count", "2");
  run.Press("OK");
  EXPECT_EQ(run.Steps(), std::vector<std::string>{"Zelk Create grid"});
  run.Do([] {
    const IVGShapeRange drawn = ActiveDocument().ActiveLayer().Shapes();
    ASSERT_EQ(drawn.Count(), 1);
    EXPECT_EQ(drawn.Box(), (TRectDbl{0, 500, 60, 0}));
    EXPECT_EQ(drawn.Shape(1).Outline().Color(), IVGColor::Rgb(255, 0, 0));
    EXPECT_EQ(drawn.Shape(1).Outline().Width(), 1e-9);
  });
  run.Undo();
  EXPECT_TRUE(run.Shapes().empty());
}

}  // namespace

}  // namespace cutaids
