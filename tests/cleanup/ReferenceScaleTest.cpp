#include <gtest/gtest.h>

#include "desk/ToolRun.h"
#include "host/IVGDocument.h"

namespace cleanup {

namespace {

TEST(ReferenceScale, BringsADrawnLengthToItsRealOne) {
  ToolRun run;
  run.Do([] {
    ActiveDocument().ActiveLayer().CreateRectangle(10, 10, 20, 20);
    ActiveDocument().ActiveLayer().CreateRectangle(30, 10, 50, 20);
  });
  run.Tool(48);
  run.Press("Apply");  // nothing was measured yet
  EXPECT_TRUE(run.Messages().empty());
  run.Set("OUnits", "inch");
  run.Set("Original size", "1");
  run.Set("New size", "50.8");
  EXPECT_EQ(run.Get("RScale"), "200.00");
  run.Set("OUnits", "mm");
  EXPECT_EQ(run.Get("Original size"), "25.40");
  EXPECT_EQ(run.Get("RScale"), "200.00");
  run.Press("Apply");
  EXPECT_EQ(run.Messages(), std::vector<std::string>{"error: Select shapes."});

  run.Select("all");
  const std::vector<std::string> before = run.Shapes();
  run.Press("Apply");
  run.Do([] { EXPECT_EQ(ActiveDocument().Selection().Box(), (TRectDbl{-10, 25, 70, 5})); });
  run.Undo();
  EXPECT_EQ(run.Shapes(), before);

  IVGShape broad;
  run.Do([&] {
    const IVGShapeRange shapes = ActiveDocument().Selection();
    shapes.Shape(1).Fill().SetColor({});
    broad = shapes.Shape(2);
    broad.Outline().SetWidth(3);
    IVGShapeRange({shapes.Group(), broad}).Select();
  });
  run.Press("Apply");
  run.Do([&] { EXPECT_EQ(broad.Outline().Width(), 6); });
  run.Set("Original size", "50.8");
  run.Press("Apply");  // This changes nothing, so it is no step.
  run.Undo();
  run.Do([&] { EXPECT_EQ(broad.Outline().Width(), 3); });
}

}  // namespace

}  // namespace cleanup
