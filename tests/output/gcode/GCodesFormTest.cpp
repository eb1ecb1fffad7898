#include <gtest/gtest.h>

#include <QApplication>
#include <QComboBox>
#include <QTabWidget>

#include "ScratchFolder.h"
#include "desk/Steps.h"
#include "desk/ToolRun.h"
#include "host/IVGDocument.h"
#include "output/gcode/Presets.h"
#include "ui/Preview.h"

namespace output {

namespace {

using Texts = std::vector<std::string>;

const std::string kFolder = "C:/Zelk/Zelk/ini/TGCodes/";

TEST(GCodePresets, FillInWhatTheFilesLack) {
  const ScratchFolder folder;
  folder.Write(kFolder + "Job.ini", "[A]\nIndex=7\nDepth=2,5\n[B]\nDepth=deep\n");
  folder.Write(
      kFolder + "CNC.ini",
      "[A]\nTableHeadCount=9\n[B]\nTableHeadCount=0\nTableHeadOrder0=1\nTableHeadOrder1=0");
  const GCodePresets presets = LoadGCodeSettings();
  EXPECT_EQ(presets.GCodeJobs, (std::vector<TOneJob>{{.Name = "A", .Depth = 2.5, .Index = 7},
                                                     {.Name = "B", .Index = 8}}));
  EXPECT_EQ(presets.GCodeCNCs,
            (std::vector<TCNC>{{.Name = "A", .HeadCount = 4, .JobIndex = {7, 7, 7, 7}},
                               {.Name = "B", .Index = 1, .JobIndex = {7, 7, 7, 7}}}));
  EXPECT_EQ(presets.GCodeTools, std::vector<TOneTool>(1));
}

TEST(GCodePresets, OfTwoDesksEachKeepsWhatTheOtherHasSaved) {
  const ScratchFolder folder;
  const GCodePresets opened{.GCodeJobs = {{.Name = "A"}, {.Name = "B", .Index = 1}}};
  SaveGCodeSettings(opened, {});
  GCodePresets first = opened, last = opened;
  RenamePreset(first.GCodeJobs, 0, "Renamed");
  AddPreset(first, first.GCodeJobs, first.GCodeJobs[0], "New");
  last.GCodeJobs[1].Depth = 5;
  AddPreset(last, last.GCodeJobs, last.GCodeJobs[1], "New");
  last.GCodeCNCs[0].JobIndex[0] = last.GCodeJobs[2].Index;
  SaveGCodeSettings(first, opened);
  SaveGCodeSettings(last, opened);
  const GCodePresets saved = LoadGCodeSettings();
  EXPECT_EQ(saved.GCodeJobs, (std::vector<TOneJob>{{.Name = "Renamed"},
                                                   {.Name = "B", .Depth = 5, .Index = 1},
                                                   {.Name = "New", .Depth = 5, .Index = 3},
                                                   {.Name = "New 2", .Index = 2}}));
  EXPECT_EQ(saved.GCodeCNCs[0].JobIndex[0], 3);
}

// A black square and a red one.
class GCodesWindow : public testing::Test {
 protected:
  GCodesWindow() {
    run.Do([] {
      const IVGLayer layer = ActiveDocument().ActiveLayer();
      layer.CreateRectangle(0, 0, 100, 100);
      layer.CreateRectangle(500, 0, 600, 100).Outline().SetColor(IVGColor::Rgb(255, 0, 0));
    });
    PerformSteps(run, "--select all --tool 57");
  }
  ~GCodesWindow() override { run.CloseWindows(); }

  std::string Export() {
    run.Answer(ProductPath("C:/Zelk/out").string());
    run.Press("ButtonExport");
    return ScratchFolder::Read("C:/Zelk/out.cnc");
  }
  ToolRun run;
};

TEST_F(GCodesWindow, EachHeadCutsItsColorWithItsJobAndTool) {
  PerformSteps(run,
               "--set JobDepth=6 --set MethodPage=Tools --press ToolNameButtonAdd "
               "--set ToolRPM=900 --set MethodPage=#3 --set TableHeadCount=2 --set MethodPage=Main "
               "--mouse CNCHeadList[2,1] --press JobNameButtonAdd --set JobDepth=1 "
               "--set JobToolIndex=#2 --mouse PCC=600,50,right --press 'Head #2' "
               "--mouse CNCHeadList[2,1]=right --press 'Set first'");
  EXPECT_EQ(run.Table("CNCHeadList"), (Texts{"Head #2\nJob #1 (new)", "Head #1\nJob #1"}));
  EXPECT_EQ(run.Table("ColorListBox"), (Texts{"Head #1", "Head #2"}));
  const std::string program = Export();
  std::size_t at = 0;
  for (const char* next : {"M6 T2", "S900", "X500.000", "Z-1.000", "M6 T1", "S15000", "Z-6.000"}) {
    at = program.find(next, at);
    ASSERT_NE(at, program.npos) << next << " in " << program;
  }

  PerformSteps(run, "--set MethodPage=#3 --set TableHeadCount=1 --set MethodPage=Main");
  EXPECT_EQ(run.Table("CNCHeadList"), Texts{"Head #1\nJob #1"});
  EXPECT_EQ(run.Table("ColorListBox"), (Texts{"Head #1", "Head #1"}));
}

// A person turns the pages here. Steps go on with the first head, and with the last cutter.
TEST_F(GCodesWindow, TheChosenHeadStaysChosen) {
  const auto turnTo = [this](int page) {
    run.Do([=] {
      QApplication::activeModalWidget()
          ->findChild<QTabWidget*>("MethodPage")
          ->setCurrentIndex(page);
    });
  };
  PerformSteps(run,
               "--set JobDepth=6 --set MethodPage=#3 --set TableHeadCount=2 --set MethodPage=Main "
               "--mouse CNCHeadList[2,1] --press JobNameButtonAdd");
  turnTo(1);
  run.Press("ToolNameButtonAdd");
  turnTo(0);
  PerformSteps(run, "--set JobToolIndex=#2 --mouse ColorListBox[2,1]=right --press 'Head #2'");
  turnTo(1);
  EXPECT_EQ(run.Get("ToolNameCB"), "Tool #1 (new)") << "the job's own";
  run.Set("ToolNameCB", "#1");
  turnTo(2);
  turnTo(1);
  EXPECT_EQ(run.Get("ToolNameCB"), "Tool #1") << "the one that was chosen here";
  turnTo(0);
  turnTo(1);
  EXPECT_EQ(run.Get("ToolNameCB"), "Tool #1") << "the job's own has not changed";
  turnTo(0);
  run.Press("SpeedButtonJobTool");
  EXPECT_EQ(run.Get("ToolNameCB"), "Tool #1 (new)");
  turnTo(0);
  run.Set("JobDepth", "1");
  run.Do([] {
    Q_EMIT QApplication::activeModalWidget()->findChild<QComboBox*>("CNCCB")->activated(0);
  });
  PerformSteps(run, "--answer Copy --press ProfileAdd");
  EXPECT_EQ(run.Get("JobDepth"), "1.000");
  EXPECT_EQ(run.Table("ColorListBox"), (Texts{"Head #1", "Head #2"}));
  PerformSteps(run, "--set MethodPage=Tools --set MethodPage=Main");
  EXPECT_EQ(run.Get("JobDepth"), "6.000");
  run.Press("ButtonCancel");
  const std::vector<TOneJob> jobs = LoadGCodeSettings().GCodeJobs;
  EXPECT_EQ(std::pair(jobs[0].Depth, jobs[1].Depth), std::pair(6.f, 1.f));
}

TEST_F(GCodesWindow, WhatWasDeletedHasNoSuccessorUnasked) {
  const auto refuses = [this] {
    run.Messages();
    run.Press("ButtonExport");
    const Texts messages = run.Messages();
    return messages.size() == 1 && messages[0].starts_with("error: Bad parameters.");
  };
  PerformSteps(run,
               "--set MethodPage=Tools --press ToolNameButtonAdd --set MethodPage=Main "
               "--set JobToolIndex=#2 --set MethodPage=Tools --press ToolNameButtonDelete "
               "--press ToolNameButtonAdd --set MethodPage=Main");
  EXPECT_EQ(run.Get("JobToolIndex"), "");
  EXPECT_TRUE(refuses());
  PerformSteps(run,
               "--set JobToolIndex=#1 --answer Other --press ProfileAdd --press JobNameButtonAdd "
               "--set CNCCB=#1 --set JobNameCB=#2 --press JobNameButtonDelete "
               "--press JobNameButtonAdd --set JobNameCB=#1");
  EXPECT_FALSE(refuses());
  run.Set("CNCCB", "Other");
  EXPECT_EQ(run.Get("JobNameCB"), "");
  EXPECT_TRUE(refuses());
  run.Press("ButtonCancel");
  PerformSteps(run, "--tool 57 --set CNCCB=#1 --press JobNameButtonAdd --set CNCCB=Other");
  EXPECT_EQ(run.Get("JobNameCB"), "");
}

TEST_F(GCodesWindow, PresetsKeepTheirOwnValuesAndNames) {
  PerformSteps(run,
               "--set JobDepth=6 --press JobNameButtonAdd --set JobDepth=1 --set JobNameCB=#1 "
               "--press JobNameButtonAdd --press JobNameButtonAdd --press JobNameButtonDelete "
               "--answer 'job #1' --press JobNameButtonEdit --answer a]b --press JobNameButtonEdit "
               "--answer Big --press ProfileAdd --set MethodPage=#3 --set ecUnits=CM "
               "--set TableWidth=300");
  run.Set("TableCusInLines", "G21\nG17 G90\n");
  run.Press("ButtonCancel");
  const Texts messages = run.Messages();
  EXPECT_EQ(std::ranges::count_if(messages, [](auto& one) { return one.starts_with("error"); }), 2);
  const GCodePresets saved = LoadGCodeSettings();
  EXPECT_EQ(saved.GCodeJobs,
            (std::vector<TOneJob>{{.Depth = 6},
                                  {.Name = "Job #1 (new)", .Depth = 1, .Index = 1},
                                  {.Name = "Job #1 (new) 2", .Depth = 6, .Index = 2}}));
  ASSERT_EQ(saved.GCodeCNCs.size(), 2u);
  EXPECT_EQ(saved.GCodeCNCs[0], (TCNC{.JobIndex = {2, 0, 0, 0}}));
  EXPECT_EQ(saved.GCodeCNCs[1].TableCusInLines, "G21|G17 G90");

  run.Tool(57);
  EXPECT_EQ(run.Get("CNCCB"), "Big");
  EXPECT_EQ(run.Get("JobNameCB"), "Job #1 (new) 2");
  EXPECT_EQ(run.Get("TableWidth"), "300.0000");
}

TEST_F(GCodesWindow, WhatAnotherDeskHasSavedMeanwhileStays) {
  const Texts files{"CNC.ini", "Job.ini", "Tool.ini", "Config.ini"};
  const std::string theirs = "[Main]\nSelected=1\n[Other]\nIndex=1\n";
  for (const std::string& file : files) ScratchFolder::Write(kFolder + file, theirs);
  run.Press("ButtonCancel");
  for (const std::string& file : files) EXPECT_EQ(ScratchFolder::Read(kFolder + file), theirs);
}

TEST_F(GCodesWindow, AFilledPartHasItsBridgesHoweverItWasRead) {
  run.Press("ButtonCancel");
  run.Do([] { ActiveDocument().ActiveLayer().Shapes().Shape(2).Fill().SetColor({}); });
  for (const std::string failure : {"", "--fail ExportSelection "}) {
    PerformSteps(run, failure +
                          "--select all --tool 57 --set JobDepth=6 "
                          "--set 'JobPage=Bridge parameters' --set JobBridgeCount=1 "
                          "--set JobBridgeThickness=2 --press ButtonGenerate");
    std::size_t bridges = 0;
    for (const std::string& line : run.Table("GCodeListView"))
      bridges += line.find("Z-4.000") != std::string::npos;
    EXPECT_EQ(bridges, 2u) << failure;
    run.Press("ButtonCancel");
  }
}

TEST_F(GCodesWindow, TheFileIsNeverOlderThanTheNumbers) {
  const Texts steps = run.Steps();
  PerformSteps(run, "--set JobDepth=6 --press Generate --set JobDepth=2");
  EXPECT_NE(Export().find("G1 Z-2.000"), std::string::npos);
  EXPECT_EQ(run.Get("GCodeListView[10,1]"), "N9 G1 Z-2.000 F5000.000");
  EXPECT_EQ(run.Steps(), steps);
}

TEST_F(GCodesWindow, TellsWhatCannotBeCutOrWritten) {
  std::filesystem::create_directories(ProductPath("C:/Zelk/folder.nc"));
  run.Answer(ProductPath("C:/Zelk/folder.nc").string());
  run.Press("ButtonExport");
  EXPECT_TRUE(run.Messages().back().starts_with("error: The file can't be written:"));
  PerformSteps(run,
               "--mouse ColorListBox[1,1]=right --press 'Do not process' "
               "--mouse ColorListBox[2,1]=right --press 'Do not process' --press ButtonExport");
  EXPECT_EQ(run.Messages(), Texts{"error: Generate paths first."});
}

TEST_F(GCodesWindow, PlayGeneratesFirst) {
  PerformSteps(run, "--set DrawHead1=1 --press SimulationSpeedButton3");
  EXPECT_EQ(run.Get("SimulationSpeedButton2"), "1");
  EXPECT_EQ(run.Get("PCC"), "4 shapes");  // the table, the travel and two squares
  PerformSteps(run, "--press SimulationSpeedButton1 --set SimulationScrollBar=200");
  run.Press("SimulationSpeedButton0");
  EXPECT_EQ(run.Get("SimulationScrollBar"), "0");
}

TEST_F(GCodesWindow, HidesUnusedLinesOfTheDrawingButNoWayInTheirColor) {
  run.CloseWindows();
  run.Do([] {  // The way round a square is blue, too.
    ActiveDocument().Selection().Shape(1).Outline().SetColor(IVGColor::Rgb(0, 0, 255));
  });
  const auto shownPaths = [this](const std::string& steps) {
    PerformSteps(run, steps);
    std::ptrdiff_t count = 0;
    run.Do([&] {
      const auto* picture = static_cast<TZelkPreviewImage*>(
          QApplication::activeModalWidget()->findChild<QWidget*>("PCC"));
      for (const PreviewShape& shape : picture->Shapes)
        count += std::ranges::count(shape.Path, true, &PreviewPath::Enabled);
    });
    return count;
  };
  // The table and the black square, and then also the travel.
  EXPECT_EQ(shownPaths("--tool 57 --mouse ColorListBox[2,1]=right --press 'Do not process'"), 2);
  EXPECT_EQ(shownPaths("--press ButtonGenerate --set DrawHead1=1"), 3);
}

}  // namespace

}  // namespace output
