#include "variable/scripts/Script.h"

#include <gtest/gtest.h>

#include "Examples.h"
#include "ScratchFolder.h"
#include "base/IniFile.h"
#include "base/TextFile.h"
#include "bridge/Selection.h"
#include "desk/Steps.h"
#include "desk/ToolRun.h"
#include "variable/scripts/Calculator.h"
#include "variable/scripts/ScriptFiles.h"

namespace variable {

namespace {

const LengthUnit& kMillimetre = *FindUnit("mm");
constexpr const char* kFile = "C:/Zelk/Zelk/ini/TScripts/a.zsc";

TZelkShapes Built(std::string_view script, const LengthUnit& unit = kMillimetre) {
  return BuildScriptShapes(script, ParseScriptOptions(script), unit);
}

TRectDbl BoxOfResult(ToolRun& run) {
  TRectDbl box;
  run.Do([&] { box = ActiveDocument().Selection().Box(); });
  return box;
}

TEST(Calculator, FollowsPrioritiesAndSigns) {
  const std::pair<const char*, double> cases[] = {
      {"1-2*3-4", -9},    {"2^3^2", 64},           {"-2^2", -4},     {"(-3)*2", -6},
      {"2*(0-3)", -6},    {"10--3", 13},           {"5-(-3)", 8},    {"10--3*2+1", 17},
      {"-(-5)", 5},       {"2*(1+-3)", -4},        {"1e-3", 0.001},  {"1e3-1", 999},
      {"1 000", 1000},    {"7 mod 3", 0},          {"(7)MOD(3)", 1}, {"(-7)mod(3)", -1},
      {"(7.5)mod(2)", 0}, {"abc+inf+nan+0x10", 0}, {"size-3", -3},   {"0^0", 1}};
  for (const auto& [text, value] : cases) EXPECT_EQ(TCalculator(text).Calculate(), value) << text;
}

TEST(Calculator, SaysWhatIsWrong) {
  const std::pair<const char*, std::vector<const char*>> cases[] = {
      {"Invalid expression", {"", "2*-3", "2*(-3)", "1+2*(-3)", "--5", "(2)(3)", "5-", "()"}},
      {"Closing parenthesis not found", {"1+2)", "(1+2"}},
      {"Division by zero", {"1/0", "(1)mod(0.4)"}},
      {"The result is out of range", {"(0-2147483648)mod(0-1)", "(0-8)^0.5", "1e300*1e300"}},
      {"Invalid symbol in expression: é", {"2é"}}};
  for (const auto& [message, texts] : cases) {
    for (const char* text : texts) {
      try {
        ADD_FAILURE() << text << " gives " << TCalculator(text).Calculate();
      } catch (const ECalc& error) {
        EXPECT_STREQ(error.what(), message) << text;
      }
    }
  }
}

TEST(Calculator, AVariableIsSetOneTokenAtATime) {
  TCalculator calculator("x*X");
  calculator.SetVariable("X", -2);
  EXPECT_EQ(calculator.Calculate(), 0);
  calculator.SetVariable("x", -2);
  EXPECT_EQ(calculator.Calculate(), 4);
  EXPECT_THROW(calculator.SetVariable("x", 1), ECalc);
}

TEST(Script, NamesAreReplacedAsPlainTextInTheirOrder) {
  const ScriptOptions options = ParseScriptOptions(
      "<option>\nname=\nvalue=9\n<option>\nname=w\ncaption=A\nvalue=1,5\n<option>\nname=w2\n<end>");
  ASSERT_EQ(options.size(), 3u);
  EXPECT_EQ(options[2], (TOption{"w2", "A", "1.5"}));
  EXPECT_EQ(EvaluateScriptLine("W2, -w", options), (std::vector{1.52, -1.5}));
  // Replaced, this would be ten gigabytes.
  const ScriptOptions huge{{"a", "", std::string(1'000'000, '1')}};
  EXPECT_THROW(EvaluateScriptLine(std::string(9'990, 'a'), huge), ECalc);
}

TEST(Script, AValueCountsAsTheNumberThatItComesTo) {
  const auto half = [](const char* bore) {
    return EvaluateScriptLine("bore/2, bore^2", {{"wall", "", "2"}, {"bore", "Bore", bore}}).at(0);
  };
  const std::pair<const char*, double> cases[] = {
      {"6+0.4", 3.2}, {"1 0", 5}, {"-3", -1.5}, {"Wall*2+wall", 3}, {"(7)mod(4)", 1.5}};
  for (const auto& [value, result] : cases) EXPECT_EQ(half(value), result) << value;
  EXPECT_EQ(EvaluateScriptLine("2*x, x^2", {{"x", "", "-3"}}), (std::vector{-6.0, 9.0}));
  EXPECT_EQ(EvaluateScriptLine("a", {{"a", "", "2*hole_ø"}, {"hole_ø", "", "5"}}).at(0), 10);
  for (const char* value : {"8mm", "wal+1", "bore+1", "2*(", "", "1.2.3"}) {
    try {
      ADD_FAILURE() << value << " gives " << half(value);
    } catch (const std::runtime_error& error) {
      EXPECT_EQ(error.what(),
                '"' + std::string(value) + "\" is no number: change the value of Bore.");
    }
  }
}

TEST(Script, DrawsRelativeStepsCurvesAndCirclesInTheUnit) {
  const TZelkShapes shapes = Built(
      "<colorset>\n255,0.5,0.2\n<path>\n5,5\n0.1,0,x\n1,2,3,4\n0,1,0.2,1,0.2,0,x\n-0.3,0,x\n"
      "<circle>\n0,0,9\n1,2,3\n<path>\n0,0\n1,1\n",
      *FindUnit("CM"));
  ASSERT_EQ(shapes.ShapeCount(), 2);  // No header ends the last path.
  const TZelkOnePath& path = shapes.Shape[0].Curve.Path[0];
  EXPECT_TRUE(path.Closed());
  EXPECT_EQ(path.SegmentCount(), 3);
  EXPECT_EQ(path.ArrayOfNodes(5), (TNodeSimple{53, 60}));
  const TShapeColor& color = shapes.Shape[1].Color;
  EXPECT_EQ(std::tuple(color.Fill, color.Outline, color.Width), std::tuple(255, 0, 2.0));
  EXPECT_EQ(shapes.Shape[1].BoundBox(), MakeRect({-20, -10}, {40, 50}));
}

TEST(Script, ATableLaysCopiesOutInRowsRoundTheOrigin) {
  const auto laidOut = [](std::string_view table) {
    return *BuildScriptTable(kSampleScript, ParseScriptOptions(kSampleScript), table, kMillimetre);
  };
  EXPECT_EQ(laidOut("50  3\n9\t0\n9\n9\t1\t1\n").BoundBox(), MakeRect({-175, -25}, {175, 25}));
  EXPECT_EQ(laidOut("۵۰\t۳").BoundBox(), MakeRect({-175, -25}, {175, 25}));
  EXPECT_EQ(laidOut("20000\t2\n0,5\t1").Shape[2].BoundBox().Bottom, 20100 - 20100.5 / 2);
  EXPECT_THROW(laidOut("1\t2000000000"), std::runtime_error);
}

TEST(Script, AValueThatMayMeanThousandsIsRefusedByName) {
  const std::pair<const char*, const char*> cases[] = {{"1,200\t300\t1", "1,200"},
                                                       {"2 1,200 1", "1,200"},
                                                       {"1,200 W\tH\tQty", nullptr},
                                                       {"12,125\t0,500\t1", nullptr},
                                                       {"1 300\t2*3\t1", nullptr}};
  for (const auto& [table, refused] : cases) {
    try {
      RequirePlainValues(table, 2);
      EXPECT_EQ(refused, nullptr) << table;
    } catch (const std::runtime_error& error) {
      EXPECT_NE(std::string(error.what()).find(refused ? refused : "none"), std::string::npos);
    }
  }
}

TEST(Script, TheExamplesDrawClosedOutlines) {
  const auto files = FilesIn(Example("scripts"));
  EXPECT_FALSE(files.empty());
  for (const std::filesystem::path& file : files) {
    const TZelkShapes shapes = Built(ReadTextFile(file).text);
    EXPECT_GT(shapes.ShapeCount(), 0) << file;
    for (const TZelkOneShape& shape : shapes.Shape)
      EXPECT_TRUE(shape.Curve.Path[0].Closed()) << file;
  }
}

TEST(Scripts, WithoutAScriptTheSampleIsOfferedAndSaveMakesItsFile) {
  ToolRun run;
  PerformSteps(run, "--tool 59 --set PageControl1=Script --press Save");
  EXPECT_EQ(run.Get("preset_CB"), "TEST SCRIPT");
  PerformSteps(run,
               "--set PageControl1=Parameters --set ValueListEditor1[1,2]=2,5 --set ecUnits=CM "
               "--press OK --tool 59");
  EXPECT_EQ(BoxOfResult(run), MakeRect({0, 0}, {25, 25}));
  EXPECT_EQ(run.Steps(), std::vector<std::string>{"Zelk "});
  EXPECT_EQ(run.Get("ValueListEditor1[1,2]"), "2.5");
  EXPECT_EQ(run.Get("ecUnits"), "CM");
  PerformSteps(run, "--press ProfileDelete --press Close");
  EXPECT_TRUE(LoadScriptList().empty());
}

TEST(Scripts, ApplyKeepsEachOptionOnceWithItsOwnValue) {
  ToolRun run;
  ScratchFolder::Write(kFile,
                       "note\nname=Two\n<option>\nname=a\ncaption=Side\nvalue=1\n<circle>\na,b,1\n"
                       "<option>\nname=b\nvalue=2\n<end>");
  PerformSteps(run, "--tool 59 --mouse ValueListEditor1[1,2] --key 1 --key Tab --key 7");
  PerformSteps(run, "--press Apply --press OK");
  EXPECT_EQ(
      ScratchFolder::Read(kFile),
      "<information>\r\n  name=Two\r\n<option>\r\n  name=a\r\n  caption=Side\r\n  value=1\r\n"
      "<option>\r\n  name=b\r\n  caption=Side\r\n  value=7\r\n<circle>\r\n  a,b,1\r\n<end>\r\n");
}

TEST(Scripts, ADamagedScriptNamesItsLineAndCanBeMended) {
  ToolRun run;
  ScratchFolder::Write(kFile, "<information>\nname=Bad\n<circle>\n0,0,(5\n<end>");
  PerformSteps(run, "--tool 59 --press OK");
  EXPECT_EQ(run.Messages(),
            std::vector<std::string>(2, "error: Line 4: Closing parenthesis not found"));
  run.Set("PageControl1", "Script");
  run.Set("Memo1", "<information>\nname=Good\n<option>\nname=r\nvalue=5\n<circle>\n0,0,r\n<end>");
  run.Press("OK");
  EXPECT_NEAR(BoxOfResult(run).Width(), 10, 1e-9);
  EXPECT_EQ(LoadScriptList().at(0).Name, "Good");
}

TEST(Scripts, AFileThatDrawsNothingIsNotOverwritten) {
  using namespace std::string_literals;
  ToolRun run;
  for (const std::string& text : {"<Path>\n0,0\n5,5\n<end>"s, "PK\n\0\0"s}) {
    ScratchFolder::Write(kFile, text);
    PerformSteps(run, "--tool 59 --press Apply --press Close");
    EXPECT_EQ(ScratchFolder::Read(kFile), text);
  }
  const std::string refusal = "error: The script has no <path> and no <circle>.";
  EXPECT_EQ(run.Messages(), (std::vector{refusal, "error: Line 2: This is no text."s, refusal}));
}

TEST(Scripts, AChangedTextIsNeitherLostNorStoredUnasked) {
  ToolRun run;
  const std::string good = "<information>\r\nname=Good\r\n<circle>\r\n0,0,5\r\n<end>\r\n";
  ScratchFolder::Write(kFile, good);
  PerformSteps(run, "--tool 59 --set PageControl1=Script --set Memo1=half-typed");
  PerformSteps(run, "--answer Cancel --press ButtonCancel");
  EXPECT_EQ(run.Get("Memo1"), "half-typed");
  PerformSteps(run, "--answer Cancel --set preset_CB=Good --answer No --press ProfileDelete");
  EXPECT_EQ(run.Get("Memo1"), "half-typed");
  PerformSteps(run, "--answer No --set preset_CB=Good --press ButtonCancel");
  EXPECT_EQ(run.Messages().size(), 4);
  EXPECT_EQ(ScratchFolder::Read(kFile), good);
  PerformSteps(
      run,
      "--tool 59 --set PageControl1=Script --set Memo1=typed --answer Yes --press ButtonCancel");
  EXPECT_EQ(ScratchFolder::Read(kFile), "typed\r\n");
}

TEST(Scripts, ATypedTableStaysWithItsScript) {
  ToolRun run;
  const std::string other =
      "<information>\nname=Other\n<option>\nname=r\nvalue=5\n<circle>\n0,0,r\n";
  ScratchFolder::Write(kFile, kSampleScript);
  ScratchFolder::Write("C:/Zelk/Zelk/ini/TScripts/b.zsc", other);
  const auto table = [&](const char* steps) {
    PerformSteps(run, steps);
    run.Set("PageControl2", "Table");
    return run.Get("ValueMemo1");
  };
  EXPECT_EQ(table("--tool 59 --set PageControl2=Table --set ValueMemo1=70 "
                  "--set PageControl1=Script --press Try --set PageControl1=Parameters"),
            "100\t1")
      << "set by a step";
  PerformSteps(run, "--key Tab --key Ctrl+A --key 7 --key Space --key 2 --key Return");
  for (const char* steps : {"--set PageControl1=Script --press Try --set PageControl1=Parameters",
                            "--set preset_CB=Other --set preset_CB=#1", "--press OK --tool 59"}) {
    EXPECT_EQ(table(steps), "7 2\n") << steps;
  }
  EXPECT_EQ(table("--set preset_CB=Other"), "5\t1");
  PerformSteps(run, "--set preset_CB=#1 --set PageControl1=Script");
  run.Set("Memo1", other);
  EXPECT_EQ(table("--press Try --set PageControl1=Parameters"), "7 2\n") << "another option";
  EXPECT_EQ(table("--set preset_CB=#2 --set preset_CB=#1"), "7 2\n");
  IniWriteString("C:/Zelk/Zelk/ini/TScripts/Config.ini", "Table a.zsc", "Lines", "8 3");
  EXPECT_EQ(table("--press Close --tool 59"), "8 3") << "typed in another desk meanwhile";
  const std::string longer = ScratchFolder::Read(kFile) + "<end>\r\n";
  ScratchFolder::Write(kFile, longer);
  run.Press("OK");
  EXPECT_EQ(ScratchFolder::Read(kFile), longer) << "so is the text";
}

TEST(Scripts, AGeneratedScriptDrawsTheSelectionAgain) {
  ToolRun run;
  run.Do([] { ActiveDocument().ActiveLayer().CreateEllipse(-30, 40, 20, 10).AddToSelection(); });
  PerformSteps(
      run, "--tool 59 --set ecUnits=inch --set PageControl1=Script --press Generate --press OK");
  run.Do([] {
    const IVGShape group = ActiveDocument().Selection().Shape(1);
    ASSERT_EQ(group.Type(), VGShapeType::Group);
    const TZelkOnePath path = CreateCurveFromShape(group).Path.at(0);
    EXPECT_NEAR(std::abs(path.Area()), 628, 3);
    EXPECT_LT(Distance(path.BoundBox().Centre(), {-30, 40}), 0.01);
  });
}

}  // namespace

}  // namespace variable
