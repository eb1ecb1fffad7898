/*
 * Drives the rectangle nesting mostly as a user would: boxes are drawn, the tool window is opened
 * and filled in, a button is pressed, and the document is read back. Boxes finds shapes by name,
 * and ExpectAt compares corner and size. Two cases call NestRectangles directly within the run, to
 * give exact options or a Progress that refuses to go on.
 */
#include "nesting/rectangles/RectNesting.h"

#include <gtest/gtest.h>

#include "base/IniFile.h"
#include "host/IVGDocument.h"
#include "nesting/Windows.h"

namespace nesting {

namespace {

using Texts = std::vector<std::string>;

// The unit is set before the sizes, so that the numbers typed after it stand for millimetres.
void OpenInMillimetres(ToolRun& run, const char* width, const char* height, const char* distance) {
  run.Tool(10);
  run.Set("enUnits", "mm");
  run.Set("Media_Width", width);
  run.Set("Media_Height", height);
  run.Set("BinDistance", distance);
}

// Each pair of numbers is compared as a point, so one distance covers both of its values.
void ExpectAt(const TRectDbl& box, TNodeSimple corner, TNodeSimple size) {
  EXPECT_LT(Distance({box.Left, box.Bottom}, corner), 1e-6) << box.Left << ", " << box.Bottom;
  EXPECT_LT(Distance({box.Width(), box.Height()}, size), 1e-6);
}

// The fit leaves no slack: 199.8 + 0.4 + 199.8 is exactly 400, and one of the boxes has to be
// turned.
TEST(RectNesting, TheFirstRunUsesWhatWasTypedAndFillsASheetToItsEdges) {
  ToolRun run;
  DrawBoxes(run, {{600, 199.8}, {199.8, 600}});
  OpenInMillimetres(run, "600", "400", "0.4");
  run.Set("Media_OutLine", "1");
  run.Press("OK");
  EXPECT_EQ(run.Messages(), Texts{});
  EXPECT_EQ(run.Steps().front(), "Zelk Rectangle nesting");
  auto boxes = Boxes(run);
  ExpectAt(boxes[""], {-720, 0}, {600, 400});
  // Either box may end up below, so they are sorted by their bottom edge. The two names refer to
  // entries of boxes and need it to stay alive.
  const auto [lower, upper] = std::minmax(boxes["box1"], boxes["box2"],
                                          [](auto& a, auto& b) { return a.Bottom < b.Bottom; });
  ExpectAt(lower, {-720, 0}, {600, 199.8});
  ExpectAt(upper, {-720, 200.2}, {600, 199.8});
}

TEST(RectNesting, ThirdsOfASheetNeedOneSheet) {
  ToolRun run;
  // Three such boxes add up to 2000.003, so an excess of 0.003 must still pass as fitting.
  const TNodeSimple third{2000.0 / 3 + 0.001, 1000.002};  // as drawn in points
  DrawBoxes(run, {third, third, third});
  run.Do([] {
    Progress unseen;
    NestRectangles({.SheetWidth = 2000, .BinDistance = 0}, unseen);
    const TRectDbl all = ActiveDocument().Selection().Box();
    EXPECT_LT(Distance({all.Width(), all.Height()}, {2000, 1000}), 0.01);
  });
}

TEST(RectNesting, SquareSheetsStandInARowAndWideOnesInAColumn) {
  // Each sheet holds one box: beside the 100 wide one, a width of 150 leaves 50, too little for
  // 90. The second sheet follows after a fifth of the sheet size, at 120 to the left in a row or
  // 120 up in a column.
  for (const auto& [width, second] :
       {std::pair{"100", TNodeSimple{-240, 0}}, std::pair{"150", TNodeSimple{-180, 120}}}) {
    ToolRun run;
    DrawBoxes(run, {{100, 100}, {90, 90}});
    OpenInMillimetres(run, width, "100", "0");
    run.Set("Iterations", "1");
    run.Press("OK");
    auto boxes = Boxes(run);
    ExpectAt(boxes["box2"], second, {90, 90});
  }
}

TEST(RectNesting, WhatFitsNowhereStaysAndIsNamed) {
  ToolRun run;
  DrawBoxes(run, {{700, 50}, {50, 500}, {100, 100}});
  auto before = Boxes(run);
  OpenInMillimetres(run, "600", "400", "5");
  // Without this the second box would fit when turned, as 500 by 50.
  run.Set("BinFixAngle", "1");
  run.Press("OK");
  const Texts messages = run.Messages();
  ASSERT_EQ(messages.size(), 1u);
  EXPECT_TRUE(messages[0].starts_with("warning: Shapes does not fit sheet size: 2 !"));
  auto after = Boxes(run);
  EXPECT_EQ(after["box1"], before["box1"]);
  EXPECT_EQ(after["box2"], before["box2"]);
  ExpectAt(after["box3"], {-726, 0}, {100, 100});  // The sheet lies left of what stays.
  // The boxes that stayed are left selected, so the user can find them.
  run.Do([] { EXPECT_EQ(ActiveDocument().Selection().Count(), 2); });
}

TEST(RectNesting, PresetsAreKeptAndRunWithoutTheUser) {
  ToolRun run;
  run.Tool(10);
  EXPECT_EQ(run.Messages(), Texts{"error: Select shapes."});
  DrawBoxes(run, {{100, 100}});
  run.Tool(10);
  EXPECT_EQ(run.Get("Media_Width"), "1.000");
  EXPECT_EQ(run.Get("BinDistance"), "0.010000");
  run.Set("Media_Width", "0.49");
  // The name is supplied before the button that asks for it is pressed.
  run.Answer("Small");
  run.Press("N2");
  run.Set("enUnits", "inch");
  run.Press("Cancel");
  // Cancel drops the run but not the chosen unit.
  EXPECT_EQ(IniReadInteger("C:/Zelk/Zelk/ini/TBin/Config.ini", "Units", "enUnits", -1), 2);
  run.Tool(10, 9);
  EXPECT_EQ(run.Window(), "");
  ExpectAt(Boxes(run)["box1"], {-600, 0}, {100, 100});
  EXPECT_EQ(IniReadInteger("C:/Zelk/Zelk/ini/TBin/Profiles.ini", "Small", "enUnits", -1), 2);
}

TEST(RectNesting, AStoppedRunChangesNothing) {
  ToolRun run;
  DrawBoxes(run, {{100, 100}, {50, 50}});
  const Texts shapes = run.Shapes(), steps = run.Steps();
  // The refusal comes at the first report, and the run must leave neither a moved shape nor an
  // undo step behind.
  Progress stop([](int) { return false; });
  run.Do([&] { NestRectangles({}, stop); });
  EXPECT_EQ(run.Shapes(), shapes);
  EXPECT_EQ(run.Steps(), steps);
}

}  // namespace

}  // namespace nesting
