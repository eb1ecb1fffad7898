// The desk's window, worked with mouse and keys.
#include "desk/MainWindow.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QMouseEvent>
#include <QWheelEvent>
#include <fstream>

#include "ScratchFolder.h"
#include "bridge/DocumentJob.h"
#include "desk/ToolRun.h"
#include "drawing/binding/Desk.h"

namespace {

class MainWindowTest : public testing::Test {
 protected:
  // Two filled squares of 20 mm on a page of 200 x 100 mm.
  void SetUp() override {
    run.Do([this] {
      desk::New(200, 100);
      for (const double x : {20.0, 100.0}) {
        IVGShape square = ActiveDocument().ActiveLayer().CreateRectangle(x, 20, x + 20, 40);
        square.Fill().SetColor(IVGColor::Rgb(255, 0, 0));
        square.SetName(x < 50 ? "left" : "right");
      }
      window = std::make_unique<MainWindow>();
      window->show();
    });
    run.Do([this] { window->View().setFocus(); });
  }
  void TearDown() override {
    run.Do([this] { window.reset(); });
  }

  // Where a point of the page lies in the view.
  QPointF At(double x, double y) {
    const PageView& view = window->View();
    const double scale = view.PixelsPerMillimetre();
    return {view.width() / 2.0 + (x - 100) * scale, view.height() / 2.0 - (y - 50) * scale};
  }
  void Mouse(QEvent::Type type, double x, double y, Qt::KeyboardModifiers keys = {}) {
    run.Do([=, this] {
      const QPointF place = At(x, y);
      PageView& view = window->View();
      const auto button = type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton;
      QMouseEvent event(type, place, view.mapToGlobal(place), button, Qt::LeftButton, keys);
      QCoreApplication::sendEvent(&view, &event);
    });
  }
  void Drag(double x1, double y1, double x2, double y2, Qt::KeyboardModifiers keys = {}) {
    Mouse(QEvent::MouseButtonPress, x1, y1, keys);
    Mouse(QEvent::MouseMove, x2, y2, keys);
    Mouse(QEvent::MouseButtonRelease, x2, y2, keys);
  }
  void Click(double x, double y, Qt::KeyboardModifiers keys = {}) { Drag(x, y, x, y, keys); }

  std::string Selected() {
    std::string names;
    run.Do([&] {
      for (const IVGShape& shape : ActiveDocument().Selection()) names += shape.Name() + ' ';
    });
    return names;
  }
  double LeftOf(const char* name) {
    double left = -1;
    run.Do([&] {
      for (const IVGShape& shape : ActiveDocument().SelectableShapes()) {
        if (shape.Name() == name) left = shape.Box().Left;
      }
    });
    return left;
  }

  ToolRun run;
  std::unique_ptr<MainWindow> window;
};

TEST_F(MainWindowTest, StartsWithAnEmptyPageWhenNoDrawingIsOpen) {
  run.Do([this] {
    window.reset();
    desk::Close();
    window = std::make_unique<MainWindow>();
    window->show();
  });
  EXPECT_EQ(run.Get("Selection"), "Nothing selected");
  run.Tool(26);
  run.Press("OK");
  EXPECT_FALSE(run.Shapes().empty());
}

TEST_F(MainWindowTest, SelectsByClickShiftAndFrame) {
  Click(30, 30);
  EXPECT_EQ(Selected(), "left ");
  Click(110, 30, Qt::ShiftModifier);
  EXPECT_EQ(Selected(), "right left ");
  Click(30, 30, Qt::ShiftModifier);
  EXPECT_EQ(Selected(), "right ");
  EXPECT_EQ(run.Get("Selection"),
            "right on Layer 1    Left 100.00   Bottom 20.00   Width 20.00   Height 20.00 mm");
  Click(180, 90);
  EXPECT_EQ(Selected(), "");
  Drag(10, 10, 50, 50);
  EXPECT_EQ(Selected(), "left ");
  Drag(95, 10, 130, 50, Qt::ShiftModifier);
  EXPECT_EQ(Selected(), "left right ");
}

TEST_F(MainWindowTest, ChangesOnlyTheOpenPage) {
  run.Do([] {
    const IVGDocument document;
    const IVGLayer next = document.InsertPage(document.ActivePage(), 200, 100).Layers()(1);
    next.CreateRectangle(20, 20, 40, 40).SetName("there");
    document.SelectableShapes().Select();  // as a search does
  });
  EXPECT_TRUE(run.Get("Selection").ends_with("20.00 mm    1 more on other pages"))
      << run.Get("Selection");
  Drag(30, 30, 40, 30);
  run.Key("Delete");
  EXPECT_EQ(run.Get("Selection"), "Nothing selected    1 more on other pages");
  EXPECT_EQ(LeftOf("left"), -1);
  EXPECT_EQ(LeftOf("there"), 20);

  const auto openPage = [this] {
    int page = 0;
    run.Do([&] { page = ActiveDocument().ActivePage().Index(); });
    return page;
  };
  run.Page(2);
  run.Key("Ctrl+Z");
  EXPECT_EQ(openPage(), 1) << "What is undone must be seen.";
  EXPECT_NE(LeftOf("left"), -1);
  run.Page(2);
  run.Key("Ctrl+Y");
  EXPECT_EQ(openPage(), 1);
  run.Page(2);
  run.Undo();  // as the Undo buttons of tools do
  EXPECT_EQ(openPage(), 1);

  run.Page(2);
  run.Select("there");
  run.Do([] {
    const DocumentJob job("Add page");
    ActiveDocument().InsertPage(ActiveDocument().ActivePage(), 200, 100).Activate();
  });
  run.Key("Ctrl+Z");
  EXPECT_EQ(openPage(), 2) << "The added page was open.";
}

TEST_F(MainWindowTest, MovesDeletesAndUndoesByName) {
  const double pixel = 1 / window->View().PixelsPerMillimetre();
  Drag(30, 30, 45, 30);
  EXPECT_NEAR(LeftOf("left"), 35, pixel);
  run.Press("Undo Move");
  EXPECT_EQ(LeftOf("left"), 20);
  run.Press("Redo Move");
  run.Key("Ctrl+Z");
  run.Key("Right");
  run.Key("Shift+Right");
  EXPECT_EQ(LeftOf("left"), 31);
  run.Key("Ctrl+A");
  run.Key("Delete");
  EXPECT_EQ(run.Shapes().size(), 0u);
  run.Press("Undo Delete");
  EXPECT_EQ(run.Shapes().size(), 2u);
  EXPECT_THROW(run.Press("Redo Move"), StepError);
}

TEST_F(MainWindowTest, AClickAndAQuickDragIsADrag) {
  run.Do([] { ActiveDocument().SelectableShapes().Shape(1).ConvertToCurves(); });
  const double pixel = 1 / window->View().PixelsPerMillimetre();
  for (const double way : {15, 0}) {
    Click(118, 30);
    Mouse(QEvent::MouseButtonDblClick, 118, 30);
    Mouse(QEvent::MouseMove, 118 + way, 30);
    Mouse(QEvent::MouseButtonRelease, 118 + way, 30);
    EXPECT_NEAR(LeftOf("right"), 115, pixel);
    EXPECT_EQ(window->View().CurrentPointer() == PageView::Pointer::kNodes, way == 0);
  }
}

TEST_F(MainWindowTest, ZoomsInTheMiddleOfADrag) {
  Mouse(QEvent::MouseButtonPress, 10, 10);
  Mouse(QEvent::MouseMove, 30, 30);
  run.Do([this] { window->View().ZoomBy(2); });
  Mouse(QEvent::MouseMove, 130, 50);
  Mouse(QEvent::MouseButtonRelease, 130, 50);
  EXPECT_EQ(Selected(), "right left ");
}

TEST_F(MainWindowTest, SelectsNodesOfACurve) {
  run.Do([] { ActiveDocument().SelectableShapes().Shape(1).ConvertToCurves(); });
  const auto nodes = [this] {
    int count = 0;
    run.Do([&] { count = ActiveDocument().Selection().Shape(1).Curve().SelectedNodes().Count(); });
    return count;
  };
  Click(110, 30);
  run.Press("Select nodes");
  Click(100, 20);
  EXPECT_EQ(nodes(), 1);
  Click(100, 40, Qt::ShiftModifier);
  EXPECT_EQ(nodes(), 2);
  Drag(95, 15, 125, 45);
  EXPECT_EQ(nodes(), 4);
  for (const char* key : {"Delete", "Right"}) run.Key(key);
  EXPECT_EQ(LeftOf("right"), 100) << "The keys were meant for the nodes.";
  run.Do([] { ActiveDocument().Selection().Move(1, 0); });
  for (const char* key : {"Escape", "Ctrl+Z"}) {
    run.Key(key);
    EXPECT_EQ(nodes(), 0) << "A tool would still change what is no longer shown.";
  }
  Click(30, 30);
  EXPECT_EQ(Selected(), "left ");
}

TEST_F(MainWindowTest, ZoomsAboutTheMouseAndShowsWhatChanged) {
  QImage before, after;
  const auto picture = [this] {
    window->View().repaint();
    window->View().FinishPainting();
    return window->View().grab().toImage();
  };
  run.Do([&] {
    PageView& view = window->View();
    const QPointF corner = At(20, 20);  // of the left square
    QWheelEvent wheel(corner, view.mapToGlobal(corner), {}, QPoint(0, 480), Qt::NoButton,
                      Qt::NoModifier, Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(&view, &wheel);
    before = picture();
    const QPoint inside = corner.toPoint() + QPoint(6, -6);
    EXPECT_EQ(before.pixelColor(inside), QColor(255, 0, 0));
    EXPECT_EQ(before.pixelColor(corner.toPoint() + QPoint(-6, 6)), QColor(Qt::white));
    ActiveDocument().SelectableShapes().Shape(2).Move(-10, 0);
    view.ShowDrawing();
    after = picture();
    EXPECT_EQ(after.pixelColor(corner.toPoint() + QPoint(-6, -6)), QColor(255, 0, 0));
  });
  EXPECT_NE(before, after);
}

TEST_F(MainWindowTest, WaitsForTheClickOfATool) {
  std::vector<std::optional<TNodeSimple>> clicks;
  for (const bool escape : {false, true}) {
    run.Do([&] { clicks.push_back(ActiveDocument().WaitForClick()); });
    EXPECT_EQ(clicks.size(), escape ? 1u : 0u);
    run.Key("Ctrl+A");  // no command works meanwhile
    if (escape) {
      run.Key("Escape");
    } else {
      Drag(30, 30, 30.9, 30.5);  // The hand slips by some pixels.
    }
  }
  ASSERT_EQ(clicks.size(), 2u);
  ASSERT_TRUE(clicks[0]);
  EXPECT_NEAR(clicks[0]->X, 30, 0.2);
  EXPECT_NEAR(clicks[0]->Y, 30, 0.2);
  EXPECT_FALSE(clicks[1]);
  EXPECT_EQ(Selected(), "");
}

TEST_F(MainWindowTest, OnlyAWholeDragAnswersAToolThatAsksForOne) {
  std::optional<TRectDbl> frame;
  run.Do([&] { frame = ActiveDocument().WaitForDrag(); });
  Drag(10, 10, 10.5, 10.5);
  Mouse(QEvent::MouseButtonPress, 10, 10);
  Mouse(QEvent::MouseMove, 50, 50);
  run.Key("Escape");
  Mouse(QEvent::MouseButtonRelease, 50, 50);
  EXPECT_TRUE(window->View().IsWaiting());
  Drag(20, 20, 40, 40);
  ASSERT_TRUE(frame);
  EXPECT_NEAR(frame->Left, 20, 0.2);
}

TEST_F(MainWindowTest, AsksBeforeChangesAreLost) {
  const auto file = std::filesystem::temp_directory_path() / "zelk-desk-test.svg";
  std::filesystem::remove(file);
  run.Answer("Cancel");
  run.Press("New");
  EXPECT_EQ(run.Shapes().size(), 2u);
  run.Answer("Yes");
  run.Answer(file.string());
  run.Press("New");
  EXPECT_EQ(run.Shapes().size(), 0u);
  run.Messages();
  run.Answer(file.string());
  run.Press("Open...");
  EXPECT_EQ(run.Shapes().size(), 2u);
  run.Press("New");
  EXPECT_EQ(run.Messages(),
            std::vector<std::string>{"open: Open"});  // nothing to lose, no question
  std::filesystem::remove(file);
}

// The customer's drawing may hold more than this program can.
TEST_F(MainWindowTest, TheFirstSaveOfAnothersFileProposesANewOne) {
  const std::string drawing = "<svg><rect fill='url(#gradient)' width='9' height='9'/></svg>";
  ScratchFolder::Write("C:/Zelk/logo.svg", drawing);
  run.Answer("No");
  run.Answer(ProductPath("C:/Zelk/logo.svg").string());
  run.Press("Open...");
  run.Messages();
  for (const char* command : {"Delete", "Undo Delete"}) {
    run.Key("Ctrl+A");
    run.Press(command);
    run.Answer("OK");
    run.Key("Ctrl+S");
  }
  EXPECT_EQ(run.Messages(), std::vector<std::string>{"save: Save"});
  EXPECT_EQ(ScratchFolder::Read("C:/Zelk/logo.svg"), drawing);
  EXPECT_NE(ScratchFolder::Read("C:/Zelk/logo-zelk.svg").find("<rect"), std::string::npos);
}

TEST_F(MainWindowTest, ADrawingKeepsItsNameOnItsWayThroughAnotherProgram) {
  const std::string name = "C:/Zelk/logo-zelk.svg",
                    theirs = "<svg><rect width='9' height='9'/></svg>";
  ScratchFolder::Write(name, theirs);
  run.Answer("No");
  run.Answer(ProductPath(name).string());
  run.Press("Open...");
  run.Key("Ctrl+A");
  run.Press("Delete");
  run.Answer("OK");
  run.Key("Ctrl+S");
  EXPECT_NE(ScratchFolder::Read(name), theirs);
}

TEST_F(MainWindowTest, ASaveAfterSomebodyElsesProposesANewFile) {
  const std::string name = "C:/Zelk/sign.svg";
  run.Answer(ProductPath(name).string());
  run.Key("Ctrl+S");
  const std::string saved = ScratchFolder::Read(name), theirs = saved + "<!-- theirs -->";
  const auto saveAfter = [&](const std::string& content) {
    ScratchFolder::Write(name, content);
    std::filesystem::last_write_time(ProductPath(name), {});
    run.Messages();
    run.Key("Ctrl+S");
    return run.Messages();
  };
  EXPECT_EQ(saveAfter(saved), std::vector<std::string>{});  // It was only touched.
  EXPECT_EQ(saveAfter(theirs).size(), 2u);
  EXPECT_EQ(ScratchFolder::Read(name), theirs);
  run.Answer("OK");
  run.Answer("OK");
  run.Key("Ctrl+S");
  EXPECT_EQ(ScratchFolder::Read(name), theirs);
  EXPECT_EQ(ScratchFolder::Read("C:/Zelk/sign-zelk.svg"), saved);
}

// Where the colleague who moved it goes on with the old drawing.
TEST_F(MainWindowTest, ASaveMakesNoFolderThatWasMoved) {
  const std::filesystem::path jobs = ProductPath("C:/Zelk/jobs"),
                              filed = ProductPath("C:/Zelk/filed");
  std::filesystem::create_directory(jobs);
  run.Answer((jobs / "sign.svg").string());
  run.Key("Ctrl+S");
  std::filesystem::rename(jobs, filed);
  run.Select("left");
  run.Press("Delete");
  run.Messages();
  run.Key("Ctrl+S");
  EXPECT_EQ(run.Messages().size(), 1u);
  EXPECT_FALSE(std::filesystem::exists(jobs));
  run.Do([] { EXPECT_TRUE(desk::Unsaved()); });
}

TEST_F(MainWindowTest, ShowsWhatAToolPutBesideThePage) {
  run.Select("left");
  const double before = window->View().PixelsPerMillimetre();
  run.Do([] { ActiveDocument().Selection().Move(0, -1000); });
  run.Do([&] { EXPECT_LT(window->View().PixelsPerMillimetre(), before / 5); });
  const std::string file = ProductPath("C:/Zelk/beside.svg").string();
  run.Save(file);
  run.Answer(file);
  run.Press("Open...");
  run.Do([&] { EXPECT_LT(window->View().PixelsPerMillimetre(), before / 5); });
}

TEST_F(MainWindowTest, ShowsWhatChangesOutOfSight) {
  run.Do([] {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    layer.CreateRectangle(5, 5, 195, 95).SetName("frame");
    layer.CreateRectangle(160, 60, 180, 80).SetName("opposite");
  });
  const double scale = window->View().PixelsPerMillimetre();
  for (const char* shapes : {"left", "left,opposite", "frame"}) {
    for (const char* key : {"Up", "Ctrl+Z"}) {
      run.Select(shapes);
      run.Do([this] { window->View().ZoomBy(30); });  // nothing of them is seen in the middle
      run.Key(key);
      run.Do([&] { EXPECT_EQ(window->View().PixelsPerMillimetre(), scale) << shapes << key; });
    }
  }
  run.Do([this] { window->View().ZoomBy(30); });
  run.Do([] {
    const DocumentJob reading("Perimeter", {.takeBack = true});
    ActiveDocument().Selection().Move(0, 1);
  });
  run.Do([] { ActiveDocument().ActiveLayer().CreateRectangle(99, 49, 101, 51); });  // seen
  run.Key("Ctrl+Z");
  run.Do([&] { EXPECT_GT(window->View().PixelsPerMillimetre(), 20 * scale); });
}

// Of a plate on which one has zoomed in only the fill is seen, and not where a hole is or another
// plate lies on it.
TEST_F(MainWindowTest, StaysWhereAFillGoesOrComesBack) {
  run.Do([] {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    const auto plate = [&](const char* name, double margin) {
      IVGShape shape = layer.CreateRectangle(margin, margin, 200 - margin, 100 - margin);
      shape.Fill().SetColor(IVGColor::Rgb(0, 0, 255));
      shape.SetName(name);
      return shape;
    };
    plate("hidden", 1);
    plate("plate", 2);
    IVGShapeRange({plate("", 3), plate("", 40)}).Combine().SetName("ring");
  });
  const struct {
    const char *shape, *key;
    bool stays;
  } cases[] = {{"plate", "Delete", true},
               {"plate", "Up", false},
               {"hidden", "Delete", false},
               {"ring", "Delete", false}};
  for (const auto& one : cases) {
    run.Select(one.shape);
    run.Do([this] {
      window->View().ShowWholePage();
      window->View().ZoomBy(30);
    });
    const double scale = window->View().PixelsPerMillimetre();
    run.Key(one.key);
    run.Key("Ctrl+Z");
    run.Do([&] {
      EXPECT_EQ(window->View().PixelsPerMillimetre() == scale, one.stays) << one.shape << one.key;
    });
  }
}

TEST_F(MainWindowTest, StaysAtTheEdgeOfALargeShape) {
  run.Do([this] {
    IVGShape wide = ActiveDocument().ActiveLayer().CreateRectangle(0, 0, 1000, 60);
    wide.SetName("wide");
    IVGShapeRange({wide}).Select();
    window->View().ShowDrawing();
    window->View().ZoomBy(30);
  });
  const double scale = window->View().PixelsPerMillimetre();
  run.Key("Down");
  run.Do([] { ActiveDocument().ClearSelection(); });
  run.Key("Ctrl+Z");
  EXPECT_EQ(Selected(), "wide ");
  EXPECT_EQ(window->View().PixelsPerMillimetre(), scale);
  run.Do([] {  // A tool's result is shown, also where it lies on the shape from which it was made.
    IVGShapeRange({ActiveDocument().ActiveLayer().CreateRectangle(300, 0, 400, 60)}).Select();
  });
  run.Do([&] { EXPECT_LT(window->View().PixelsPerMillimetre(), scale / 5); });
}

TEST_F(MainWindowTest, ArrangesByKeysInOneStepEach) {
  const auto kinds = [this] {
    std::string found;
    for (const std::string& line : run.Shapes()) found += line[line.find("\"kind\":") + 8];
    return found;  // the first letter of each
  };
  EXPECT_THROW(run.Press("Group"), StepError);
  run.Key("Ctrl+A");
  for (const auto& [key, step, result] : {std::tuple("Ctrl+G", "Group", "grr"),
                                          {"Ctrl+Q", "Convert to curves", "gcc"},
                                          {"Ctrl+U", "Ungroup", "cc"},
                                          {"Ctrl+L", "Combine", "c"},
                                          {"Ctrl+K", "Break apart", "cc"}}) {
    const std::vector<std::string> before = run.Shapes();
    run.Key(key);
    EXPECT_EQ(kinds(), result) << step;
    run.Press(std::string("Undo ") + step);
    EXPECT_EQ(run.Shapes(), before) << step;
    run.Press(step);
  }
  EXPECT_THROW(run.Press("Ungroup"), StepError);
}

TEST_F(MainWindowTest, LaysAndRemovesGuidelines) {
  const auto guidelines = [this] {
    std::vector<VGGuideline> found;
    run.Do([&] { found = ActiveDocument().Guidelines(); });
    return found;
  };
  run.Guide(true, 10);
  run.Press("Guidelines...");
  EXPECT_EQ(run.Get("Vertical"), "10\n");
  run.Set("Vertical", "60,5 70");
  for (const std::string typed : {"half", "1,200", "50\n1 200", "85 mm", "1e3"}) {
    run.Set("Horizontal", typed);
    run.Press("OK");
    EXPECT_EQ(
        run.Messages(),
        std::vector<std::string>{"error: Type \"" + typed.substr(typed.find('\n') + 1) +
                                 "\" as a plain number, without a thousands separator or a unit."});
  }
  run.Set("Horizontal", "50");
  run.Press("OK");
  const std::vector<VGGuideline> laid{{true, 60.5}, {true, 70}, {false, 50}};
  EXPECT_EQ(guidelines(), laid);
  run.Press("Remove guidelines");
  EXPECT_TRUE(guidelines().empty());
  run.Undo();
  EXPECT_EQ(guidelines(), laid);
}

TEST_F(MainWindowTest, ChangesATextAndMarksAPartOfIt) {
  IVGShape text;
  run.Do([&] {
    text = ActiveDocument().ActiveLayer().CreateText(10, 60, "Old");
    text.AddToSelection();
  });
  run.Key("Ctrl+Shift+T");
  run.Set("Text", "\xF0\x9F\x98\x80\nNAME");  // Qt counts the first character twice
  run.Press("OK");
  run.Press("Edit text");
  for (const char* key : {"Ctrl+End", "Shift+Home"}) run.Key(key);
  run.Press("OK");
  run.Press("Edit text");  // the mark is shown again, and so stays
  run.Press("OK");
  run.Do([&] {
    EXPECT_EQ(text.Text(), "\xF0\x9F\x98\x80\rNAME");
    EXPECT_EQ(text.TextSelection(), (VGTextRange{2, 6}));
  });
  run.Undo();
  run.Do([&] { EXPECT_EQ(text.Text(), "Old"); });
}

}  // namespace
