#include "base/Clock.h"
#include "cad/CadTest.h"
#include "cad/LabelPoint.h"
#include "curves/ModelData.h"

namespace cad {

namespace {

using Numbering = CadTest;

TEST(LabelPoint, LiesWhereTheMaterialIsRoomiest) {
  const std::pair<std::string, double> cases[] = {
      {kSquare + kHole, 28},
      {kLetterL, 22},
      {"M 0 0 L 5 0 L 5 3000 L 0 3000 Z", 2.4},
      {kSquare + " M 4.5 4.5 L 99 4.5 L 99 99 L 4.5 99 Z", 1},  // No coarse sample meets it.
  };
  for (const auto& [curve, room] : cases) {
    for (const LabelQuality quality : {LabelQuality::kHigh, LabelQuality::kMiddle}) {
      TZelkOneShape shape;
      shape.Curve = ModelOf(CurveOf(curve));
      const TNodeSimple point = FindLabelPointInside(shape, quality);
      EXPECT_TRUE(shape.Curve.IsPointInsideCurve(point)) << curve;
      EXPECT_GT(shape.Curve.DistanceToPoint(point), room) << curve;
    }
  }
}

TEST_F(Numbering, TextKeepsItsGapFromTheShape) {
  Draw("M 0 0 L 100 30 L 20 100 Z");
  const auto boxWith = [&](const std::string& steps) {
    Perform("--tool 43:37 " + steps + " --press OK");
    const TRectDbl box = BoxOfCaption("1");
    run.Undo();
    return box;
  };
  const TRectDbl right = boxWith("--set Position=Right");
  ExpectNear(TNodeSimple{right.Left, right.Centre().Y}, {105, 30});
  const TRectDbl inside = boxWith("--set Position=Right-Top");
  ExpectNear(TNodeSimple{inside.Right, inside.Top}, {95, 95});
  const TRectDbl outside = boxWith("--set Direction=Outside");
  ExpectNear(TNodeSimple{outside.Left, outside.Bottom}, {105, 105});
  ExpectNear(boxWith("--set 'Direction=On curve'").Centre(), {100, 100});
}

TEST_F(Numbering, CountsInTheOrderOfTheSelectionAndGroups) {
  Draw(kSquare);
  Draw("M 200 0 L 300 0");
  SetClock([] { return LocalTime{2031, 2, 3, 4, 5, 6}; });
  Perform(
      "--tool 43:37 --set NumStart=-1 --set NumPrefix=A --set NumSuffix=- --set CaptionDate=1 "
      "--set CaptionTime=1 --set NumGroup=1 --press OK");
  SetClock({});
  ExpectNear(BoxOfCaption("A-1-   03.02.31   04:05:06").Centre(), {250, 0});
  ExpectNear(BoxOfCaption("A0-   03.02.31   04:05:06").Centre(), {50, 50});
  EXPECT_EQ(Curves().size(), 2u);
}

TEST_F(Numbering, AGroupedNumberIsSeenAndHidesNothing) {
  const auto draw = [&](const std::string& curve, const std::string& name) {
    Draw(curve, name);
    run.Do([] { ActiveDocument().Selection().Shape(1).Fill().SetColor(IVGColor()); });
  };
  draw(kSquare, "plate");
  draw("M 40 0 L 100 0 L 100 100 L 40 100 Z", "letter");
  draw("M 101 0 L 200 0 L 200 100 L 101 100 Z", "neighbour");
  Perform("--select plate --tool 43:37 --set Position=Center --set NumGroup=1 --press OK");
  EXPECT_EQ(Stack(), "neighbour letter  plate ");
  EXPECT_LT(BoxOfCaption("1").Right, 40);
  Perform("--undo 1 --select letter --tool 43:37 --set Position=Right --press OK");
  EXPECT_EQ(Stack(), " letter neighbour plate ");
  Perform("--undo 1 --select none");
  Draw("M 50 10 L 60 10 L 60 20 Z", "drill");
  Perform("--select letter --tool 43:37 --press OK");
  EXPECT_EQ(Stack(), "drill neighbour  letter plate ");
}

TEST_F(Numbering, CutLinesComeInFrontOfThePrintThatHidesTheirNumbers) {
  Draw(kSquare, "first");
  Draw("M 100 0 L 200 0 L 200 100 L 100 100 Z", "second");
  Draw("M -5 -5 L 205 -5 L 205 105 L -5 105 Z", "sheet");
  Draw("M -2 -2 L 302 -2 L 302 102 L -2 102 Z", "print");
  run.Do([] { ActiveDocument().Selection().Shape(1).Fill().SetColor(IVGColor()); });
  // The number lies beside the sheet.
  Perform("--select second --tool 43:37 --set Position=Right --set NumGroup=1 --press OK");
  EXPECT_EQ(Stack(), "sheet  second print first ");
  run.Undo();
  for (const std::string order : {"first,second", "second,first"}) {
    Perform("--select " + order + " --tool 43:37 --set 'Position=Inside shape' --press OK");
    EXPECT_EQ(Stack(), "sheet  second  first print ");
    run.Undo();
  }
  // The print has a number of its own there.
  Perform("--select first,second,print --tool 43:37 --press OK");
  EXPECT_EQ(Stack(), " print sheet  second  first ");
  run.Undo();
  // A sheet with a broader line is printed.
  run.Do([] { ActiveDocument().ActiveLayer().Shapes().Shape(2).Outline().SetWidth(0.9); });
  Perform("--select first,second --tool 43:37 --press OK");
  EXPECT_EQ(Stack(), " second  first print sheet ");
  run.Undo();
  run.Do([] {  // A broad frame would hide the edge of the print.
    for (const IVGShape& shape : ActiveDocument().ActiveLayer().Shapes())
      shape.Outline().SetWidth(9);
  });
  Perform("--select first --tool 43:37 --press OK");
  EXPECT_EQ(Stack(), "print sheet second  first ");
}

}  // namespace

}  // namespace cad
