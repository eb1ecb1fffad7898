/*
 * Follows letters from the selection to acrylic pieces, then to the holes and contours drawn for
 * them. PrepareAcrylicShapes sorts closed paths into pieces with their own holes and lines them
 * up, and AcrylicHolesIn fills those pieces with circles while reporting to a Progress that can
 * stop it. The later tests drive the window, where a list is made by its button or by Enter and is
 * worked out again from the current numbers before OK draws it.
 */
#include "letters/acrylic/LiquidAcrylic.h"

#include <gtest/gtest.h>

#include <QWidget>
#include <numbers>

#include "bridge/Selection.h"
#include "desk/FrontWindow.h"
#include "desk/Steps.h"
#include "desk/ToolRun.h"
#include "drawing/Drawing.h"
#include "drawing/files/Files.h"

namespace letters {

namespace {

TEST(LiquidAcrylic, AnIslandKeepsItsOwnHoleAndPiecesStandInAColumn) {
  TZelkShapes selection;
  TZelkOneCurve& curve = selection.Shape.emplace_back().Curve;
  // The squares nest in pairs: one of 200 with a hole of 160, then an island of 120 with a hole of
  // 80.
  for (const double half : {100, 80, 60, 40}) curve.AddPathRectangle({-half, -half}, {half, half});
  curve.AddPathRectangle({85, 0}, {95, 10});  // The smallest hole is one of the outer ring.
  curve.AddPathLine({0, 0}, {5, 5});
  const AcrylicPieces pieces = PrepareAcrylicShapes(selection, 0);
  EXPECT_EQ(pieces.openPaths, 1);
  ASSERT_EQ(pieces.shapes.ShapeCount(), 2);
  // Pieces are moved so that their right edges lie on 0, with 100 between them: the first ends at
  // 200 and the next starts at 300.
  EXPECT_EQ(pieces.shapes.Shape[0].BoundBox(), MakeRect({-200, 0}, {0, 200}));
  EXPECT_EQ(pieces.shapes.Shape[1].BoundBox(), MakeRect({-120, 300}, {0, 420}));
  EXPECT_EQ(NetArea(pieces.shapes), 200 * 200 - 160 * 160 - 100 + 120 * 120 - 80 * 80);
}

// Letters are drawn with strokes of 10 by 50, which cover 100 of each other.
TEST(LiquidAcrylic, StrokesThatOverlapAreOnePiece) {
  const auto path = [](const std::string& d, const std::string& look = "") {
    return "<path " + look + " d='" + d + "'/>";
  };
  const auto group = [](const std::string& look, const std::string& members) {
    return "<g " + look + ">" + members + "</g>";
  };
  const std::string bar = "M0 0H50V10H0Z", stem = "M20 0H30V50H20Z", dot = "M60 0H70V10H60Z";
  const std::string loop = "M0 30H50V0H0V50H10V10H40V20H0Z", plate = "M-9 -9H59V59H-9Z";
  const std::string red = "fill='red' ", line = "fill='none' stroke='red'";
  // The T is 500 + 500 - 100 = 900, and its plate of 68 by 68 = 4624 must not swallow it. The loop
  // crosses itself at the left, where 100 counts once: 1700 less a hole of 300 is 1400. The
  // slashed O is 1200 + 200 - 80 = 1320. The last four cases stay apart because look, colour,
  // grouping or a mere shared edge keeps them from being one piece.
  const struct {
    std::string what, letter;
    std::vector<int> areas;  // of the pieces, the smallest path first
  } cases[] = {
      {"a T and a dot", path(bar + stem + dot, red), {100, 900}},
      {"two letters, drawn in lines", group(line, path(bar + stem) + path(dot)), {100, 900}},
      {"on a plate of its colour", group(red, path(plate) + path(bar + stem)), {900, 4624}},
      {"a loop with an outline", path(loop, red + "stroke='blue'"), {1400}},
      {"a slashed O", path("M0 0H40V40H0ZM10 10V30H30V10ZM18 -5H22V45H18Z", red), {1320}},
      {"an L and its filled corner",
       group(red, path("M0 10H30V40H0Z") + path("M0 0H40V40H20V20H0Z")),
       {1600}},
      {"a letter and its outline", group("", path(bar, red) + path(bar, line)), {500, 500}},
      {"two colours", group("", path(bar, red) + path(stem, "fill='blue'")), {500, 500}},
      {"two shapes", path(bar, red) + path(stem, red), {500, 500}},
      {"side by side", group(red, path(bar) + path("M50 0H60V50H50Z")), {500, 500}}};
  ToolRun run;
  for (const auto& [what, letter, areas] : cases) {
    run.Do([&] {
      ReplaceDrawing(
          ReadSvg("<svg width='100mm' height='100mm' viewBox='0 0 100 100'>" + letter + "</svg>")
              .drawing);
    });
    PerformSteps(run, "--select all");
    // Reading the letters must neither change the drawing nor leave an undo step, so both are
    // compared afterwards.
    const auto before = std::pair(run.Shapes(), run.Steps());
    std::vector<int> came;
    run.Do([&] {
      TZelkShapes letters;
      // A failure here leaves the lambda but not the test. `came` then stays empty and the
      // comparison below fails too.
      ASSERT_TRUE(ReadAcrylicLetters(letters));
      for (const TZelkOneShape& piece : PrepareAcrylicShapes(letters, 0).shapes.Shape) {
        TZelkShapes one;
        one.AddShape(piece);
        came.push_back(static_cast<int>(std::round(NetArea(one))));
      }
    });
    EXPECT_EQ(came, areas) << what;
    EXPECT_EQ(std::pair(run.Shapes(), run.Steps()), before) << what;
  }
}

TEST(LiquidAcrylic, HolesNeitherOverlapNorBreakTheEdge) {
  ToolRun run;
  TZelkShapes selection;
  run.Do([&] {
    AddShapeFromCDR(selection,
                    ActiveDocument().ActiveLayer().CreateText(0, 0, "B8gW", "DejaVu Serif", 1700));
  });
  const TZelkShapes pieces = PrepareAcrylicShapes(selection, 0).shapes;
  const AcrylicHoleRows cases[] = {
      {.size = 10, .helpContour = 10},
      {.distance = 0, .size = 40, .helpContour = 0},
      {.distance = 4, .size = 8, .method = HolesMethod::kAdvancedContour},
      {.size = 35, .method = HolesMethod::kAdvancedContour}};
  for (const AcrylicHoleRows& rows : cases) {
    Progress unseen;
    const TZelkShapes holes = AcrylicHolesIn(pieces, rows, unseen).value();
    EXPECT_GT(holes.ShapeCount(), 30);
    TNodeSimpleArr earlier;
    for (const TZelkOneShape& hole : holes.Shape) {
      const TNodeSimple centre = hole.BoundBox().Centre();
      // A hole counts as inside when its centre lies in some piece and at least half its size from
      // the outline, give or take 1e-6.
      EXPECT_TRUE(std::ranges::any_of(pieces.Shape, [&](const TZelkOneShape& piece) {
        return piece.Curve.IsPointInsideCurve(centre) &&
               piece.Curve.DistanceToPoint(centre) > rows.size / 2 - 1e-6;
      }));
      for (const TNodeSimple other : earlier) ASSERT_GT(Distance(centre, other), rows.size - 0.001);
      earlier.push_back(centre);
    }
  }
}

TEST(LiquidAcrylic, HolesThatTouchAllStayWhereAFileHasRoundedThePiece) {
  const auto count = [](double side) {
    TZelkShapes pieces;
    pieces.Shape.emplace_back().Curve.AddPathRectangle({0, 0}, {side, side});
    Progress unseen;
    return AcrylicHolesIn(
               pieces, {.distance = 0, .size = 10, .method = HolesMethod::kAdvancedContour}, unseen)
        ->ShapeCount();
  };
  // Ten holes of 10 fill a side of 100 exactly. At 99.9998 they lack 0.0002, which must not cost a
  // hole.
  EXPECT_EQ(count(99.9998), count(100));
}

TEST(LiquidAcrylic, TheDotOfALetterGetsAHoleWhereAStrokeWouldGetSome) {
  const auto count = [](double width, HolesMethod method) {
    TZelkShapes pieces;
    pieces.Shape.emplace_back().Curve.AddPathCircle({}, width / 2);
    Progress unseen;
    return AcrylicHolesIn(pieces, {.distance = 10, .size = 4, .helpContour = 5, .method = method},
                          unseen)
        ->ShapeCount();
  };
  for (const HolesMethod method : {HolesMethod::kCenterLine, HolesMethod::kAdvancedContour}) {
    // The dot of 20 has room for one hole of 4, and the dot of 3 is narrower than the hole itself.
    // In the dot of 9 a help contour of 5 from both sides leaves nothing to place a hole on.
    EXPECT_EQ(count(20, method), 1);
    EXPECT_EQ(count(3, method), 0);
  }
  EXPECT_EQ(count(9, HolesMethod::kCenterLine), 0) << "The help contour leaves nothing.";
}

TEST(LiquidAcrylic, TheBarMovesAndStopWorksWithinOnePiece) {
  TZelkShapes pieces;
  pieces.Shape.emplace_back().Curve.AddPathRectangle({0, 0}, {400, 300});
  const AcrylicHoleRows rows{.distance = 2, .size = 0.5, .method = HolesMethod::kAdvancedContour};
  for (const int stopAt : {5, 40}) {  // among the rings, and among the circles
    int shown = 0;
    // The callback notes the percentage and returns false to stop. `shown` can equal `stopAt` only
    // if the bar does not jump past that number and is not called again after the stop.
    Progress progress([&](int percent) { return (shown = percent) < stopAt; });
    EXPECT_FALSE(AcrylicHolesIn(pieces, rows, progress));
    EXPECT_EQ(shown, stopAt);
  }
}

TEST(LiquidAcrylic, TheWindowTellsWhatTheCastTakesAndDrawsEachListAsAGroup) {
  ToolRun run;
  run.Do([] {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    IVGShapeRange(
        {layer.CreateRectangle(0, 0, 400, 300), layer.CreateRectangle(100, 100, 300, 200)})
        .Combine()
        .AddToSelection();
  });
  PerformSteps(run,
               "--tool 58 --set MaterialDepth=5 --set MaterialDensityValue=1.2 --press 'Create "
               "inside' --press Clear "
               "--set ContourOutDistance=50 --press 'Create outside' --set ContourOutDistance=10 "
               "--press 'Create outside'");
  // The ring measures 1400 + 600 = 2000 round, and 120000 - 20000 = 100000 in area. At a depth of
  // 5 that is 500 mL, and at 1.2 it weighs 600 g. The total adds just the last outside contour,
  // 1480 + 520 = 2000: the inside one was cleared and the one at 50 replaced.
  EXPECT_EQ(run.Table("PList"),
            (std::vector<std::string>{"Perimeter\t2000 mm\tTotal 4000 mm", "Area\t100000 mm2\t",
                                      "Volume\t500 mL\t", "Mass\t600 g\t"}));
  PerformSteps(run,
               "--set PageControl1=Units --set perimeterUnits=M --set massUnits=kg --press OK");
  run.Do([] {
    EXPECT_EQ(ActiveDocument().ActiveLayer().Shapes().Count(), 3);
    EXPECT_EQ(ActiveDocument().Selection().Box(), MakeRect({-410, -10}, {10, 310}));
  });
  PerformSteps(run, "--undo 1 --tool 58");
  EXPECT_EQ(run.Get("PList[1,2]") + ' ' + run.Get("PList[4,2]"), "2.00 M 0.600 kg");
  PerformSteps(run, "--press 'Create outside' --set ContourOutDistance=0.03 --key Return");
  // The distance is now read in metres, so 0.03 moves the contour out by 30 mm.
  run.Do([] { EXPECT_EQ(ActiveDocument().Selection().Box(), MakeRect({-430, -30}, {30, 330})); });
}

TEST(LiquidAcrylic, EnterAfterANumberShowsItsResultAndOkNeverDrawsAnOlderOne) {
  ToolRun run;
  run.Do([] { ActiveDocument().ActiveLayer().CreateRectangle(0, 0, 400, 300).AddToSelection(); });
  run.Tool(58);
  run.Do([] { FrontWindow()->findChild<QWidget*>("ContourInDistance")->setFocus(); });
  for (const char* key : {"Ctrl+A", "9", "Return"}) run.Key(key);
  // The contour 9 inside is 382 by 282, so 1328 is added to the 1400 of the piece.
  EXPECT_EQ(run.Get("PList[1,3]"), "Total 2728 mm");
  PerformSteps(run, "--set HolesSize=100 --press 'Create holes' --set HolesSize=500 --press OK");
  EXPECT_EQ(run.Messages(),
            std::vector<std::string>{"error: Nothing fits with these numbers: make them smaller."});
  // The one step is the rectangle. The holes of 100 made earlier must not be drawn in place of
  // those of 500 that failed.
  EXPECT_EQ(run.Steps().size(), 1u);
  PerformSteps(run,
               "--set ContourOutRound=1 --press 'Create outside' --set ContourOutRound=0 "
               "--set HolesSize=50 --set ContourInDistance=30 --set ContourInRound=1 --press OK");
  // OK uses the latest numbers for the lists made before: holes of 50, an inside contour of 400 -
  // 2 * 30 = 340, and an outside one with four nodes, since its rounding was switched off again.
  run.Do([] {
    const IVGShapeRange drawn = ActiveDocument().ActiveLayer().Shapes();
    ASSERT_EQ(drawn.Count(), 5);
    EXPECT_EQ(drawn.Shape(1).Members().Shape(1).Box().Width(), 50);
    EXPECT_EQ(drawn.Shape(2).Box().Width(), 340);
    EXPECT_EQ(drawn.Shape(3).Members().Shape(1).Curve().SubPaths()(1).Nodes().Count(), 4);
  });
}

TEST(LiquidAcrylic, RoundContoursStayRoundWhenOthersAreToBeRound) {
  ToolRun run;
  run.Do([] { ActiveDocument().ActiveLayer().CreateRectangle(0, 0, 400, 300).AddToSelection(); });
  PerformSteps(run,
               "--tool 58 --set ContourOutRound=1 --press 'Create outside' --set ContourInRound=1 "
               "--set ContourOutDistance=50 --press OK");
  run.Do([] {
    const IVGShape contour = ActiveDocument().ActiveLayer().Shapes().Shape(1).Members().Shape(1);
    // Round corners add one full circle of radius 50 to the 1400. Sharp ones would give 1800, so
    // this shows that rounding the inside contour left the outside one round.
    EXPECT_NEAR(contour.Curve().Length(), 1400 + 2 * std::numbers::pi * 50, 0.1);
  });
}

}  // namespace

}  // namespace letters
