#include <gtest/gtest.h>

#include <QAbstractButton>
#include <QApplication>

#include "bridge/Selection.h"
#include "cutaids/weeding/AutoWeeding.h"
#include "desk/Steps.h"
#include "desk/ToolRun.h"

namespace cutaids {

namespace {

TZelkShapes Squares(const TNodeSimpleArr& corners, bool oneCurve) {
  TZelkShapes shapes;
  for (const TNodeSimple corner : corners) {
    if (!oneCurve || shapes.Shape.empty()) shapes.Shape.emplace_back();
    shapes.Shape.back().Curve.AddPathRectangle(corner, corner + TNodeSimple{12, 10});
  }
  shapes.ApproximateShapes();
  return shapes;
}

std::string Text(const TZelkOneShape& shape) {
  std::string text;
  for (const TZelkOnePath& path : shape.Curve.Path) {
    const TNodeSimple start = path.Segment.front().StartNode, end = path.Segment.back().EndNode;
    text += QString::asprintf("%g,%g>%g,%g ", start.X, start.Y, end.X, end.Y).toStdString();
  }
  return text;
}

TEST(Weeding, LinesRunFromNeighbourToNeighbourAndOutToTheFrame) {
  const struct {
    TNodeSimpleArr corners;
    bool oneCurve;
    WeedingSettings settings;
    const char* lines;
  } cases[] = {
      {{{0, 0}, {20, 2}}, true, {.WeedGap = 5}, "12.01,5>19.99,7 32.01,7>36.99,7 -0.02,5>-4.98,5 "},
      {{{0, 0}, {0, 20}}, true, {.WeedGap = 5}, "6,10.01>6,19.99 6,30.01>6,34.99 6,-0.02>6,-4.98 "},
      {{{0, 0}, {20, 2}}, false, {}, "12.01,5>20,5 "},
      {{{0, 30}, {20, 0}, {20, 4}}, false, {}, "12.01,35>31.99,35 19.98,5>0.02,5 19.98,9>0.02,9 "},
      {{{0, 0}, {20, 0}}, true, {.WeedGap = 4, .WeedShorten = 2}, "14.01,5>17.99,5 "},
  };
  for (const auto& one : cases) {
    EXPECT_EQ(Text(BuildWeedingLines(Squares(one.corners, one.oneCurve), one.settings).Shape[0]),
              one.lines);
  }
}

TEST(Weeding, SeparatorsFrameAndBoxes) {
  const TZelkShapes squares = Squares({{0, 0}, {20, 0}, {0, 30}}, false);
  const TZelkShapes lines = BuildWeedingLines(
      squares, {.WeedGap = 1, .WeedSeparators = Separators::kBoth, .WeedBoundBox = true});
  ASSERT_EQ(lines.ShapeCount(), 3);
  EXPECT_EQ(lines.Shape[1].BoundBox(), MakeRect({-1, -1}, {33, 41}));
  EXPECT_EQ(Text(lines.Shape[2]), "-1,20>33,20 16,-1>16,41 ");

  const TZelkShapes touching = Squares({{0, 0}, {12.00001, 0}}, false);
  EXPECT_EQ(BuildWeedingLines(touching, {.WeedSeparators = Separators::kBoth}).ShapeCount(), 1);

  const TZelkOneCurve boxes =
      BuildWeedingBoxes(squares, {.BoxGrowWidth = 4, .BoxGrowHeight = 1}).Shape[0].Curve;
  ASSERT_EQ(boxes.PathCount(), 2);
  EXPECT_EQ(boxes.Path[0].BoundBox(), MakeRect({-4, -1}, {36, 11}));
}

TEST(Weeding, NoLineEntersALetter) {
  ToolRun run;
  TZelkShapes source;
  run.Do([&] {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    AddShapeFromCDR(source,
                    layer.CreateText(0, 0, "Fjord & Co\rAVATAR ©8%\rwavy jig", "DejaVu Sans", 200));
    AddShapeFromCDR(source, layer.CreateText(600, 0, "S\ri\rg\rn", "DejaVu Serif", 200));
    for (int i = 0; i < 6; ++i) {  // These overlap.
      AddShapeFromCDR(source, layer.CreateText(i * 33, 90 + i % 2 * 7, std::string(1, "MOWBEH"[i]),
                                               "DejaVu Sans", 200));
    }
  });
  const TZelkShapes result =
      BuildWeedingLines(source, {.WeedGap = 5, .WeedSeparators = Separators::kBoth});
  EXPECT_GT(result.Shape[0].Curve.PathCount(), 35);
  for (const TZelkOneShape& lines : result.Shape) {
    for (const TZelkOnePath& line : lines.Curve.Path) {
      for (double along = 0.05; along < line.Length() - 0.05; along += 0.5) {
        const TNodeSimple point = line.GetPointPositionAt_New(along);
        for (const TZelkOneShape& letters : source.Shape) {
          ASSERT_FALSE(letters.Curve.IsPointInsideCurve(point)) << point.X << ',' << point.Y;
        }
      }
    }
  }
}

TEST(Weeding, LinesRunOnAPlateButNotInALetterThatADotOverlaps) {
  const auto linesFromDot = [](TNodeSimple corner) {
    TZelkShapes source = Squares({corner}, false);
    source.Shape.emplace_back().Curve.AddPolyLineFromNodesArray(
        TNodeSimpleArr{{0, 0}, {100, 0}, {0, 100}, {0, 0}});
    source.ApproximateShapes();
    return Text(BuildWeedingLines(source, {}).Shape[0]);
  };
  EXPECT_NE(linesFromDot({20, 15}).find("19.98,20>"), std::string::npos);
  EXPECT_EQ(linesFromDot({75, 15}).find("74.98,20>"), std::string::npos);
}

TEST(Weeding, EachModeCutsItsLinesAtTheShapes) {
  const struct {
    const char* steps;
    int pieces;
    double length;
  } cases[] = {
      {"--click 5,50 --press Button2", 2, 2},
      {"--click 50,5 --press Button3", 2, 2},
      {"--click 50,50 --press Button4", 1, 60},
      {"--click 5,50 --press Button4", 3, 62},
      {"--click 50,50 --press Button5", 2, 40},
      {"--click 5,50 --press Button6", 3, 62},
      {"--drag 5,5,5,9 --drag -10,40,110,120 --press Button7", 5, 10 + 10 + 120 + 121 + 121},
      {"--drag 0,10,5,50 --press Button8", 6, 6},
      {"--drag -95,0,-45,5 --press Button9", 5, 102 + 4},
      {"--drag 10,10,60,60 --press Button10", 8, 8},
  };
  for (const auto& one : cases) {
    ToolRun run;
    run.Do([] {  // a square ring
      const IVGLayer layer = ActiveDocument().ActiveLayer();
      IVGShapeRange({layer.CreateRectangle(0, 0, 100, 100), layer.CreateRectangle(20, 20, 80, 80)})
          .Combine()
          .AddToSelection();
    });
    PerformSteps(run, std::string("--tool 6 ") + one.steps + " --select all --press Button11");
    run.Do([&] {
      ASSERT_EQ(ActiveDocument().Selection().Count(), 1) << one.steps;
      const IVGShape lines = ActiveDocument().Selection().Shape(1);
      EXPECT_EQ(lines.Outline().Color().Hex(), "#ff0000");
      EXPECT_EQ(lines.Curve().SubPaths().Count(), one.pieces) << one.steps;
      EXPECT_NEAR(lines.Curve().Length(), one.length, 1e-6) << one.steps;
    });
  }
}

TEST(Weeding, ApplyResultTakesWhatAPersonHasChangedLast) {
  ToolRun run;
  run.Do([] {
    const IVGShape square = ActiveDocument().ActiveLayer().CreateRectangle(0, 0, 100, 100);
    square.ConvertToCurves();
    square.AddToSelection();
  });
  PerformSteps(run, "--tool 6 --press Button1 --set WLA_gap=7 --press WLA_Apply");
  run.Do([] { QApplication::activeModalWidget()->findChild<QAbstractButton*>("WLA_BB")->click(); });
  run.Press("Apply result");
  run.Do([] { EXPECT_EQ(ActiveDocument().Selection().Box().Width(), 114); });
}

}  // namespace

}  // namespace cutaids
