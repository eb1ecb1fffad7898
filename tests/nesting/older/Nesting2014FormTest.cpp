#include <gtest/gtest.h>

#include <QMenu>
#include <QPushButton>
#include <QTimer>

#include "base/IniFile.h"
#include "base/Paths.h"
#include "base/SafeFile.h"
#include "host/IVGDocument.h"
#include "nesting/Windows.h"
#include "ui/Preview.h"
#include "ui/Settings.h"

namespace nesting::older {

namespace {

using Texts = std::vector<std::string>;
constexpr const char* kPresets = "C:/Zelk/Zelk/ini/TNesting2014Fm/preset.ini";

struct OlderRun : ToolRun {
  OlderRun() { IniWriteInteger(CommonSettings, "Main", "FunctionsSet", 6); }

  bool Shows(const char* control) {
    bool shown = false;
    Do([&] { shown = Find<QWidget>(control).isVisible(); });
    return shown;
  }
  void ChooseForShape(TNodeSimple at, const char* item) {
    Mouse("PreviewImage", at);
    Press(item);
  }
};

TEST(Nesting2014Form, WritesWhatThePictureShowsAndKeepsTheDistance) {
  const struct {
    double distance;
    std::vector<std::pair<const char*, const char*>> settings;
  } cases[] = {
      {5, {}},
      {0, {{"Origin_point", "Right-bottom"}}},
      {0.9, {{"Inside_Check", "1"}, {"Media_Width", "600"}}},
      {1, {{"Media_Width", "450"}, {"Media_Height", "400"}, {"Genetics_Check", "Yes (slower)"}}},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(&one - cases);
    OlderRun run;
    OpenLetters(run);
    run.Tool(0);
    run.Set("Distance", std::to_string(one.distance));
    for (const auto& [control, value] : one.settings) run.Set(control, value);
    run.Press("ButtonApply");
    EXPECT_EQ(run.Get("NotPlaced"), "");
    EXPECT_EQ(run.Shows("ZeroDistanceNotice"), one.distance < 1);
    ExpectOkToWriteThePicture(run, "PreviewImage", one.distance);
    EXPECT_EQ(run.Steps().size(), 1u);
  }
}

TEST(Nesting2014Form, FillsTheShapeSelectedLastFromTheFirstStartOn) {
  for (const double distance : {5.0, 0.5}) {
    OlderRun run;
    WriteFileSafely(ProductPath(kPresets), "[Rest]\nUse_Last_As_Container=1\n");
    OpenLetters(run);
    run.Do([] { ActiveDocument().ActiveLayer().CreateEllipse(2000, 2000, 700).AddToSelection(); });
    run.Tool(0);
    EXPECT_EQ(run.Messages(), Texts{"warning: Selection was converted to curves!"});
    run.Set("Distance", std::to_string(distance));
    run.Press("OK");
    run.Do([&] {
      std::vector<DrawnOutline> outlines = OutlinesOfDrawing();
      const TZelkOneCurve round = outlines.front().curve;
      outlines.erase(outlines.begin());
      for (const DrawnOutline& outline : outlines) {
        ASSERT_TRUE(round.IsPointInsideCurve(outline.points[0]));
        for (const TNodeSimple& point : outline.points)
          ASSERT_GT(round.DistanceToPoint(point), distance - 0.02);
      }
      EXPECT_GT(LeastGap(outlines), distance - 0.01);
    });
  }
}

TEST(Nesting2014Form, TreatsShapesAsTheirMenusSay) {
  OlderRun run;
  DrawBoxes(run, {{300, 200}, {60, 60}, {60, 60}, {60, 60}});
  const auto before = Boxes(run);
  run.Tool(0);
  run.ChooseForShape(before.at("box2").Centre(), "N0001");
  run.ChooseForShape(before.at("box3").Centre(), "N1000");
  run.ChooseForShape({0, 100}, "N1000");
  for (const bool high : {true, false}) {  // A second click unticks it.
    run.ChooseForShape(before.at("box4").Centre(), "N0020");
    run.Do([&] {
      const auto* item = Find<QWidget>("PreviewImage").window()->findChild<QAction*>("N0020");
      Q_EMIT qobject_cast<QMenu*>(item->parent())->aboutToShow();  // Then it ticks its items.
      EXPECT_EQ(item->isChecked(), high);
    });
  }
  run.Set("PageControl1", "Layout");
  run.Set("Horizontal_Origin", "90 deg");
  run.Press("OK");
  const auto after = Boxes(run);
  EXPECT_EQ(after.at("box2"), before.at("box2"));
  EXPECT_NEAR(after.at("box1").Width(), 200, 1e-6);
  for (const char* box : {"box3", "box4"})
    EXPECT_TRUE(PointInRect(after.at(box).Centre(), after.at("box1")));
}

TEST(Nesting2014Form, LeavesWhereItWasWhatIsUntickedAfterApply) {
  OlderRun run;
  DrawBoxes(run, {{60, 60}, {60, 60}});
  const auto before = Boxes(run);
  run.Tool(0);
  run.Press("ButtonApply");
  TNodeSimple corner;  // of box1 on its sheet
  run.Do([&] { corner = Find<TZelkPreviewImage>("PreviewImage").Shapes.back().Path[0].Nodes[0]; });
  run.ChooseForShape(corner, "Process shape");
  run.Press("OK");
  EXPECT_EQ(Boxes(run)["box1"], before.at("box1"));
  EXPECT_NE(Boxes(run)["box2"], before.at("box2"));
}

TEST(Nesting2014Form, ShowsTheUsedHeightAndWhatDoesNotFit) {
  OlderRun run;
  DrawBoxes(run, {{40, 20}, {400, 20}});
  run.Tool(0);
  run.Set("Media_Width", "100");
  run.Set("Media_Height", "100");
  run.Press("ButtonApply");
  EXPECT_EQ(run.Get("SheetText1"), "  21 mm (0.82 inch)  8.00 %");
  EXPECT_EQ(run.Get("NotPlaced"), "Shapes does not fit sheet size: 1 !     box2");
  run.Do([] {
    const std::vector<PreviewShape>& shapes = Find<TZelkPreviewImage>("PreviewImage").Shapes;
    ASSERT_EQ(shapes.size(), 3u);
    EXPECT_EQ(shapes[0].Path[0].Nodes.back(), (TNodeSimple{-100, 22}));
    TRectDbl tooLong = TRectDbl::Empty();
    for (const TNodeSimple node : shapes[1].Path[0].Nodes) tooLong.Grow(node);
    EXPECT_EQ(tooLong, (TRectDbl{-100, 220, 300, 200}));
  });
  run.Press("ButtonCancel");
}

TEST(Nesting2014Form, LaysNoSheetOverWhatDoesNotFitInEitherGeneration) {
  for (const char* order : {"#1", "#3"}) {
    for (const char* turn : {"#1", "#2"}) {
      for (const int functions : {6, 7}) {
        SCOPED_TRACE(std::string(order) + turn + " " + std::to_string(functions));
        ToolRun run;
        IniWriteInteger(CommonSettings, "Main", "FunctionsSet", functions);
        DrawBoxes(run, {{120, 110}, {70, 70}, {70, 70}});
        const TRectDbl tooLarge = Boxes(run)["box1"];
        run.Tool(0);
        run.Set("Media_Width", "100");
        run.Set("Media_Height", "100");
        run.Set("PageControl1", "Layout");
        run.Set("Orientation_CB", order);
        run.Set("Horizontal_Origin", turn);
        run.Press("ButtonApply");
        run.Press("OK");
        auto boxes = Boxes(run);
        EXPECT_EQ(boxes["box1"], tooLarge);
        for (const char* placed : {"box2", "box3"})
          EXPECT_FALSE(RectsOverlap(boxes[placed], tooLarge)) << placed;
      }
    }
  }
}

// A small part may lie in a hole of a large group, but on nothing that is printed.
TEST(Nesting2014Form, TellsHolesOfAGroupFromItsPrintedFaceInEitherGeneration) {
  const struct {
    const char* what;
    bool lineIsFilled, faceIsFilled, hasHole;
  } cases[] = {
      {"a frame of two lines", false, false, true},
      {"a face within its cutting line", false, true, false},
      {"a cutting line within a face", true, false, false},
      {"a picture on a face", true, true, false},
  };
  for (const auto& one : cases) {
    for (const int functions : {6, 7}) {
      SCOPED_TRACE(one.what + (" " + std::to_string(functions)));
      ToolRun run;
      IniWriteInteger(CommonSettings, "Main", "FunctionsSet", functions);
      DrawBoxes(run, {{100, 100}, {90, 90}, {20, 20}});
      run.Do([&] {
        const IVGShapeRange shapes = ActiveDocument().ActiveLayer().Shapes();
        const IVGShape line = shapes.Shape(3), face = shapes.Shape(2);
        face.Move(-105, 5);
        if (one.lineIsFilled) line.Fill().SetColor(IVGColor::Rgb(255, 0, 0));
        if (one.faceIsFilled) face.Fill().SetColor(IVGColor::Rgb(0, 255, 0));
        IVGShapeRange({line, face}).Group();
      });
      run.Select("all");
      run.Tool(0);
      run.Set("Media_Width", "105");
      run.Set("Inside_Check", "1");
      run.Press("OK");
      auto boxes = Boxes(run);
      EXPECT_EQ(RectsOverlap(boxes["box1"], boxes["box3"]), one.hasHole);
    }
  }
}

TEST(Nesting2014Form, BrowsesResultsAndTakesNoneWithAShapeMissingForTheBest) {
  OlderRun run;
  DrawBoxes(run, {{40, 20}, {400, 20}});
  run.Tool(0);
  run.Set("Media_Height", "100");
  EXPECT_FALSE(run.Shows("ButtonShowOriginal"));
  for (const char* width : {"410", "100"}) {
    EXPECT_FALSE(run.Shows("ButtonNestingResultBest"));
    run.Set("Media_Width", width);
    run.Press("ButtonApply");
  }
  EXPECT_THROW(run.Press("ButtonNestingResultNext"), StepError);
  run.Press("ButtonNestingResultBest");
  EXPECT_EQ(run.Get("NotPlaced"), "");
  EXPECT_THROW(run.Press("ButtonNestingResultPrev"), StepError);
  run.Press("ButtonNestingResultClear");
  EXPECT_FALSE(run.Shows("ButtonShowOriginal") || run.Shows("ButtonNestingResultClear"));
  run.Set("Media_Width", "500");
  run.Press("OK");
  EXPECT_NEAR(Boxes(run)["box2"].Left, -499, 1e-3);
}

TEST(Nesting2014Form, ShowsTheBestResultWithThePresentSettingsInEitherGeneration) {
  for (const int functions : {6, 7}) {
    SCOPED_TRACE(functions);
    ToolRun run;
    IniWriteInteger(CommonSettings, "Main", "FunctionsSet", functions);
    DrawBoxes(run, {{40, 40}, {40, 40}, {40, 40}});
    run.Tool(0);
    run.Set("Genetics_Check", "Yes, use timer+count");
    run.Set("Genetics_NestCount", "2");
    const std::vector<std::pair<const char*, const char*>> settings{
        {"Distance", "0"}, {"Distance", "8"}, {"Media_Width", "100"}, {"Media_OutLine", "1"}};
    for (const auto& [setting, value] : settings) {
      run.Set("PageControl1", std::string_view(setting) == "Media_OutLine" ? "Layout" : "Main");
      run.Set(setting, value);
      run.Press("ButtonApply");
    }
    run.Press("OK");
    run.Do([] { EXPECT_GT(LeastGap(OutlinesOfDrawing()), 8); });
    EXPECT_EQ(Boxes(run)[""].Width(), 100) << "the sheet's outline";
  }
}

TEST(Nesting2014Form, KeepsItsPresetsApart) {
  OlderRun run;
  WriteFileSafely(ProductPath(kPresets),
                  "[Wide]\nMedia_Width=200\nMedia_OutLine=1\n"
                  "[Narrow]\nMedia_Width=60\nMedia_OutLine=1\n");
  DrawBoxes(run, {{40, 20}, {40, 20}});
  run.Tool(0, 2);
  EXPECT_EQ(Boxes(run)[""].Width(), 60);
  run.Tool(0);
  for (const char* item : {"Addprofile1", "Editprofilename1"}) {
    run.Answer("wide");
    run.Press("Button1");
    run.Press(item);
    EXPECT_EQ(run.Messages(),
              (Texts{"input: Preset name", "error: A preset of this name exists."}));
  }
  run.Press("Button1");
  run.Press("Deleteprofile1");
  run.Key("Escape");
  EXPECT_EQ(IniFile::Read(ProductPath(kPresets)).Sections(), Texts{"Wide"});
  EXPECT_EQ(IniReadInteger(kPresets, "Wide", "Media_Width", 0), 200);
}

TEST(Nesting2014Form, HasOnlyStopOnDuringARun) {
  OlderRun run;
  OpenLetters(run);
  run.Tool(0);
  run.Press("ButtonApply");
  run.Set("Genetics_Check", "Yes, use timer+count");
  run.Set("Genetics_Time", "3600");
  run.Set("Genetics_NestCount", "100");
  run.Do([] {
    auto& stop = Find<QPushButton>("ButtonStop");
    QTimer watch;
    QObject::connect(&watch, &QTimer::timeout, [&] {
      if (!Find<QWidget>("ButtonNestingResultPrev").isVisible()) return;  // after the first run
      for (const QWidget* control : NamedControls(*stop.window()))
        EXPECT_TRUE(!TakesInput(control) || control->isEnabled() == (control == &stop))
            << control->objectName().toStdString();
      stop.click();
    });
    watch.start();
    Find<QPushButton>("ButtonApply").click();
  });
  run.Press("ButtonCancel");
  EXPECT_TRUE(run.Steps().empty());
}

TEST(Nesting2014Form, WarnsOfAnEmptySelectionUnlessMessagesAreOff) {
  OlderRun run;
  run.Tool(0);
  EXPECT_EQ(run.Messages(), Texts{"warning: Select shapes."});
  IniWriteInteger("C:/Zelk/Zelk/ini/TNesting2014Fm/config.ini", "Form", "ShowMessages", 0);
  run.Tool(0);
  EXPECT_EQ(run.Messages(), Texts{});
  EXPECT_EQ(run.Window(), "");
}

}  // namespace

}  // namespace nesting::older
