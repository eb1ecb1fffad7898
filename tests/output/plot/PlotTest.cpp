// From the selection to the plotter: what is read, what is sent, and what is told when it fails.
#include "output/plot/Plot.h"

#include "Curves.h"
#include "CutPlot.h"
#include "base/Clock.h"
#include "base/SafeFile.h"
#include "output/plot/Delivery.h"
#include "output/plot/JobReader.h"

namespace output {

namespace {

constexpr const char* kMarkAndLog =
    "--tool 1 --set PageControl1=Prepress --set MarkPlot=1 --set PageControl1=Options "
    "--set WriteLOGS=1 --set PageControl1=Main ";

TEST_F(CutPlot, OnePressCutsAndLeavesTheDrawingAlone) {
  DrawRedAndBlue();
  const Texts shapes = run.Shapes(), steps = run.Steps();
  Do("--tool 1 --key Return");
  EXPECT_EQ(run.Window(), "");
  EXPECT_EQ(run.Messages(), Texts{});
  EXPECT_EQ(queue, "Cutter");
  EXPECT_EQ(sent, Texts{ScratchFolder::Read(kOutputFile)});
  // A millimetre is 40 units: 50 x 40 = 2000 along and 100 x 40 = 4000 across, each with the shift
  // of 0.1 mm, 4 units.
  EXPECT_NE(sent.at(0).find("PD2004 4004;"), std::string::npos)
      << sent[0];  // the upper left corner
  EXPECT_EQ(run.Shapes(), shapes);
  EXPECT_EQ(run.Steps(), steps);
  EXPECT_FALSE(exists(ProductPath(kLogFolder)));
}

TEST_F(CutPlot, MarksAndLogsWhatWasCut) {
  printers = {"\\\\shop/vinyl"};
  AddRectangle({20, 60, 120, 10}, IVGColor::Rgb(255, 0, 0).Named("=Красный"));
  SetClock([] { return LocalTime{.year = 2031, .month = 3}; });
  Do(std::string(kMarkAndLog) + "--set CloseAfterPrint=0 --press ButtonPLOT --press ButtonPLOT");
  // The length is 2 x (100 + 50) = 300 mm and the area 0.1 x 0.05 = 0.005 m2. The apostrophe keeps
  // a spreadsheet from reading a colour name that begins with = as a formula. The line is built
  // before the clock is reset.
  const std::string line = DateText(Now()) + "  " + TimeText(Now()) + ";;300;0.005;'=Красный;\r\n";
  SetClock({});
  // Month and plotter name the file. The backslashes and the slash become underscores, as they
  // would be read as folders. Two cuts give two lines under a single header.
  EXPECT_EQ(ReadTextFile(ProductPath("C:/Zelk/logs/2031_03_[__shop_vinyl].csv")).text,
            "Date and Time; File name; Length (mm);Area(m2);Color;\r\n" + line + line);
  run.Press("ButtonClose");
  EXPECT_EQ(run.Steps().at(0), "Zelk Cut/plot");
  run.Do([] {
    const IVGShapeRange mark = ActiveDocument().Selection().Shape(1).Members();
    EXPECT_EQ(mark.Count(), 2);
    EXPECT_EQ(mark.Box(), (TRectDbl{20, 60, 120, 10}));
  });
}

TEST_F(CutPlot, AJobThatDidNotLeaveIsNeitherMarkedNorLogged) {
  DrawRedAndBlue();
  const Texts steps = run.Steps();
  // Reading the messages empties the list, so the first call drops those of earlier steps. Only
  // errors are compared, because questions may come up too. After a failure the window must still
  // be open for another try.
  const auto expect = [&](const std::string& cut, const Texts& told) {
    run.Messages();
    Do(cut);
    Texts errors = run.Messages();
    std::erase_if(errors, [](const std::string& one) { return !one.starts_with("error"); });
    EXPECT_EQ(errors, told) << cut;
    EXPECT_EQ(run.Window(), "Zelk - Cut/plot");
  };
  Do(kMarkAndLog);
  refusal = "The queue takes no jobs.";
  expect("--press ButtonPLOT", {"error: WinAPI error! The queue takes no jobs."});
  printers.clear();
  expect("--press ButtonPLOT", {"error: WinAPI error! \rWrong plotter name."});
  expect("--press ContourCutStart", {"error: The sender program is missing: " +
                                     ProductPath("C:/Zelk/ZelkCom20.exe").string()});
  expect("--set PrinterName=FILE --answer Cancel --press ButtonPLOT", {});
  // A bare file name has no folder, the next answer names a folder that does not exist, and the
  // path that ends in a slash has no file name.
  expect("--answer sign.plt --press ButtonPLOT", {"error: No Such Directory!"});
  expect("--answer C:/Zelk/none/sign.plt --press ButtonPLOT", {"error: No Such Directory!"});
  expect("--answer " + ProductPath("C:/Zelk/temp").string() + "/ --press ButtonPLOT",
         {"error: Wrong FileName!"});
  expect("--set PageControl1=Color --set ListColor[1,1]=0 --press ButtonPLOT",
         {"error: Select a color to cut."});
  run.Press("ButtonClose");
  EXPECT_EQ(run.Steps(), steps);
  EXPECT_FALSE(exists(ProductPath(kLogFolder)));
}

TEST_F(CutPlot, ThePlotFileSurvivesBeingCopiedOntoItself) {
  DrawRedAndBlue();
  // The second answer is another spelling of the path of the output file. A comparison of the
  // texts would miss that, and copying a file onto itself could leave it empty.
  for (const char* answer : {"OK", "C:/Zelk/temp/../temp/temp.plt", "C:/Zelk/sign.plt"}) {
    Do(std::string("--tool 1 --set PrinterName=FILE --answer ") + answer + " --press ButtonPLOT");
    EXPECT_EQ(run.Window(), "");
    EXPECT_TRUE(ScratchFolder::Read(kOutputFile).starts_with("IN;\r\nPU"));
  }
  EXPECT_EQ(ScratchFolder::Read("C:/Zelk/sign.plt"), ScratchFolder::Read(kOutputFile));
  EXPECT_EQ(sent, Texts{});
}

// The question for a file name may stand for minutes.
TEST_F(CutPlot, AnotherWindowsPlotFileIsNotTaken) {
  TParameters parameters;
  parameters.SaveToFile = true;
  // The output file is shared, so another window may overwrite it before the copy is made. What
  // arrives must be the text handed to SendPLTToPlotter, even when the chosen name is the output
  // file itself.
  for (const std::string_view name : {std::string_view("C:/Zelk/sign.plt"), kOutputFile}) {
    Do("--answer " + std::string(name));
    run.Do([&] {
      WritePLTFile("another");
      SendPLTToPlotter(parameters, "own");
    });
    EXPECT_EQ(ScratchFolder::Read(name), "own");
  }
}

TEST_F(CutPlot, AsksBeforeItReplacesADrawing) {
  DrawRedAndBlue();
  Write("C:/Zelk/sign.svg", "<svg/>");
  Do("--tool 1 --set PrinterName=FILE --answer C:/Zelk/sign.svg --answer No --press ButtonPLOT");
  EXPECT_EQ(run.Messages().back(), "question: A file of this name exists. Replace it?");
  EXPECT_EQ(ScratchFolder::Read("C:/Zelk/sign.svg"), "<svg/>");
  Do("--answer C:/Zelk/sign.svg --answer Yes --press ButtonPLOT");
  EXPECT_EQ(ScratchFolder::Read("C:/Zelk/sign.svg"), ScratchFolder::Read(kOutputFile));
}

TEST_F(CutPlot, HandsAContourCutToTheSenderProgram) {
  DrawRedAndBlue();
  Write("C:/Zelk/ZelkCom10.exe", "");
  Write("C:/Zelk/ZelkCom20.exe", "");
  Write(kPlottersFile, "[Cutter]\nUseZELKCOM=1\nCarDX=10\nCarDY=-2\nScaleFactorX=110\n");
  const std::string file = ProductPath(kOutputFile).string();
  Do("--tool 1 --set CloseAfterPrint=0 --press ButtonPLOT");
  const std::string plain = ReadWholeFile(file);
  run.Press("ContourCutStart");
  const auto told = [](const char* key) { return Stored("C:/Zelk/ini/COM.ini", "ZelkCom", key); };
  EXPECT_EQ(started, (Texts{"ZelkCom20.exe", file, told("HPDLCC")}));
  // Millimetres times 40 units times the scale of 110 %: 10 x 40 x 1.1 = 440 and -2 x 40 x 1.1 =
  // -88.
  EXPECT_EQ(told("CarriageDX") + " " + told("CarriageDY"), "440 -88");
  // The offset of the carriage goes to COM.ini only, so the plot file is the same as for a plain
  // cut.
  EXPECT_EQ(ReadWholeFile(file), plain);
  Do("--press ButtonRollDown --press ButtonClose");
  EXPECT_EQ(started, (Texts{"ZelkCom10.exe", file}));
  EXPECT_EQ(sent, Texts{});
}

TEST_F(CutPlot, ChecksTheMediaThatTheTickedColoursNeed) {
  DrawRedAndBlue();
  Do("--tool 1 --set PageControl1=Color --set ListColor[2,1]=0 --set PageControl1=Layout "
     "--set SizeWScale=200 --set PositionDX=5 --set PageControl1=Prepress --set CheckMedia=1 "
     "--answer No --press ButtonPLOT");
  // Only the shape of 20 x 10 mm is ticked, 40 x 20 at 200 %. With PositionDX=5 the frame spans 45
  // x 40 = 1800 and 20 x 40 = 800. It is sent before the question, so the answer No still leaves
  // this one job.
  EXPECT_EQ(sent, Texts{"IN;PU0 0;PU0 1800;PU800 1800;PU800 0;PU0 0;\r\n"});
  Do("--answer Yes --press ButtonPLOT");
  EXPECT_EQ(sent.size(), 3u);
}

TEST_F(CutPlot, LooksForTheMarksOfARolandGx) {
  AddRectangle({0, 10, 10, 0}, {});
  AddRectangle({50, 60, 70, 40}, IVGColor::Rgb(255, 0, 255));
  Do("--tool 1 --set PageControl1=Prepress --set CropMarkCB=#2 --answer No --press ButtonPLOT "
     "--press ButtonClose");
  EXPECT_EQ(run.Messages(), Texts{"error: Cannot find cropmarks! Continue?"});
  EXPECT_EQ(sent, Texts{});
  AddRectangle({190, 100, 200, 90}, {});
  Do("--tool 1 --press ButtonPLOT");
  EXPECT_EQ(run.Messages(), Texts{});
  // The marks are squares of 10 mm with centres at 5, 5 and 195, 95. Hence the start at 5 x 40 =
  // 200 and the distances 190 x 40 = 7600 and 90 x 40 = 3600. The corner of the contour is 70 x 40
  // = 2800 and 60 x 40 = 2400.
  for (const char* part : {"200,200,7600,3600,4", "IN;EC0;\r\n", "PD2800,2400;", "!PG;!PG-20;"}) {
    EXPECT_NE(sent.at(0).find(part), std::string::npos) << part;
  }
  EXPECT_EQ(sent[0].find("PD400,400;"), std::string::npos);

  // A drag knife goes beyond the corner, and nothing else moves.
  Write(kPlottersFile, "[Cutter]\nKnifeOffset=1\n");
  Do("--tool 1 --press ButtonPLOT");
  // The offset of 1 mm adds 40 units to the corner of the contour, but the distance between the
  // marks stays.
  EXPECT_NE(sent.at(1).find("200,200,7600,3600,4"), std::string::npos);
  EXPECT_NE(sent[1].find("PD2840,2400;"), std::string::npos);
  EXPECT_EQ(sent[1].find("PD440,400;"), std::string::npos);

  // Without the colour of the marks, the contour would be cut in the wrong place.
  Do("--tool 1 --set PageControl1=Color --set ListColor[2,1]=0 --answer No --press ButtonPLOT "
     "--press ButtonClose");
  EXPECT_EQ(run.Messages(), Texts{"error: Cannot find cropmarks! Continue?"});
  EXPECT_EQ(sent.size(), 2u);
}

// When ExportSelection fails, the curves have to be read another way, and both ways must give the
// same text. The ellipse brings in a shape that is not made of straight lines.
TEST_F(CutPlot, CutsTheSameWhenTheExportFails) {
  DrawRedAndBlue();
  AddRectangle({0, 5, 5, 0}, {});
  run.Do([] { ActiveDocument().ActiveLayer().CreateEllipse(60, 30, 8, 5); });
  Do("--select all --tool 1 --press ButtonPLOT --fail ExportSelection --tool 1 "
     "--set PageControl1=Color");
  EXPECT_TRUE(run.Messages().at(0).starts_with("error: Error CXM export.\r"));
  EXPECT_EQ(run.Table("ListColor").size(), 5u);  // a black fill is a colour, no fill another one
  run.Press("ButtonPLOT");
  EXPECT_EQ(sent.at(0), sent.at(1));
}

TEST_F(CutPlot, RefusesADamagedExport) {
  DrawRedAndBlue();
  Do("--tool 1 --press ButtonClose");
  const std::filesystem::path file = ProductPath("C:/Zelk/temp/temp.cmx");
  const std::string whole = ReadWholeFile(file);
  TCMXRecords records;
  ASSERT_TRUE(LoadCMXFile(file, records));
  std::string withoutSize = whole;  // of the page's first command
  // The name "page" and the size of the chunk take 8 bytes, so the next two hold the size of the
  // first command. With a size of zero a reader would never get past it.
  withoutSize.replace(whole.find("page") + 8, 2, 2, '\0');
  for (const std::string& damaged : {withoutSize, whole.substr(0, 300), std::string("RIFF")}) {
    WriteFileSafely(file, damaged);
    EXPECT_FALSE(LoadCMXFile(file, records));
    // A failed load leaves the records of the last good one in place.
    EXPECT_EQ(records.size(), 2u);
  }
}

TEST_F(CutPlot, RefusesCurvesThatAreLargerThanTheSelection) {
  PlotJob job;
  // A square of 15.1 mm cannot belong to a selection of 10 mm, so the job stops before a plot file
  // is written.
  job.PlotRecords = {Square(0, 0, 15.1)};
  job.PlotSelectionRect = Square(0, 0).PointRect;
  PrepareForDisplay(job, false);
  Progress unseen;
  EXPECT_THROW(RunPlotJob(job, {}, unseen), std::runtime_error);
  EXPECT_FALSE(exists(ProductPath(kOutputFile)));
}

TEST_F(CutPlot, AStoppedRunSendsNothing) {
  PlotJob job;
  job.PlotRecords = {Square(0, 0)};
  job.PlotSelectionRect = job.PlotRecords[0].PointRect;
  PrepareForDisplay(job, false);
  // The callback says no only at 100 percent, the last moment at which stopping must still hold
  // back the job.
  Progress stopped([](int percent) { return percent < 100; });
  EXPECT_FALSE(RunPlotJob(job, {}, stopped));
  EXPECT_EQ(sent, Texts{});
}

TEST_F(CutPlot, NamesADamagedSettingsFileAndLeavesIt) {
  DrawRedAndBlue();
  const std::string zeros(64, '\0');
  // One file at a time is damaged and then removed, so that the next message names the right one.
  // The tool does not open, and the zeros must still be there afterwards.
  for (const std::string_view file : {kCommonFile, kPlottersFile, kProfilesFile}) {
    Write(file, zeros);
    run.Tool(1);
    EXPECT_EQ(run.Messages(),
              Texts{"error: The settings file is damaged: " + ProductPath(file).string()});
    EXPECT_EQ(run.Window(), "");
    EXPECT_EQ(ScratchFolder::Read(file), zeros);
    remove(ProductPath(file));
  }
}

}  // namespace

}  // namespace output
