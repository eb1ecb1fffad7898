// The windows of the cut/plot tool.
#include <QApplication>
#include <QComboBox>
#include <QMouseEvent>

#include "CutPlot.h"
#include "base/Message.h"

namespace output {

namespace {

// Each test starts with two shapes that measure 100 x 50 mm together. The windows are closed in
// this destructor because its body runs while the members of CutPlot still exist.
class PlotWindow : public CutPlot {
 protected:
  PlotWindow() { DrawRedAndBlue(); }
  ~PlotWindow() override { run.CloseWindows(); }

  std::string Get(std::initializer_list<const char*> controls) {
    std::string values;
    for (const char* control : controls) values += (values.empty() ? "" : " ") + run.Get(control);
    return values;
  }
};

// Row 1 of ListColor stands for the whole job and each row below it for one colour. Its tick goes
// out as soon as one colour is off, so Space on row 2 gives 0 0 1.
TEST_F(PlotWindow, TicksColoursWithSpace) {
  const auto ticks = [&] { return Get({"ListColor[1,1]", "ListColor[2,1]", "ListColor[3,1]"}); };
  Do("--tool 1 --set PageControl1=Color --mouse ListColor[2,3] --key Space");
  EXPECT_EQ(ticks(), "0 0 1");
  EXPECT_EQ(Get({"SizeW", "SizeH", "ListColor[3,2]", "ListColor[1,4]"}), "20.00 10.00 20 2");
  EXPECT_EQ(run.Get("PreviewSheet"), "1 shapes");
  Do("--key Space");
  EXPECT_EQ(ticks(), "1 1 1");
  // Row 2 is still selected from the first click, so ctrl adds row 3 and Space turns both off.
  Do("--mouse ListColor[3,2]=ctrl --key Space");
  EXPECT_EQ(ticks(), "0 0 0");
  Do("--mouse ListColor[1,2] --key Space");
  EXPECT_EQ(ticks(), "1 1 1");
}

// The job measures 100 x 50 mm at 100 %, so a width of 150 means a scale of 150 and, with the lock
// on, a height of 75.
TEST_F(PlotWindow, KeepsSizesAndScalesInStep) {
  const auto sizes = [&] { return Get({"SizeW", "SizeH", "SizeWScale", "SizeHScale"}); };
  Do("--tool 1 --set PageControl1=Layout --set SizeW=150");
  EXPECT_EQ(sizes(), "150.00 75.00 150.00 150.00");
  Do("--set SizeW=100.4");
  EXPECT_EQ(sizes(), "100.40 50.20 100.40 100.40");
  Do("--set SizeH=500");
  EXPECT_EQ(sizes(), "200.00 100.00 200.00 200.00");
  Do("--set SizeScaleLock=0 --set SizeHScale=50");
  EXPECT_EQ(sizes(), "200.00 25.00 200.00 50.00");
  // The unit changes only what is shown: 200 / 25.4 = 7.8740 and 25 / 25.4 = 0.9843. The list of
  // colours keeps the unscaled width, 100 / 25.4 = 3.937.
  Do("--set PageControl1=Options --set epUnits=inch");
  EXPECT_EQ(sizes(), "7.8740 0.9843 200.00 50.00");
  EXPECT_EQ(Get({"CloseCurveVal", "ListColor[1,2]"}), "0.0000 3.937");
  Do("--set PageControl1=Layout --set SizeScaleLock=1");
  EXPECT_EQ(sizes(), "7.8740 3.9370 200.00 200.00");
}

// The fields show the limit at once, yet ButtonPLOT still asks, because the size typed is not the
// one that would be cut. Reading Messages empties the list, so each count below covers one press.
TEST_F(PlotWindow, TellsTheLimitOfTheSizeBeforeItCuts) {
  Do("--tool 1 --set PageControl1=Layout --set SizeW=300 --answer No --press ButtonPLOT");
  EXPECT_EQ(run.Messages(), Texts{"question: A job can be cut at 10 to 200 % of its size. "
                                  "Cut it at 200.00 x 100.00 mm?"});
  EXPECT_EQ(sent, Texts{});
  Do("--set SizeWScale=9 --answer No --press ButtonPLOT");
  EXPECT_EQ(run.Messages().size(), 1u);
  Do("--set SizeScaleLock=0 --set SizeW=300 --set SizeH=40 --answer No --press ButtonPLOT");
  EXPECT_EQ(run.Messages().size(), 1u) << "also when only one of both lies beyond";
  // The entry of 150 lies within the limits and settles the two of 300 before it. The last width
  // exceeds 200 mm by only 0.01, so no question comes up; otherwise the answer No would leave sent
  // empty.
  Do("--set SizeScaleLock=1 --set SizeW=300 --set SizeWScale=300 --set SizeWScale=150 "
     "--set SizeW=200.01 --answer No --press ButtonPLOT");
  EXPECT_EQ(sent.size(), 1u) << "No plotter cuts such a difference.";
}

// The position counts from the plotter's origin. On media of 300 x 200 mm the far corner for this
// job is 300 - 100 = 200 and 200 - 50 = 150.
TEST_F(PlotWindow, AlignsAndDragsFromThePlottersOrigin) {
  Write(kPlottersFile,
        "[Cutter]\nMediaWidth=300\nMediaHeight=200\n[Other]\nMediaWidth=300\n"
        "MediaHeight=200\nRotateAxis=0\n");
  const auto place = [&] { return Get({"PositionDX", "PositionDY", "AlignCB"}); };
  const auto expectDragTo = [&](int dx, int dy) {
    Do("--mouse PreviewSheet=100,100,140,70");
    EXPECT_NEAR(std::stoi(run.Get("PositionDX")), dx, 1);
    EXPECT_NEAR(std::stoi(run.Get("PositionDY")), dy, 1);
    EXPECT_EQ(run.Get("AlignCB"), "no");
  };
  Do("--tool 1 --set PageControl1=Layout --set AlignCB=#4");
  EXPECT_EQ(place(), "200.00 150.00 left top");
  expectDragTo(160, 120);
  // RotateAxis=0 reverses X on the sheet: the same drag to the right now raises PositionDX from
  // 100 to 140, where it lowered it from 200 to 160 before.
  Do("--set PageControl1=Main --set PrinterName=Other --set PageControl1=Layout --set AlignCB=#2");
  EXPECT_EQ(place(), "200.00 0.00 right-bottom");
  Do("--set AlignCB=center");
  EXPECT_EQ(place(), "100.00 75.00 center");
  expectDragTo(140, 45);
}

TEST_F(PlotWindow, AnAlignedJobStaysAlignedAndATypedPlaceStays) {
  Write(kPlottersFile,
        "[Cutter]\nMediaWidth=300\nMediaHeight=200\n[Other]\nMediaWidth=400\n"
        "MediaHeight=200\nRotateAxis=0\n");
  const auto place = [&] { return Get({"PositionDX", "PositionDY"}); };
  Do("--tool 1 --set PageControl1=Layout --set AlignCB=#4 --set SizeW=200");
  EXPECT_EQ(place(), "100.00 100.00");
  // Aligning the remaining colour by itself would shift it against the one cut before, so neither
  // the tick nor the lock may move the job.
  Do("--set PageControl1=Color --set ListColor[2,1]=0 --set PageControl1=Layout "
     "--set SizeScaleLock=0 --set SizeScaleLock=1");
  EXPECT_EQ(place(), "100.00 100.00") << "The other colour has been cut there.";
  Do("--set PageControl1=Main --press Parameters --set MediaWidth=250 --press OK");
  EXPECT_EQ(place(), "50.00 100.00");
  Do("--set PrinterName=Other");
  EXPECT_EQ(place(), "0.00 100.00");
  // Typing PositionDX ends the alignment. At 100 % an aligned job would go to 200 - 50 = 150 in
  // PositionDY, but it stays at 100 through the changes of plotter and media.
  Do("--set PageControl1=Layout --set PositionDX=20 --set SizeWScale=100 --set PageControl1=Main "
     "--set PrinterName=Cutter --press Parameters --set MediaWidth=300 --press OK");
  EXPECT_EQ(place(), "20.00 100.00");
}

TEST_F(PlotWindow, NeitherASlipNorAnEscapedDragMovesTheJob) {
  Do("--tool 1 --set PageControl1=Layout --set AlignCB=center");
  const auto place = [&] { return Get({"PositionDX", "PositionDY", "AlignCB"}); };
  const std::string before = place();
  const auto send = [&](QEvent::Type type, QPointF at) {
    run.Do([=] {
      auto* sheet = QApplication::activeModalWidget()->findChild<QWidget*>("PreviewSheet");
      QMouseEvent event(type, at, sheet->mapToGlobal(at), Qt::LeftButton, Qt::LeftButton, {});
      QApplication::sendEvent(sheet, &event);
    });
  };
  send(QEvent::MouseButtonPress, {100, 100});
  // The pointer moves by 4 and 3 pixels, 5 in all, which does not count as a drag yet.
  send(QEvent::MouseMove, {104, 97});
  EXPECT_EQ(place(), before);
  send(QEvent::MouseMove, {140, 70});
  EXPECT_NE(place(), before);
  // Escape puts the job back and ends the drag but leaves the window open. A further move with the
  // button still down does nothing.
  run.Key("Escape");
  send(QEvent::MouseMove, {150, 70});
  EXPECT_EQ(place(), before);
}

TEST_F(PlotWindow, MovesTheCarriage) {
  Write(kPlottersFile, "[Cutter]\nRollDownStep=30\nMediaWidth=100\nMediaHeight=100\n");
  Do("--tool 1 --key R --press ButtonRollDown --key Z --key Ctrl+Z");
  // A millimetre is 40 plotter units. With RollDownStep=30 the way to 2000 is made in two steps,
  // 1200 and the remaining 800.
  EXPECT_EQ(sent, (Texts{"IN;PU0 0;PU1200 0;PU2000 0;\r\n", "IN;PU2000 0;\r\n", "IN;PU0 0;\r\n"}));
  Do("--mouse PreviewSheet=80,60,right");
  run.Press("Send (60,20)mm");
  int along = 0, across = 0;
  EXPECT_EQ(std::sscanf(sent.back().c_str(), "IN;PU%d %d;", &along, &across), 2);
  // 60 x 40 = 2400 and 20 x 40 = 800. The menu text shows whole millimetres, so the place sent may
  // differ by up to half of one, 20 units.
  EXPECT_LT(std::hypot(along - 2400, across - 800), 20);
  Do("--key O --set SaveToFile=1 --press ButtonRollDown");
  EXPECT_EQ(run.Get("PrinterName"), "Cutter");
  EXPECT_EQ(sent.size(), 4u);
}

TEST_F(PlotWindow, KeepsProfilesApart) {
  Write(kProfilesFile,
        "[Vinyl]\nMirror=0\nCloseCurve=1\nCloseCurveVal=0.29\nSortCombo=2\n"
        "[Flex]\nMirror=1\nCloseCurve=0\nSortCombo=0\n");
  run.Tool(1);
  EXPECT_EQ(Get({"ProfileName", "Mirror"}), "Flex 1");
  // CropMarkCB=#2 is stored as 1, counted from zero. A closing bracket would end the section
  // header of an ini file too early, so a]b is refused.
  Do("--set PageControl1=Prepress --set CropMarkCB=#2 --set PageControl1=Main "
     "--answer Flock --press ButtonProfileAdd --answer a]b --press ButtonProfileAdd");
  EXPECT_EQ(Stored(kProfilesFile, "Flock", "CropMarkCB"), "1");
  EXPECT_EQ(run.Messages().back(), "error: This name can't be used.");
  // Names are compared without regard to case: flock leads to the stored Flock, which keeps its
  // spelling.
  Do("--set ProfileName=Flex --answer flock --answer Yes --press ButtonProfileAdd");
  EXPECT_EQ(run.Get("ProfileName"), "Flock");
  Do("--press ButtonProfileDelete");
  EXPECT_EQ(Get({"ProfileName", "Mirror", "profD"}), "Vinyl 0 Sorting opt. 100; Close 0.29; ");
  Do("--press ButtonPLOT");
  EXPECT_EQ(ReadIniSections(kProfilesFile), (Texts{"Vinyl", "Flex"}));
  EXPECT_EQ(Stored(kProfilesFile, "Vinyl", "Mirror"), "0");

  Do("--tool 1 --set PrinterName=FILE --press ButtonPrintPreview");
  EXPECT_EQ(Get({"ProfileName", "SaveToFile"}), "Vinyl 1");
  EXPECT_THROW(run.Set("SaveToFile", "0"), StepError);
  Do("--key Escape --tool 1");
  EXPECT_EQ(run.Get("PrinterName"), "FILE");
  EXPECT_THROW(run.Mouse("PreviewSheet", {}), StepError);
}

TEST_F(PlotWindow, RemembersThePlotterAndNotItsPlace) {
  const std::string name = " Süd=1;2";
  const struct {
    const char* stored;
    Texts printers;
    std::string chosen;
  } cases[] = {
      {"", {"Cutter", name}, "Cutter"},
      {"[COMMON]\nSelected=1\n", {"Cutter", name}, name},
      {"[COMMON]\nSelected=9\n", {"Cutter", name}, "Cutter"},
      {nullptr, {"Added", "Another", name, "Cutter"}, name},  // what the window has stored itself
      {nullptr, {"Added", "Cutter"}, "FILE"},
      {nullptr, {"Added", "Cutter", name}, name},  // It was missing once.
  };
  // The cases depend on their order, as nullptr keeps what the case before has stored. Selected is
  // an index from zero, and 9 falls back to the first printer. A missing plotter shows FILE, but
  // closing then must not replace the stored name, or the last case would fail.
  for (const auto& one : cases) {
    if (one.stored) Write(kPlottersFile, one.stored);
    printers = one.printers;
    run.Tool(1);
    EXPECT_EQ(run.Get("PrinterName"), one.chosen);
    if (one.stored) run.Set("PrinterName", name);
    run.Press("ButtonClose");
  }
}

// Choosing a profile, choosing a plotter and closing each ask before a change is dropped. Cancel
// keeps the former choice as well as the change.
TEST_F(PlotWindow, AsksBeforeAChangedProfileIsLost) {
  Write(kProfilesFile, "[Vinyl]\nMirror=0\n[Flex]\nMirror=0\n");
  Write(kPlottersFile, "[Other]\nProfileName=Vinyl\n");
  const auto shown = [&] { return Get({"PrinterName", "ProfileName", "Mirror"}); };
  Do("--tool 1 --set PageControl1=Prepress --set Mirror=1 --set PageControl1=Main "
     "--answer Cancel --set ProfileName=Vinyl");
  EXPECT_EQ(run.Messages(), Texts{"question: Save the changes to the profile \"Flex\"?"});
  Do("--answer Cancel --set PrinterName=Other --answer Cancel --press ButtonClose");
  EXPECT_EQ(shown(), "Cutter Flex 1");
  Do("--answer Yes --set PrinterName=Other");
  EXPECT_EQ(shown(), "Other Vinyl 0");
  EXPECT_EQ(Stored(kProfilesFile, "Flex", "Mirror"), "1");
  EXPECT_EQ(Stored(kPlottersFile, "Cutter", "ProfileName"), "Flex");
  Do("--set PageControl1=Prepress --set Mirror=1");
  // Qt emits activated also when a person picks the entry that is already current, so this signal
  // alone must not load the profile again.
  run.Do([] {
    auto* profiles = QApplication::activeModalWidget()->findChild<QComboBox*>("ProfileName");
    Q_EMIT profiles->activated(profiles->currentIndex());
  });
  EXPECT_EQ(run.Get("Mirror"), "1") << "A person has only looked at the list.";
  Do("--answer No --press ButtonClose");
  EXPECT_EQ(Stored(kProfilesFile, "Vinyl", "Mirror"), "0");
  Do("--tool 1 --set PageControl1=Prepress --set Mirror=1 --set PageControl1=Main "
     "--set PrinterName=Other");
  EXPECT_EQ(shown(), "Other Vinyl 0") << "Steps load the profile again.";
  Do("--set PageControl1=Prepress --set Mirror=1 --set PageControl1=Main --answer Felt "
     "--answer Yes --press ButtonProfileAdd");
  EXPECT_EQ(Stored(kProfilesFile, "Vinyl", "Mirror"), "1");
  CurrentQuestioner().person = [](auto, ::Buttons buttons, auto) {
    EXPECT_EQ(buttons, ::Buttons::kNoYesCancel) << "Enter leaves the former profile alone.";
    return Answer::kNo;
  };
  Do("--set PageControl1=Prepress --set Mirror=0 --set PageControl1=Main --answer Wool "
     "--press ButtonProfileAdd");
  EXPECT_EQ(Stored(kProfilesFile, "Felt", "Mirror"), "1");
  Do("--set PrinterName=Cutter --set PrinterName=Other --press ButtonClose --tool 1");
  EXPECT_EQ(shown(), "Other Wool 0") << "The next job is cut with the one that was added.";
}

TEST_F(PlotWindow, WarnsOfDuplicatesAfterANewStart) {
  AddRectangle({100, 30, 120, 20}, {});
  Do("--tool 1 --set PageControl1=Options --set ShowDuplicates=1 --press ButtonClose");
  EXPECT_EQ(run.Messages(), Texts{});
  run.Tool(1);
  EXPECT_EQ(run.Messages(), Texts{"error: Found duplicates!"});
  EXPECT_EQ(run.Get("ErrorLabel"), "Found duplicates!");
}

// CloseAfterPrint=0 keeps the window open, so both cuts come from the same job and a leftover of
// the views in between would show in the second text.
TEST_F(PlotWindow, ShowingTheKnifeWayOrTheParametersChangesNoCut) {
  Do("--tool 1 --set CloseAfterPrint=0 --press ButtonPLOT --press DrawHH --press SpeedButton1 "
     "--press Button1 --press ButtonPrinterParameters --press Button2 --press ButtonPLOT");
  EXPECT_EQ(sent.at(0), sent.at(1));
  EXPECT_EQ(run.Messages(), Texts{});
}

TEST_F(PlotWindow, StoresThePlottersParametersOnlyOnOk) {
  Write(kModelsFile, "[Plain]\nIN=IN;PA;\n[Short]\nPU=U\nPD=D\nDEV=,\nROTATE_AXIS=0\nOCPC=1\n");
  Do("--tool 1 --press ButtonPrinterParameters --set KnifeOffset=0.3 --press Button1");
  EXPECT_EQ(Stored(kPlottersFile, "Cutter", "KnifeOffset"), "none");
  // Plain is chosen first to see that nothing of it stays: Short has no IN, so IN_ is back at
  // "IN;" instead of Plain's "IN;PA;". The locked ScaleFactorX follows ScaleFactorY to 120.
  Do("--press ButtonPrinterParameters --set KnifeOffset=0.25 --set ScaleFactorY=120 "
     "--set PageSizesCB=A3 --set PageControl1=Manufacturers --set HPGLMANUFLIST=Plain "
     "--set HPGLMANUFLIST=Short --press Button2");
  const TParameters stored = LoadPlotParameters("Cutter", "");
  EXPECT_EQ(stored.HPGL.IN_ + stored.HPGL.PU + stored.HPGL.DEV, "IN;U,");
  EXPECT_EQ(std::tuple(stored.KnifeOffset, stored.ScaleFactorX, stored.MediaWidth),
            std::tuple(0.25, 120, 297));
  EXPECT_TRUE(stored.OneComandPerCurve);
  EXPECT_EQ(run.Get("AlignCB"), "left bottom");
}

}  // namespace

}  // namespace output
