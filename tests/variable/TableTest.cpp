#include <gtest/gtest.h>

#include "ScratchFolder.h"
#include "base/Message.h"
#include "base/System.h"
#include "desk/Steps.h"
#include "desk/ToolRun.h"
#include "variable/ReplaceAll.h"
#include "variable/table/TableEdits.h"

namespace variable {

namespace {

using Texts = std::vector<std::string>;
constexpr const char* kKept = "C:/Zelk/temp/temp.txt";

// The first row holds the columns' types and names.
Texts RowsOf(const TVariableBase& table) {
  Texts rows(table.RowCount() + 1);
  for (int column = 0; column < table.ColCount(); ++column) {
    rows[0] += std::to_string(table.GetColType(column)) + table.GetColName(column) + "|";
    for (int row = 0; row < table.RowCount(); ++row)
      rows[row + 1] += table.GetCell(column, row) + "|";
  }
  return rows;
}

Texts RowsIn(std::string_view file) {
  TVariableBase table;
  std::string why;
  return table.LoadFromFile(ProductPath(file), &why) ? RowsOf(table) : Texts{why};
}

TEST(VariableTable, ReadsFieldsAndNamesTheLineOfAFault) {
  const ScratchFolder folder;
  const std::tuple<const char*, std::string, Texts> cases[] = {
      {"a.txt", "[16]Code\t[x]b\t[256]\t[-5]c", {"16Code|0[x]b|256|0[-5]c|"}},
      {"a.txt", "a\tb\r1\t2\t3\n\n x \r\n", {"0a|0b|", "1|3|", "||", " x ||"}},
      {"a.CSV", "a;b\n\"x;\"\"y\"\"\";M\xFCller\n1;2; ;", {"0a|0b|", "x;\"y\"|Müller|", "1|2|"}},
      {"a.csv", "a;b\n1;2\n\"two\nlines\";3\n", {"0a|0b|", "1|2|", "two\nlines|3|"}},
      {"a.csv", "a;b\n1;\n;\n2;\n;\n\n;\n", {"0a|0b|", "1||", "||", "2||"}},
      {"a.csv", "a;b\n;\n;\n", {"0a|0b|", "||", "||"}},
      {"a.csv",
       "\"a;\nb\",c\r\n\"x, y\",5\" pipe\r\n\"two\nlines\",2;3\r\n,\r\n",
       {"0a;\nb|0c|", "x, y|5\" pipe|", "two\nlines|2;3|"}},
      {"a.csv", "a\n1,2", {"0a|", "1,2|"}},
      {"a.csv", "\"a, b\"\n1,2", {"0a, b|", "1,2|"}},
      {"a.csv", "a, b;c\n1,2;3", {"0a, b|0c|", "1,2|3|"}},
      {"a.csv", "a, b\tc\n1,2", {"0a, b\tc|", "1,2|"}},
      {"a.txt", "a,b\n1,2", {"0a,b|", "1,2|"}},
      {"a.txt", "a\tb\r\n1\t\"two\nlines\"\r\n3\t4", {"0a|0b|", "1|two\nlines|", "3|4|"}},
      {"a.csv", "a;b\n1;2\n\"two\nlines;3", {"Line 3: A quotation mark is not closed."}},
      // Saved before cells got quotes: the quotation marks are inches.
      {"a.txt", "[0]a\t[0]b\r\n\"5 pipe\t1\r\n6\"\t2", {"0a|0b|", "\"5 pipe|1|", "6\"|2|"}},
      {"a.txt", "\n1\t2", {"Line 1: The names of the columns are missing."}},
      {"a.txt", std::string("a\nb\0c", 5), {"Line 2: This is no text."}}};
  for (const auto& [name, bytes, rows] : cases) {
    const std::string file = std::string("C:/Zelk/") + name;
    ScratchFolder::Write(file, bytes);
    EXPECT_EQ(RowsIn(file), rows) << bytes;
  }
}

TEST(VariableTable, IsReadInTheCodePageOfTheCountry) {
  const ScratchFolder folder;
  const SystemServices usual = System();
  System().decodeLocalText = [](auto) { return "a\nŁódź"; };
  ScratchFolder::Write("C:/Zelk/a.csv", "a\n\xA3\xF3");
  EXPECT_EQ(RowsIn("C:/Zelk/a.csv"), (Texts{"0a|", "Łódź|"}));
  ScratchFolder::Write("C:/Zelk/a.csv", "a\nÉ");
  EXPECT_EQ(RowsIn("C:/Zelk/a.csv"), (Texts{"0a|", "É|"}));
  System() = usual;
}

TEST(VariableTable, SurvivesSavingButForAnEmptyLastRow) {
  const ScratchFolder folder;
  TVariableBase table, loaded;
  table.AddCol("[65552]Web");
  table.AddCol("Имя");
  for (const char* cell : {"Zoë 😀", "", "\"Red\" door", "\"Seestern\"", "a\tb", "two\r\n\"lines\"",
                           "\"", "\"5 inch", "6\"", " a;b ", ""}) {
    table.AddRow();
    table.SetCell(1, table.RowCount() - 1, cell);
  }
  ASSERT_TRUE(table.SaveToFile(ProductPath(kKept)));
  EXPECT_TRUE(ScratchFolder::Read(kKept).starts_with("\xFF\xFE["));
  ASSERT_TRUE(loaded.LoadFromFile(ProductPath(kKept)));
  table.RemoveRow(table.RowCount() - 1);
  EXPECT_TRUE(loaded == table);
}

TEST(VariableTable, KeepsACellWhoseLinesLookLikeRows) {
  const ScratchFolder folder;
  TVariableBase table, loaded;
  table.AddCol("Name");
  table.AddCol("Address");
  table.AddRow();
  table.SetCell(1, 0, "12 Mill Lane\r\nYork\tYO1");
  ASSERT_TRUE(table.SaveToFile(ProductPath(kKept)));
  ASSERT_TRUE(loaded.LoadFromFile(ProductPath(kKept)));
  EXPECT_TRUE(loaded == table);
}

TEST(VariableTable, TheOlderLayoutFindsItsSeparator) {
  const ScratchFolder folder;
  TVariableBase table;
  EXPECT_FALSE(table.LoadFromFileOld(ProductPath(kKept)));
  ScratchFolder::Write(kKept, "a;\tb\tc\n\n\"1;\t\t3\t\n");
  ASSERT_TRUE(table.LoadFromFileOld(ProductPath(kKept)));
  EXPECT_EQ(RowsOf(table), (Texts{"0a;|0b|0c|", "\"1;||3|"}));
}

TEST(VariableTable, NumbersRunDownEachColumn) {
  const std::tuple<CellBlock, Generator, Texts> cases[] = {
      {{0, 1, 1, 1}, {.prefix = "A-"}, {"A-1|A-4|", "A-2|A-5|", "A-3|A-6|"}},
      {{1, 1, 1, 1}, {NumberedCells::kFromStart, 0.5, 0.25}, {"|0.5|", "|0.75|", "||"}},
      {{0, 1, 0, 1},
       {NumberedCells::kToEnd, 0.3, -0.1, 4},
       {"||", "0.3||", "0.2||", "0.1||", "0||"}},
      {{0, 1, 0, 1}, {.cells = NumberedCells::kSelected, .suffix = "x"}, {"||", "1x||", "||"}}};
  for (const auto& [block, generator, rows] : cases) {
    TVariableBase table;
    for (const char* name : {"a", "b"}) table.AddCol(name);
    for (int row = 0; row < 3; ++row) table.AddRow();
    GeneratedCells generated;
    GenerateNumbers(table, block, generator, generated);
    const Texts numbered = RowsOf(table);
    EXPECT_EQ(Texts(numbered.begin() + 1, numbered.end()), rows);

    CurrentQuestioner().person = [](auto...) { return Answer::kNo; };
    GeneratedCells none;
    GenerateNumbers(table, block, {.start = 50}, none);
    EXPECT_EQ(RowsOf(table), numbered);
    GenerateNumbers(table, block, {.start = 50}, generated);
    EXPECT_NE(RowsOf(table), numbered) << "numbers are made anew unasked";
    CurrentQuestioner().person = nullptr;
  }
  TVariableBase names;  // with the empty row that the editor offers
  for (const char* name : {"a", "b"}) names.AddCol(name);
  for (int row = 0; row < 2; ++row) names.AddRow();
  names.SetCell(0, 0, "Anna");
  GeneratedCells generated;
  GenerateNumbers(names, {1, 0, 1, 0}, {}, generated);
  EXPECT_EQ(RowsOf(names), (Texts{"0a|0b|", "Anna|1|", "||"}));
}

TEST(TableEditor, NoEditIsLostByKeysOrByStartingAgain) {
  ToolRun run;
  PerformSteps(run,
               "--tool 50 --press ButtonEditBase --answer [16]Code --press Addcolumn1 "
               "--answer Gone --press Addcolumn1 --set StringGrid1[1,1]=abab "
               "--set StringGrid1[2,1]=second --set StringGrid1[3,1]=third --press Link "
               "--mouse StringGrid1[2,2] --press Deletecolumn1 --press Deleterow1 "
               "--set ReplaceFind=ab --set ReplaceRepalceWith=x --key Return --press ReplaceButton "
               "--answer Web --press Renamecolumn1 "
               "--mouse StringGrid1[3,1] --key Return --key Q --key Return --key Escape");
  EXPECT_EQ(run.Table("StringGrid1"), (Texts{"xab", "third", "q", ""}));
  PerformSteps(run, "--press CloseButton --tool 50");
  EXPECT_EQ(run.Get("StatusBar1"), "Rows: 3");
  EXPECT_EQ(RowsIn(kKept), (Texts{"65552Web|", "xab|", "third|", "q|"}));
}

TEST(TableEditor, TypingGoesOnInANewColumnBesideTexts) {
  ToolRun run;
  const std::string add = " --answer x --press Addcolumn1 ";
  PerformSteps(run, "--tool 50 --press ButtonEditBase" + add + add +
                        "--key A --key Return --key B --key Return" + add + "--key 1 --key Return" +
                        add + "--key 2 --key Return");
  EXPECT_EQ(run.Table("StringGrid1"), (Texts{"a\t\t1\t", "b\t\t\t2", "\t\t\t"}));
  run.Press("CloseButton");
}

TEST(TableEditor, TheQuestionNamesTheRowsThatGo) {
  ToolRun run;
  ScratchFolder::Write(kKept, "a\tb\n1\tAnna\n\tBerta\n");
  PerformSteps(run,
               "--tool 50 --press ButtonEditBase --mouse StringGrid1[1,1] --key 7 --key Return "
               "--answer No --press Deleterow1 --key Shift+Up --answer No --press Deleterow1 "
               "--press CloseButton");
  EXPECT_EQ(run.Messages(), (Texts{"question: Delete row 2 \"Berta\"?",
                                   "question: Delete row 1 \"7\" - 2 \"Berta\"?"}));
}

TEST(TableEditor, AFailureWithAFileIsToldAndCostsNothing) {
  ToolRun run;
  ScratchFolder::Write(kKept, "a\n1");
  ScratchFolder::Write("C:/Zelk/bad.csv", "a\n\"");
  const std::string home = ProductPath("C:/Zelk").string();
  PerformSteps(run, "--tool 50 --press ButtonEditBase --answer " + home +
                        "/bad.csv --press BaseLoadButton --answer " + home +
                        "/bad.csv/x --press BaseSaveButton --answer " + home +
                        "/data.csv --press BaseSaveButton --press CloseButton");
  Texts messages = run.Messages();
  std::erase_if(messages, [](const std::string& one) { return one.ends_with(": "); });  // dialogs
  ASSERT_EQ(messages.size(), 2u);
  EXPECT_NE(messages[0].find("Line 2"), std::string::npos);
  EXPECT_EQ(RowsIn("C:/Zelk/data.csv.txt"), (Texts{"0a|", "1|"}));
}

TEST(Variables, ADamagedKeptTableIsSetAside) {
  ToolRun run;
  ScratchFolder::Write(kKept, "\nprecious");
  PerformSteps(run, "--tool 50 --key Escape");
  EXPECT_EQ(run.Messages().size(), 1u);
  EXPECT_EQ(ScratchFolder::Read("C:/Zelk/temp/temp.txt.damaged"), "\nprecious");
}

TEST(Variables, ATableThatAnotherDeskHasSavedMeanwhileStays) {
  ToolRun run;
  ScratchFolder::Write(kKept, "a\n1");
  run.Tool(50);
  ScratchFolder::Write(kKept, "b\n2");
  PerformSteps(run, "--press ButtonEditBase --press CloseButton --key Escape");
  EXPECT_EQ(ScratchFolder::Read(kKept), "b\n2");
  run.Tool(50);
  ScratchFolder::Write(kKept, "c\n3");
  PerformSteps(run, "--press ButtonEditBase --set StringGrid1[1,1]=4 --press CloseButton");
  EXPECT_EQ(RowsIn(kKept), (Texts{"0b|", "4|"}));
  EXPECT_EQ(ScratchFolder::Read("C:/Zelk/temp/temp.txt.1.bak"), "c\n3");
  ScratchFolder::Write("C:/Zelk/d.txt", "d\n5");
  run.Answer(ProductPath("C:/Zelk/d.txt").string());
  run.Press("ButtonOpenBase");
  EXPECT_EQ(RowsIn("C:/Zelk/temp/temp.txt.2.bak"), (Texts{"0b|", "4|"}));
}

TEST(Variables, OnlyATableThatNoFileHoldsIsReplacedAfterAQuestion) {
  const std::string edit = " --press ButtonEditBase ", close = " --press CloseButton ";
  const std::string open = " --answer HOME/b.csv --press ButtonOpenBase ";
  const std::string type = edit + "--set StringGrid1[1,1]=typed" + close;
  const std::string create = " --press ButtonCreateBaseFromImages ";
  const std::pair<std::string, bool> cases[] = {
      {"", false},  // An older version has kept it, so that it may well be in a file.
      {open, false},
      {open + type, true},
      {open + edit + "--press QRCode" + close, false},
      {edit + "--answer HOME/saved --press BaseSaveButton" + close, false},
      {edit + "--answer HOME/b.csv --press BaseLoadButton" + close, false},
      {create, false},
      {create + type, true}};
  const std::pair<std::string, Texts> replacing[] = {
      {"--answer HOME/c.csv --answer No --press ButtonOpenBase", {"0c|", "3|"}},
      {edit + "--answer HOME/c.csv --answer No --press BaseLoadButton" + close, {"0c|", "3|"}},
      {"--answer No" + create, {"1Image|", "/p/a.png|"}}};
  for (const auto& [before, asks] : cases) {
    for (const auto& [replace, replaced] : replacing) {
      ToolRun run;
      ScratchFolder::Write(kKept, "a\n1");
      ScratchFolder::Write("C:/Zelk/b.csv", "b\n2\n\n\n");
      ScratchFolder::Write("C:/Zelk/c.csv", "c\n3");
      const std::string home = ProductPath("C:/Zelk").string();
      const char* start = "--tool 50 --press ButtonResizeForm --set PageControl1=Collection ";
      PerformSteps(run, start + std::string("--answer /p/a.png --press ButtonAddImage"));
      PerformSteps(run, ReplaceAll(before + "--key Escape " + start + replace, "HOME", home));
      EXPECT_EQ(RowsIn(kKept) != replaced, asks) << before << replace;
    }
  }
}

TEST(Variables, OnlyTablesOfOtherProgramsLoseTheEmptyRowsAtTheirEnd) {
  ToolRun run;
  TVariableBase typed;
  typed.AddCol("a");
  for (const char* cell : {"1", "", "", ""}) {
    typed.AddRow();
    typed.SetCell(0, typed.RowCount() - 1, cell);
  }
  ASSERT_TRUE(typed.SaveToFile(ProductPath("C:/Zelk/typed.txt")));
  const std::string utf16("\xFF\xFE\x5B\x01\n\0001\0\n\0\n\0", 12);  // Its name is a letter.
  ScratchFolder::Write("C:/Zelk/utf16.txt", utf16);
  ScratchFolder::Write("C:/Zelk/tabs.txt", "a\tb\r\n1\t\r\n\t\r\n2\t\r\n\t\r\n\"\"\t\r\n\r\n");
  ScratchFolder::Write("C:/Zelk/blank.txt", "a\tb\n\t\n\t\n");
  ScratchFolder::Write(kKept, "a\n1\n\n\n");
  run.Tool(50);
  EXPECT_EQ(run.Get("StatusBar1"), "Rows: 3");
  const std::pair<const char*, const char*> cases[] = {{"typed.txt", "Rows: 3"},
                                                       {"utf16.txt", "Rows: 1"},
                                                       {"tabs.txt", "Rows: 3"},
                                                       {"blank.txt", "Rows: 2"}};
  for (const auto& [file, rows] : cases) {
    run.Answer((ProductPath("C:/Zelk") / file).string());
    run.Press("ButtonOpenBase");
    EXPECT_EQ(run.Get("StatusBar1"), rows) << file;
  }
}

TEST(Variables, TickedImagesBecomeATable) {
  ToolRun run;
  PerformSteps(run,
               "--tool 50 --press ButtonResizeForm --set PageControl1=Collection "
               "--answer /p/a.png|/p/b.png|/p/c.png --press ButtonAddImage "
               "--set CollectionListView[2,1]=0 --set CollectionFileNames=#2 "
               "--press ButtonCreateBaseFromImages");
  EXPECT_EQ(RowsIn(kKept), (Texts{"1Image|0Filename|", "/p/a.png|a.png|", "/p/c.png|c.png|"}));
}

}  // namespace

}  // namespace variable
