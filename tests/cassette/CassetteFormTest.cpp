/*
 * Drives the cassette window, and the old window behind its Button1, through ToolRun: a test sets
 * fields by name, presses buttons and then compares captions, messages, undo steps and the drawn
 * shapes. Presets and settings go through two ini files, so a test that needs certain values
 * writes them before it opens the tool, and what a window saved is read back after it closes.
 * Reading Messages() also empties the list, so a later check sees only what was said since.
 * Document calls stand inside run.Do.
 */
#include <gtest/gtest.h>

#include <QWidget>

#include "ScratchFolder.h"
#include "base/IniFile.h"
#include "curves/CurveText.h"
#include "desk/FrontWindow.h"
#include "desk/ToolRun.h"
#include "host/IVGDocument.h"

namespace cassette {
namespace {

using Texts = std::vector<std::string>;

constexpr int kTool = 24;
constexpr const char* kPresets = "C:/Zelk/Zelk/ini/TCassette/Profiles.ini";
constexpr const char* kConfig = "C:/Zelk/Zelk/ini/TCassette/Config.ini";

// The new curve has to be selected before the tool's Button3 is pressed, because that button takes
// the selection.
void DrawAndSelect(ToolRun& run, const std::string& curve) {
  run.Do([&] {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    IVGShapeRange({layer.CreateCurve(IVGCurve::Create(CurveOf(curve)))}).Select();
  });
}

TRectDbl SelectedBox(ToolRun& run) {
  TRectDbl box;
  run.Do([&] { box = ActiveDocument().Selection().Box(); });
  return box;
}

TEST(CassetteForm, ShowsASampleUntilApplyAndWritesTheTypedSizes) {
  ToolRun run;
  run.Tool(kTool);
  run.Set("Method", "Classic (3 tools)");
  // Until Apply the caption belongs to a sample, not to the typed sizes. Afterwards it is the face
  // of 1000 plus 30 + 50 mm of flanges on either side, which makes 1160.
  EXPECT_EQ(run.Get("SizeCaption"), "Shape size: 500 x 600 mm");
  run.Set("PV", "30");
  run.Press("PSetButton");
  run.Press("ButtonApply");
  EXPECT_EQ(run.Get("SizeCaption"), "Shape size: 1160 x 1160 mm");
  run.Set("ecUnits", "CM");
  EXPECT_EQ(run.Get("SizeCaption"), "Shape size: 116 x 116 CM");
  // The unit is CM by now, so 80 means 800 mm, and the width becomes 800 + 2 * 80 = 960. OK
  // without another Apply has to use this latest value.
  run.Set("PW", "80");
  run.Press("ButtonOK");
  EXPECT_EQ(run.Messages(), Texts{});
  EXPECT_EQ(run.Steps(), Texts{"Zelk Create cassette"});
  EXPECT_EQ(SelectedBox(run), (TRectDbl{0, 1160, 960, 0}));
  run.Do([] {
    const IVGShapeRange lines = ActiveDocument().Selection().Shape(1).Members();
    ASSERT_EQ(lines.Count(), 3);
    EXPECT_EQ(lines.Shape(1).Outline().Color(), IVGColor::Rgb(0, 255, 0));
    EXPECT_EQ(lines.Shape(2).Outline().Color(), IVGColor::Rgb(255, 0, 0));
    EXPECT_EQ(lines.Shape(3).Outline().Color(), IVGColor::Rgb(0, 0, 0));
    // The outline to cut comes last of the three lines.
    EXPECT_EQ(lines.Shape(3).Outline().Width(), 0.003);
  });
}

TEST(CassetteForm, TellsOfAShrunkSecondPassOnlyAtApply) {
  ToolRun run;
  run.Tool(kTool);
  run.Set("AutoCreateCheck", "1");
  run.Set("PW", "100");
  run.Set("ZL", "80");
  run.Set("Method", "Classic");
  // The face is only 100 wide, so the second pass of 80 is cut to 50: 100 + 2 * 50 + 50 + 50 =
  // 300. AutoCreateCheck rebuilds at each change, and a message each time would disturb the
  // typing, so it waits for Apply.
  EXPECT_EQ(run.Get("SizeCaption"), "Shape size: 300 x 1200 mm");
  EXPECT_EQ(run.Messages(), Texts{});
  run.Press("ButtonApply");
  EXPECT_EQ(run.Messages(), Texts{"error: Second pass was fixed because of size of face."});
  run.Press("ButtonCancel");
  EXPECT_EQ(IniReadInteger(kConfig, "Main", "AutoCreate", 0), 1);
  // The file keeps the 80 that was typed, not the 50 that was built, and Cancel saves it too.
  EXPECT_EQ(IniReadInteger(kPresets, "New", "ZL", 0), 80);
}

TEST(CassetteForm, StaysOpenWhenNothingIsWritten) {
  ToolRun run;
  run.Tool(kTool);
  // The first OK meets a failing write, the second a set of sizes that gives no pattern. After
  // either one the window must still accept input, which the following steps show by using it.
  run.Fail("*", 3);
  run.Press("ButtonOK");
  EXPECT_EQ(run.Messages().size(), 1u);
  run.Set("Method", "Facade T-corner");
  run.Set("PWTL", "10");
  run.Press("ButtonOK");
  EXPECT_EQ(run.Messages(), Texts{"error: Cannot create with this parameters."});
  run.Press("ButtonCancel");
  EXPECT_TRUE(run.Shapes().empty());
}

TEST(CassetteForm, OffersOnlyWhatTheMethodUses) {
  ToolRun run;
  run.Tool(kTool);
  run.Set("Method", "Hole on edge");
  // Setting a field that the chosen method does not use throws StepError, so the throw is the sign
  // that the field is closed to the user.
  EXPECT_THROW(run.Set("PL", "10"), StepError);
  EXPECT_THROW(run.Set("PageControl1", "Facade mount"), StepError);
  run.Set("WMethod", "two");
  run.Set("Method", "Facade with overlap (hole on edge)");
  run.Set("DOD", "4");
  run.Set("D1Locks", "1");
  // Locks close DOD and open DLocksGap.
  EXPECT_THROW(run.Set("DOD", "5"), StepError);
  run.Set("DLocksGap", "1");
  run.Set("Method", "Facade triangle");
  EXPECT_THROW(run.Set("PH", "10"), StepError);
  run.Set("Method", "Facade with mounts");
  run.Set("NTY", "5");
  run.Key("Escape");
}

TEST(CassetteForm, APresetBringsItsUnitAndRebuilds) {
  ToolRun run;
  // Sizes in the file are millimetres whatever ecUnits says, so B's 2000 is shown as 2.00000 in
  // metres.
  ScratchFolder::Write(kPresets, "[A]\nPW=500\necUnits=0\n[B]\nMethod=10\nPW=2000\necUnits=1\n");
  ScratchFolder::Write(kConfig, "[Main]\nAutoCreate=1\nenUnits=2\n");
  run.Tool(kTool);
  EXPECT_EQ(run.Get("SizeCaption"), "Shape size: 700 x 1200 mm");
  run.Set("preset_CB", "B");
  EXPECT_EQ(run.Get("PW"), "2.00000");
  // This is the size of a triangle with sides of 2000 and flanges of 50 + 50: 2000 + 2 * 86.6 =
  // 2173 wide and 1732 + 100 + 50 = 1882 high, with the further decimals cut off.
  EXPECT_EQ(run.Get("SizeCaption"), "Shape size: 2.17 x 1.88 M");
  run.Answer("C");
  run.Press("ProfileAdd");
  run.Press("ButtonCancel");
  // Presets count from 0, so the added C is number 2. The unit of preset B must not replace the
  // one in the settings.
  EXPECT_EQ(IniReadInteger(kConfig, "Main", "Selected", 0), 2);
  EXPECT_EQ(IniReadInteger(kConfig, "Main", "enUnits", 0), 2);
  // A new preset holds the fields nobody touched as well.
  for (const char* key : {"Method", "NLY3E", "WD", "Ushi_LB", "N2PHX", "CustomEdgeEnd"}) {
    EXPECT_NE(IniReadString(kPresets, "C", key, ""), "") << key;
  }
}

TEST(CassetteForm, TakesTheSizeOrTheShapeOfTheSelection) {
  ToolRun run;
  DrawAndSelect(run, "M 0 0 L 600 0 L 600 400 L 0 400 Z");
  run.Tool(kTool);
  run.Press("Button3");
  EXPECT_EQ(run.Get("PW") + " " + run.Get("PH"), "600.00 400.00");
  // With a custom shape the width no longer matters. The box at the end is 600 + 2 * 100 wide, not
  // 100 + 2 * 100.
  run.Set("PW", "100");
  run.Set("Method", "Custom shape from document");
  run.Press("Button3");
  EXPECT_EQ(run.Messages(), Texts{"warning: Shape is used as face."});
  run.Mouse("PreviewImage", {300, 390});
  EXPECT_EQ(run.Get("CustomEdgeCB"), "2");
  run.Set("CustomEdgeEnd", "Next side joint");
  run.Set("CustomEdgeCB", "3");
  // A joint belongs to a corner, so the end of edge 2 and the start of edge 3 are one value.
  EXPECT_EQ(run.Get("CustomEdgeStart"), "Next side joint");
  run.Press("ButtonOK");
  EXPECT_EQ(SelectedBox(run), (TRectDbl{-100, 500, 700, -100}));
}

TEST(CassetteForm, ARefusedCurveLeavesTheShapeAsItWas) {
  ToolRun run;
  DrawAndSelect(run, "M 0 0 L 10 0 L 0 0.5");
  run.Tool(kTool);
  run.Set("Method", "Custom shape from document");
  run.Press("Button3");
  EXPECT_EQ(run.Messages(), Texts{"warning: Select one curve with line segments."});
  run.Press("ButtonOK");
  // The refused curve leaves the default square of 1000 with 100 of flanges around it.
  EXPECT_EQ(SelectedBox(run), (TRectDbl{-100, 1100, 1100, -100}));
}

// In both windows 30 is typed over the width for all sides, and the top gets 40 after it.
TEST(CassetteForm, WhatWasTypedLastCountsWithoutSet) {
  for (const bool old : {false, true}) {
    ToolRun run;
    run.Tool(kTool);
    if (old) run.Press("Button1");
    run.Set("Method", "Classic");
    // Keys go to the focused field, so PV gets the focus first. Its typed value is spread over the
    // sides when another field is set, before that field's own value, or the 40 would be lost.
    run.Do([] { FrontWindow()->findChild<QWidget*>("PV")->setFocus(); });
    for (const char* key : {"Ctrl+A", "3", "0"}) run.Key(key);
    run.Set("PT", "40");
    EXPECT_EQ(run.Get("PB") + " " + run.Get("PL"), "30.00 30.00");
    run.Do([] { FrontWindow()->findChild<QWidget*>("PV")->setFocus(); });
    // The 2 is typed and undone, so setting PB must not spread PV again and overwrite the 40 in
    // PT.
    for (const char* key : {"Ctrl+A", "2", "Ctrl+Z"}) run.Key(key);
    run.Set("PB", "35");
    EXPECT_EQ(run.Get("PT"), "40.00") << "What undo has taken back counts no more.";
    run.Key("Escape");
  }
}

TEST(OldCassetteForm, SharesThePresetsAndSavesOnlyAtOk) {
  ToolRun run;
  run.Tool(kTool);
  run.Set("Method", "Facade T-corner");
  run.Set("PW", "700");
  run.Press("Button1");
  // The old window has no T-corner and shows another method in its place.
  EXPECT_EQ(run.Get("Method"), "Facade with overlap double (hole on edge)");
  run.Set("PW2", "300");
  run.Press("Button1");
  // Leaving by Button1 drops what was typed in the old window, so PW2 is still 1000.
  EXPECT_EQ(IniReadInteger(kPresets, "New", "PW2", 0), 1000);
  EXPECT_TRUE(run.Shapes().empty());

  run.Tool(kTool);
  run.Press("Button1");
  run.Set("Method", "Classic (3 tools)");
  run.Set("DOE", "one");
  run.Set("WMethod", "two");
  run.Press("Button2");
  EXPECT_EQ(IniReadInteger(kPresets, "New", "Method", 0), 5);
  EXPECT_EQ(IniReadInteger(kPresets, "New", "PWTL", 0), 200);
  EXPECT_EQ(run.Steps(), Texts{"Zelk Create cassette"});
  // The width is 700 + 2 * 100, so the PW typed in the first window has reached the old one.
  EXPECT_EQ(SelectedBox(run), (TRectDbl{0, 1200, 900, 0}));
  run.Do([] {
    const IVGShapeRange parts = ActiveDocument().Selection().Shape(1).Members();
    ASSERT_EQ(parts.Count(), 4);  // holes, slots, folds, outline
    const IVGShapeRange folds = parts.Shape(3).Members();
    ASSERT_EQ(folds.Count(), 2);
    EXPECT_EQ(folds.Shape(2).Outline().Color(), IVGColor::Rgb(255, 0, 0));
    EXPECT_FALSE(folds.Shape(2).Curve().View().paths.front().closed);
  });
}

}  // namespace
}  // namespace cassette
