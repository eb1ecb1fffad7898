#include "cleanup/CleanupTest.h"

namespace cleanup {

namespace {

using Replace = CleanupTest;

TEST_F(Replace, PutsTurnedCopiesOfTheMasterInPlace) {
  DrawRectangle("m", 0, 0, 20, 4);
  Perform("--tool 47 --press SpeedButton2 --press Close --tool 47");
  DrawRectangle("s", 45, 45, 55, 55);
  With("s", [](IVGShape shape) { shape.Rotate(90); });
  const Texts shapes = run.Shapes();
  Perform("--set PreserveAngle=1 --press SpeedButton3");
  EXPECT_EQ(Selected(), "mm");
  ExpectNear(BoxOf(Curves().at(0)), {48, 60, 52, 40});
  ExpectNear(BoxOf(Curves().at(1)), {0, 4, 20, 0});
  run.Press("UndoButton");
  EXPECT_EQ(run.Shapes(), shapes);

  With("m", [](IVGShape shape) { shape.Delete(); });
  run.Press("SpeedButton3");
  EXPECT_EQ(run.Messages(), Texts{"error: Set master-shape."});
}

TEST_F(Replace, ACopyTakesThePlaceOfTheShapeInItsGroup) {
  DrawRectangle("plate", 0, 0, 100, 100);
  DrawRectangle("mark", 10, 10, 20, 20);
  DrawRectangle("label", 15, 15, 50, 50);
  run.Command("Group");
  Perform("--select none");
  DrawRectangle("x", 200, 0, 210, 10);
  Perform("--tool 47 --press SpeedButton2 --select mark --press SpeedButton3");
  EXPECT_EQ(Stack(), "x label x plate ");
  // The master's own layer may choose the tool.
  run.Do([] {
    const IVGShape master = ActiveDocument().ActiveLayer().Shapes().Shape(1);
    master.MoveToLayer(ActiveDocument().ActivePage().EnsureLayer("Drill"));
  });
  Perform("--select label --press SpeedButton3");
  run.Do([] { EXPECT_EQ(ActiveDocument().ActivePage().Layers()(1).Shapes().Count(), 2); });
}

TEST_F(Replace, ACopyStaysOnThePageOfTheShapeThatItReplaces) {
  DrawRectangle("m", 0, 0, 20, 4);
  run.Do([] { ActiveDocument().InsertPage(ActiveDocument().ActivePage(), 200, 200); });
  Perform("--tool 47 --press SpeedButton2 --page 2 --select none");
  DrawRectangle("s", 45, 45, 55, 55);
  run.Press("SpeedButton3");
  ExpectNear(Box("m"), {40, 52, 60, 48});
}

TEST_F(Replace, SwapsTwoMastersWithoutLosingOne) {
  DrawRectangle("a", 0, 0, 10, 10);
  DrawRectangle("b", 100, 0, 120, 10);
  Perform("--tool 47 --set MethodPage=#2 --press SpeedButton4 --select a --press SpeedButton1");
  EXPECT_EQ(run.Messages(), Texts{"error: Shapes count must be equal"});
  Perform("--select b,a --press SpeedButton1");
  ExpectNear(Box("a"), {105, 10, 115, 0});
  ExpectNear(Box("b"), {-5, 10, 15, 0});
  EXPECT_EQ(run.Steps().front(), "Replace");
}

}  // namespace

}  // namespace cleanup
