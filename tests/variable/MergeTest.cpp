#include "variable/merge/Merge.h"

#include <gtest/gtest.h>

#include "Examples.h"
#include "ScratchFolder.h"
#include "base/Utf8.h"
#include "desk/Steps.h"
#include "desk/ToolRun.h"
#include "variable/Scanner.h"

namespace variable {

namespace {

using Texts = std::vector<std::string>;
const TRectDbl kA4 = MakeRect({0, 0}, {210, 297});

// The cells of a line are parted by "|"; the first line names the columns.
TVariableBase TableOf(const Texts& lines) {
  TVariableBase table;
  for (const std::string& name : SplitText(lines[0], '|')) table.AddCol(name);
  for (int row = 0; row + 1 < std::ssize(lines); ++row) {
    table.AddRow();
    int column = 0;
    for (const std::string& cell : SplitText(lines[row + 1], '|'))
      table.SetCell(column++, row, cell);
  }
  return table;
}

std::vector<IVGShape> GroupsOn(int page) {  // in the order of their making
  std::vector<IVGShape> groups;
  for (const IVGShape& shape : ActiveDocument().Pages()(page).Layers()(1).Shapes()) {
    if (shape.Type() == VGShapeType::Group) groups.insert(groups.begin(), shape);
  }
  return groups;
}

std::string Merged(const TVariableBase& table, const std::vector<Assignment>& assignments,
                   const MergeSettings& settings = {}) {
  ActiveDocument().SelectableShapes().Select();
  MadeLabels made;
  Progress unseen;
  return MergeVariableData(table, assignments, settings, made, unseen);
}

void ExpectApart(const std::vector<IVGShape>& labels) {
  for (std::size_t i = 0; i < labels.size(); ++i) {
    for (std::size_t k = 0; k < i; ++k) {
      const TRectDbl a = labels[i].Box(), b = labels[k].Box();
      EXPECT_TRUE(a.Left >= b.Right || b.Left >= a.Right || a.Bottom >= b.Top || b.Bottom >= a.Top);
    }
  }
}

TEST(PageLayout, TheGridFitsAlignsAndMirrors) {
  const PageGrid grid = GridOf(kA4, 1, {40, 20}, {});
  EXPECT_EQ(std::pair(grid.columns, grid.rows), std::pair(4, 11));
  const std::pair<LayoutDirection, TNodeSimple> secondCells[] = {
      {LayoutDirection::kLeftToRight, {55, 267}},
      {LayoutDirection::kRightToLeft, {100, 267}},
      {LayoutDirection::kTopToBottom, {10, 242}},
      {LayoutDirection::kBottomToTop, {10, 42}}};
  for (const auto& [direction, corner] : secondCells) {
    EXPECT_EQ(grid.Cell(1, direction), MakeRect(corner, corner + grid.cell));
  }
  const auto corner = [](int page, const LayoutSettings& settings) {
    return GridOf(kA4, page, {40, 20}, settings).corner;
  };
  EXPECT_EQ(corner(1, {.origin = LayoutOrigin::kCentre}), (TNodeSimple{17.5, 13.5}));
  EXPECT_EQ(corner(1, {.origin = LayoutOrigin::kRightBottom}), (TNodeSimple{25, 10}));
  EXPECT_EQ(corner(1, {.margins = {.Left = 20}}).X, 10);
  EXPECT_EQ(corner(2, {.margins = {.Left = 20}}).X, 20);
  for (const auto& [width, columns] : {std::pair{190 / 7.0 + 1e-5, 7}, {500, 1}, {0, 1}}) {
    EXPECT_EQ(GridOf(kA4, 1, {width, 20}, {.gaps = {}}).columns, columns);
  }
}

TEST(PageLayout, CropMarksSurroundTheUsedCells) {
  const PageGrid grid = GridOf(kA4, 1, {40, 20}, {});
  TRectDbl used = grid.Cell(0, 9);
  used.Grow(grid.Cell(3, 10));
  const TZelkOneCurve lines = CropMarksOf(grid, used, {.inside = 1});
  EXPECT_EQ(lines.PathCount(), 4 * (4 + 2));
  EXPECT_EQ(lines.Path[1].BoundBox(), MakeRect({49, 289.5}, {49, 294.5}));
  const TZelkOneCurve crosses = CropMarksOf(grid, used, {.kind = CropMarksKind::kCrosses});
  EXPECT_EQ(crosses.PathCount(), 2 * 5 * 3);
  EXPECT_EQ(crosses.BoundBox(), MakeRect({2.5, 234.5}, {192.5, 294.5}));
}

TEST(Merge, EveryCodeOfTheSavedPlatesScansToItsOwnRow) {
  ToolRun run;
  run.Open(Example("name-plate.svg"));
  PerformSteps(run,
               "--tool 50 --answer '" + Example("name-plates.csv") + "' --press ButtonOpenBase");
  const auto assign = [&](const char* column) {
    run.Set("ColumnList", column);
    run.Press("ButtonAssignShape");
  };
  run.SelectText("room", 5, 8);
  assign("Room");
  for (const auto& [shape, column] :
       {std::pair{"name", "Name"}, {"code", "Web"}, {"barcode", "Inventory"}}) {
    run.Select(shape);
    assign(column);
  }
  PerformSteps(run, "--select code,name,room,barcode,plate --set AssignCopyCount=2 --press Apply");
  EXPECT_EQ(run.Messages(), Texts{"open: "});
  run.Save(ProductPath("C:/Zelk/plates.svg"));
  run.Open(ProductPath("C:/Zelk/plates.svg"));
  run.Do([] {
    TVariableBase table;
    table.LoadFromFile(Example("name-plates.csv"));
    int count = 0;
    for (const IVGPage& page : ActiveDocument().Pages()) {
      page.Activate();
      ExpectApart(GroupsOn(page.Index()));
      for (const IVGShape& label : GroupsOn(page.Index())) {
        const int row = count++ / 2;
        const IVGShapeRange parts = label.Members();  // They are stacked as in the template.
        EXPECT_EQ(Scanned(parts.Shape(1)), table.GetCell(2, row));
        EXPECT_EQ(Scanned(parts.Shape(2)).substr(0, 12), table.GetCell(3, row));
        EXPECT_EQ(parts.Shape(3).Text(), "Room " + table.GetCell(1, row));
        EXPECT_EQ(parts.Shape(4).Text(), table.GetCell(0, row));
      }
    }
    EXPECT_EQ(count, 2 * table.RowCount());
  });
}

TEST(Merge, LabelsThatJutOutOnDifferentSidesDoNotOverlap) {
  ToolRun run;
  run.Do([] {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    const std::string wide(16, 'W');
    Merged(TableOf({"a|b", "|" + wide, wide + "|", "|" + wide, wide + "|"}),
           {{layer.CreateRectangle(0, 0, 5, 5)}, {layer.CreateRectangle(30, 0, 35, 5)}},
           {.ReplaceShapesWithText = true,
            .textKind = TextKind::kArtistic,
            .layout = {.margins = {0, 0, 0, 0}, .gaps = {1, 1}}});
    EXPECT_EQ(GroupsOn(1).size(), 4u);
    ExpectApart(GroupsOn(1));
  });
}

TEST(Merge, AnEmptyCellLeavesNoText) {
  ToolRun run;
  run.Do([] {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    const IVGShape text = layer.CreateText(0, 0, "Name"), plate = layer.CreateRectangle(0, 0, 9, 5);
    const TVariableBase table = TableOf({"Name", "Ada", "", "Chen"});
    Merged(table, {{text}});
    std::vector<int> members;
    for (const IVGShape& label : GroupsOn(1)) members.push_back(label.Members().Count());
    EXPECT_EQ(members, (std::vector<int>{2, 1, 2}));

    IVGShapeRange(GroupsOn(1)).Delete();
    plate.Delete();
    Merged(table, {{text}}, {.CopyCount = 2});
    EXPECT_EQ(GroupsOn(1).size(), 4u);
  });
}

TEST(Merge, BlanksAtTheEndOfALineAreLeftOut) {
  ToolRun run;
  run.Do([] {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    const IVGShape name = layer.CreateText(0, 0, "Name"),
                   titled = layer.CreateText(0, 9, "TITLE Ada");
    Merged(TableOf({"Name|Title", " Ada \u00a0\rIda\t\u200a|Dr.  "}),
           {{name}, {titled, VGTextRange{0, 6}, titled.Text()}});
    const IVGShapeRange parts = GroupsOn(1)[0].Members();
    EXPECT_EQ(parts.Shape(2).Text(), " Ada\rIda");
    EXPECT_EQ(parts.Shape(1).Text(), "Dr.  Ada");
  });
}

TEST(Merge, LettersThatTheFontLacksAreTold) {
  ToolRun run;
  run.Do([] {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    const IVGShape text = layer.CreateText(0, 0, "Name", "DejaVu Serif"),
                   frame = layer.CreateRectangle(0, 9, 20, 29);
    EXPECT_EQ(Merged(TableOf({"Name|[16]Code", "Ada|\u674e", "\u674e|x"}), {{text}, {frame}}),
              "Check the letters of these rows:\r"
              "Name, 2: The font lacks some of them. Choose another font for the text.");
  });
}

TEST(Merge, EarlierLabelsUnderTheNewOnesAreTold) {
  ToolRun run;
  run.Do([] {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    const IVGShape text = layer.CreateText(0, 0, "Name"), plate = layer.CreateRectangle(0, 0, 9, 5);
    MadeLabels made;
    const auto tells = [&] {
      IVGShapeRange({text, plate}).Select();
      Progress unseen;
      return !MergeVariableData(TableOf({"Name", "Ada"}), {{text}}, {}, made, unseen).empty();
    };
    EXPECT_FALSE(tells());
    EXPECT_TRUE(tells());
    ActiveDocument().Undo(2);
    EXPECT_FALSE(tells());
    const IVGShapeRange parts = GroupsOn(1)[0].Ungroup();
    EXPECT_TRUE(tells());
    ActiveDocument().Undo();
    parts.Move(0, -50);
    EXPECT_FALSE(tells());
  });
}

// Whether a message comes when the text of the template gets this name on another day.
bool TellsOfLabels(const IVGShapeRange& original, const Assignment& assigned, const char* name) {
  original.Select();
  MadeLabels ofToday;
  Progress unseen;
  return !MergeVariableData(TableOf({"Name", name}), {assigned}, {}, ofToday, unseen).empty();
}

TEST(Merge, LabelsOfAnotherDayAreKnownByTheirParts) {
  ToolRun run;
  run.Do([] {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    const IVGShapeRange edges(
        {layer.CreateRectangle(0, 0, 90, 9), layer.CreateEllipse(80, 4, 1, 1)});
    const IVGShape plate = edges.Group(), text = layer.CreateText(1, 1, "Name");
    const auto tells = [&](const char* name) {
      return TellsOfLabels(IVGShapeRange({text, plate}), {text}, name);
    };
    EXPECT_FALSE(tells("Muler"));
    EXPECT_TRUE(tells("Mueller"));
    ActiveDocument().Undo();
    const auto numberOfPocket = [] { return GroupsOn(1)[1].Members().Shape(1); };
    numberOfPocket().Move(0, 1);
    EXPECT_FALSE(tells("Mueller"));
    ActiveDocument().Undo();
    numberOfPocket().Delete();  // The empty pocket is as large as the plate.
    EXPECT_FALSE(tells(""));
    ActiveDocument().Undo();
    IVGShapeRange loose = plate.Ungroup();
    loose.Add(text);
    EXPECT_FALSE(TellsOfLabels(loose, {text}, ""));
  });
}

TEST(Merge, AGroupedTemplateIsToldFromItsLabels) {
  ToolRun run;
  run.Do([] {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    const IVGShape text = layer.CreateText(11, 279, "Name");
    const IVGShapeRange parts({text, layer.CreateRectangle(10, 278, 100, 287)}),
        group({parts.Group()});
    EXPECT_FALSE(TellsOfLabels(parts, {text}, "Muler")) << "The label lies only on its template.";
    ActiveDocument().Undo();
    EXPECT_FALSE(TellsOfLabels(group, {text}, "Muler"));
    EXPECT_TRUE(TellsOfLabels(group, {text}, "Mueller"));
  });
}

// A text of a file may run otherwise than a typed one, which runs as its first word.
TEST(Merge, WhatStaysOfATextGoesOnRunningAsItDid) {
  const struct {
    std::string text;
    bool isTyped;
    VGTextRange marked;
    std::string filled;
    bool runsLeft;
  } cases[] = {{"\u05D0 PC 000", false, {5, 8}, "7 ", false},
               {"000 \u05D0", true, {0, 3}, "A7", true},
               {"PC", false, {0, 2}, "\u05D0 7", true}};
  for (const auto& [words, isTyped, marked, filled, runsLeft] : cases) {
    ToolRun run;
    const std::string file = ProductPath("C:/Zelk/door.svg").string();
    ScratchFolder::Write(
        "C:/Zelk/door.svg",
        "<svg><path d='M0 0H90'/><text font-family='DejaVu Sans'>" + words + "</text></svg>");
    run.Open(file);
    run.Do([&] {
      const IVGShapeRange original = ActiveDocument().SelectableShapes();
      const Assignment assigned{original.Shape(1), marked, words};
      if (isTyped) assigned.shape.SetText(words);
      EXPECT_FALSE(TellsOfLabels(original, assigned, filled.c_str()));
      EXPECT_TRUE(TellsOfLabels(original, assigned, "12")) << words;
      original.Delete();
    });
    run.Save(file);
    EXPECT_EQ(ScratchFolder::Read("C:/Zelk/door.svg").find("rtl") != std::string::npos, runsLeft);
  }
}

TEST(Merge, FillsMarkedLettersWhereTheyStandNow) {
  const struct {
    std::string assigned;
    VGTextRange marked;
    std::string now, filled;
  } cases[] = {
      {"Room 000", {5, 8}, "Office 000", "Office 7"},
      {"Room 000", {5, 8}, "Room 12", "Room 7"},
      {"Room 000", {5, 8}, "Room No. 000", "Room No. 7"},
      {"Row 1, seat 1", {4, 5}, "Row 2, seat 1", "Row 7, seat 1"},
      {"A-000, 000", {2, 5}, "B-000, 000", "B-7, 000"},
      {"Row 1, seat 1", {4, 5}, "Line 1, seat 1", "Line 7, seat 1"},
      {"Room 000 left", {5, 8}, "Room 12 left", "Room 7 left"},
      {"Room 000", {5, 8}, "Foyer", "Foyer"},
  };
  ToolRun run;
  run.Do([&] {
    for (const auto& [assigned, marked, now, filled] : cases) {
      const IVGShape text = ActiveDocument().ActiveLayer().CreateText(0, 0, now);
      const std::string report = Merged(TableOf({"No", "7"}), {{text, marked, assigned}});
      EXPECT_EQ(GroupsOn(1)[0].Members().Shape(1).Text(), filled);
      EXPECT_EQ(report.empty(), filled != now);
      ActiveDocument().SelectableShapes().Delete();
    }
  });
}

TEST(Merge, FillsTextsInGroupsOrTellsWhyNot) {
  ToolRun run;
  run.Do([] {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    const auto icon = [&] { return layer.CreateRectangle(0, 0, 5, 5); };
    const IVGShape name = layer.CreateText(9, 0, "Name"), room = layer.CreateText(9, 9, "000"),
                   ringed = layer.CreateText(9, 20, "Ring");
    IVGShapeRange({IVGShapeRange({name}).Group(), IVGShapeRange({room, icon()}).Group()}).Group();
    IVGShapeRange({ringed, icon()})
        .Group()
        .AddContour(VGSide::Outside, 1, VGCorner::Round, 1, {}, {});
    const IVGShape lines =
        IVGShapeRange({layer.CreateText(0, 40, "First"), layer.CreateText(0, 30, "Last"), icon()})
            .Group();
    const TVariableBase table =
        TableOf({"Name|Room|Ring|Lines|[65536]Link|Copies", "Ada|1|x|y|z|1", "|2|x|y||2"});
    EXPECT_EQ(Merged(table, {{name}, {room}, {ringed}, {lines}, {icon()}, {icon()}}),
              "These rows keep their placeholder:\r"
              "Ring, 1-2: The contour round the text would not follow. Make it after Apply.\r"
              "Lines, 1-2: The assigned shape is a group. Ungroup it, keep one of its texts, and "
              "assign that.");
    std::vector<Texts> came;
    for (const IVGShape& label : {GroupsOn(1).end()[-2], GroupsOn(1).end()[-1]}) {
      came.emplace_back();
      for (const IVGShape& part : IVGShapeRange({label}).AllShapes()) {
        if (part.Type() == VGShapeType::Text) came.back().push_back(part.Text());
      }
    }
    EXPECT_EQ(came, (std::vector<Texts>{{"Last", "First", "Ring", "1", "Ada"},
                                        {"Last", "First", "Ring", "2"}}));
  });
}

TEST(Merge, NamesThatPushCropMarksOffThePlateAreTold) {
  ToolRun run;
  run.Do([] {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    const IVGShape name = layer.CreateText(2, 2, "Name");
    const TVariableBase table = TableOf({"Name", "Ada", "Bartholomew of Hohenberg"});
    const MergeSettings marked{.layout = {.marks = {.create = true}}};
    EXPECT_EQ(Merged(table, {{name}}, marked), "");
    ActiveDocument().Undo();
    // A plate of two colours, with the name across their border.
    layer.CreateRectangle(-5, 0, 7, 10);
    const IVGShape plate = layer.CreateRectangle(7, 0, 30, 10);
    const Texts linked{"Name|[65536]Plate", "Ada|", "Bartholomew of Hohenberg|"};
    for (const IVGShape& filled : {IVGShape(), plate}) {
      EXPECT_EQ(Merged(TableOf(linked), {{name}, {filled}}, marked),
                "These rows jut out of their plate:\r"
                "Name, 2: All crop marks keep clear of it. Make it shorter or smaller.");
      ActiveDocument().Undo();
    }
  });
}

TEST(Merge, AParagraphGrowsUntilItsTextFits) {
  ToolRun run;
  run.Do([] {
    EXPECT_EQ(Merged(TableOf({"a", "This text needs a good many lines in so narrow a frame", ""}),
                     {{ActiveDocument().ActiveLayer().CreateRectangle(0, 0, 30, 5)}},
                     {.ReplaceShapesWithText = true}),
              "These rows keep their placeholder:\ra, 2: The cell is empty.");
    const IVGShape text = GroupsOn(1)[0].Members().Shape(1),
                   kept = GroupsOn(1)[1].Members().Shape(1);
    EXPECT_FALSE(text.TextOverflows());
    EXPECT_NEAR(text.Box().Centre().Y, kept.Box().Centre().Y, 1e-9);
    text.SetSize(30, text.Box().Height() - 0.5);
    EXPECT_TRUE(text.TextOverflows());
  });
}

TEST(Merge, WhatIsLeftOutOfADrawingIsToldOnce) {
  ToolRun run;
  const std::string logo = ProductPath("C:/Zelk/logo.svg");
  ScratchFolder::Write("C:/Zelk/logo.svg",
                       "<svg xmlns='http://www.w3.org/2000/svg'>"
                       "<path d='M0 0H9V9' stroke='red' stroke-dasharray='1 2'/></svg>");
  run.Do([&] {
    EXPECT_EQ(Merged(TableOf({"[65537]Logo", logo, logo, "none"}),
                     {{ActiveDocument().ActiveLayer().CreateRectangle(0, 0, 40, 20)}}),
              "These rows keep their placeholder:\rLogo, 3: The file does not exist.\r\r"
              "Check the pictures of these rows:\r"
              "Logo, 1-2: Not everything is shown as in the file: dashes.");
  });
}

TEST(Merge, LinesKeepTheirShareOfThePictureButForCutLines) {
  ToolRun run;
  const std::string logo = ProductPath("C:/Zelk/logo.svg");
  ScratchFolder::Write("C:/Zelk/logo.svg",
                       "<svg xmlns='http://www.w3.org/2000/svg' width='90mm' viewBox='0 0 90 90'>"
                       "<g fill='none' stroke='red'><path d='M0 0H90V90' stroke-width='9'/>"
                       "<path d='M0 0V90' stroke-width='0.05'/></g></svg>");
  run.Do([&] {
    for (const auto& [side, width] : {std::pair{9, 0.9}, {180, 18}}) {
      const IVGShape place = ActiveDocument().ActiveLayer().CreateRectangle(0, 0, side, side);
      Merged(TableOf({"[1]Logo", logo}), {{place}});
      const IVGShapeRange lines = IVGShapeRange(GroupsOn(1)).AllShapes();
      EXPECT_NEAR(lines.Shape(lines.Count() - 1).Outline().Width(), 0.05, 1e-9);
      EXPECT_NEAR(lines.Shape(lines.Count()).Outline().Width(), width, 1e-9);
      ActiveDocument().SelectableShapes().Delete();
    }
  });
}

TEST(Merge, PicturesAreFittedAndLinkedAndBadRowsAreTold) {
  ToolRun run;
  const std::string picture = ProductPath("C:/Zelk/page.png"), bad = ProductPath("C:/Zelk/bad.png");
  run.Save(picture);
  ScratchFolder::Write("C:/Zelk/bad.png", "no picture");
  run.Do([&] {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    const std::string report = Merged(
        TableOf({"[65537]Photo|[1048576]Part|[4096]First|[4096]Second", picture + "|A1|here|there",
                 bad + "|Б", "none|Б", "|A4"}),
        {{layer.CreateRectangle(0, 0, 40, 20)}, {layer.CreateRectangle(0, 20, 40, 40)}, {}, {}});
    EXPECT_EQ(report,
              "These rows keep their placeholder:\rPhoto, 3-4: The file does not exist.\r"
              "Photo, 2: The picture can't be read.\r"
              "Part, 2-3: The text has a character that this code can't hold.");
    const IVGShapeRange first = GroupsOn(1)[0].Members();
    EXPECT_EQ(Scanned(first.Shape(1), true), "A1");
    EXPECT_EQ(first.Shape(2).Hyperlink(), "here");
    EXPECT_NEAR(first.Shape(2).Box().Width(), 20 * 210 / 297.0, 0.05);
    for (const IVGShape& part : GroupsOn(1)[1].Members()) {
      EXPECT_EQ(part.Type(), VGShapeType::Rectangle);
    }
  });
}

TEST(Merge, APictureIsSavedOnceForAllItsRows) {
  ToolRun run;
  const std::string picture = ProductPath("C:/Zelk/page.png");
  run.Save(picture);
  run.Do([&] {
    const IVGShape place = ActiveDocument().ActiveLayer().CreateRectangle(0, 0, 40, 20);
    EXPECT_EQ(Merged(TableOf({"[1]Photo", picture, picture, picture}), {{place}}), "");
    EXPECT_EQ(ActiveDocument().SelectableShapes().Count(), 1 + 3);
  });
  run.Save(ProductPath("C:/Zelk/labels.svg"));
  const std::string file = ScratchFolder::Read("C:/Zelk/labels.svg");
  const std::size_t first = file.find("data:image");
  EXPECT_NE(first, file.npos);
  EXPECT_EQ(file.find("data:image", first + 1), file.npos);
}

TEST(Merge, StoppingLeavesNothing) {
  ToolRun run;
  run.Do([] {
    const IVGShape plate = ActiveDocument().ActiveLayer().CreateRectangle(0, 0, 150, 150);
    plate.AddToSelection();
    for (const int stopAt : {20, 90}) {
      Progress progress([&](int percent) { return percent < stopAt; });
      MadeLabels made;
      MergeVariableData(TableOf({"a", "1", "2"}), {{plate}}, {.CopyCount = 10}, made, progress);
      EXPECT_EQ(ActiveDocument().Pages().Count(), 1);
      EXPECT_EQ(ActiveDocument().SelectableShapes().Count(), 1);
    }
  });
}

TEST(Variables, SaysWhatIsMissingAndMovesAnAssignment) {
  ToolRun run;
  run.Open(Example("name-plate.svg"));
  PerformSteps(run, "--tool 50 --press Apply --answer '" + Example("name-plates.csv") +
                        "' --press ButtonOpenBase --press Apply --press ButtonAssignShape "
                        "--set ColumnList=Name --press ButtonAssignShape --select name "
                        "--press ButtonAssignShape --set ColumnList=Room --answer Yes "
                        "--press ButtonAssignShape --select plate --press Apply");
  EXPECT_EQ(run.Messages(),
            (Texts{"warning: The table is empty. Open or edit a database.", "open: ",
                   "warning: Assign a shape to a column.", "warning: Select column from list",
                   "warning: Select one shape.", "question: Already assigned! Re-assign?",
                   "warning: Select the whole template with its assigned shapes."}));
  EXPECT_EQ(run.Table("ColumnList"), (Texts{"Name\t", "Room\t✓", "Web\t", "Inventory\t"}));
}

TEST(Variables, APresetKeepsTheOptionsAndALockTakesTheOtherMargin) {
  ToolRun run;
  run.Open(Example("name-plate.svg"));
  ScratchFolder::Write("C:/Zelk/temp/temp.txt", "a\n1");
  PerformSteps(
      run,
      "--tool 50 --press ButtonResizeForm --answer Doors --press ButtonPresetAdd "
      "--set MarginsRight=30 --set MarginsLockHorizontal=1 --set ecUnits=cm --key Escape "
      "--tool 50 --select plate --set ColumnList=a --press ButtonAssignShape --press Apply");
  EXPECT_EQ(run.Get("PresetCB"), "Doors");
  EXPECT_EQ(run.Get("MarginsRight"), "3.00000");
  run.Do([] { EXPECT_NEAR(GroupsOn(1).at(0).Box().Left, 10, 1e-9); });
}

TEST(Variables, ANumberThatIsSelectedBesideItsGroupCountsOnce) {
  ToolRun run;
  run.Do([] {
    const IVGShape number = ActiveDocument().ActiveLayer().CreateText(0, 0, "7");
    IVGShapeRange({number, IVGShapeRange({number}).Group()}).Select();
  });
  PerformSteps(run, "--tool 50 --press ButtonPageNumbering");
  EXPECT_EQ(run.Messages(), Texts{});
}

// The words of a file may run in another direction than if they were typed.
TEST(Variables, WhoCancelsReplacingKeepsTheText) {
  ToolRun run;
  const std::string file = ProductPath("C:/Zelk/sign.svg").string();
  ScratchFolder::Write("C:/Zelk/sign.svg",
                       "<svg><text id='sign' y='20'>\u05D0\u05D1 PC</text></svg>");
  run.Open(file);
  run.Save(file);
  const std::string before = ScratchFolder::Read("C:/Zelk/sign.svg");
  PerformSteps(run, "--tool 50 --select sign --answer Cancel --press ButtonFindAndReplace");
  run.Save(file);
  EXPECT_EQ(ScratchFolder::Read("C:/Zelk/sign.svg"), before);
}

TEST(Variables, NumbersTheFollowingPagesAndReplacesWholeTexts) {
  ToolRun run;
  run.Do([] {
    const IVGDocument document = ActiveDocument();
    for (int page = 1; page < 4; ++page) document.InsertPage(document.ActivePage(), 210, 297);
    document.Pages()(2).Activate();
    const auto letter = [&](const char* text) {
      return document.ActiveLayer().CreateText(0, 80, text);
    };
    IVGShapeRange({letter("0"), letter("7")}).Group().SetName("spaced");
    document.ActiveLayer().CreateText(0, 0, "12a").SetName("word");
    document.ActiveLayer().CreateText(0, 20, " 007").SetName("number");
    IVGShapeRange({document.ActiveLayer().CreateText(50, 20, "7")}).Group().SetName("stub");
  });
  PerformSteps(
      run,
      "--tool 50 --select word --press ButtonPageNumbering --select stub,number,word,spaced "
      "--press ButtonFindAndReplace --press ButtonPageNumbering");
  EXPECT_EQ(
      run.Messages(),
      (Texts{"warning: There is no number in selection", "warning: Select text shape",
             "warning: A number with letter spacing stays the same on all pages. Type it anew "
             "without spacing.",
             "question: Count up every text with this number? 7"}));
  run.Do([] {
    ActiveDocument().ActiveLayer().CreateText(0, 40, "12ab").SetName("longer");
    ActiveDocument().ActiveLayer().CreateText(0, 60, "12a").SetName("sample");
  });
  PerformSteps(run, "--select sample --answer Page --press ButtonFindAndReplace");
  run.Do([] {
    EXPECT_TRUE(GroupsOn(1).empty());
    for (int page = 2; page <= 4; ++page) {
      ASSERT_EQ(GroupsOn(page).size(), 1u);
      const IVGShapeRange parts = GroupsOn(page)[0].Members();
      EXPECT_EQ(parts.Shape(1).Members().Shape(1).Text(), std::to_string(page + 5));
      EXPECT_EQ(parts.Shape(2).Text(), std::to_string(page + 5));
      EXPECT_EQ(parts.Shape(3).Text(), "Page");
    }
    EXPECT_EQ(ActiveDocument().ActiveLayer().Shapes().Shape(2).Text(), "12ab");
  });
}

}  // namespace

}  // namespace variable
