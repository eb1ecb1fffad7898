// What the user clicks and presses at the wrong moment. The events take the way of real ones: the
// screen tells a window of them, which finds the control. The steps of ToolRun pass by all that.
#include <QtTest/qtestkeyboard.h>
#include <QtTest/qtestmouse.h>
#include <QtTest/qtesttouch.h>
#include <gtest/gtest.h>

#include <QMenu>
#include <QToolTip>
#include <QWindow>
#include <thread>

#include "base/Paths.h"
#include "bridge/Pick.h"
#include "desk/MainWindow.h"
#include "desk/PlugIn.h"
#include "desk/ToolRun.h"
#include "drawing/binding/Desk.h"
#include "ui/Form.h"
#include "ui/Preview.h"

namespace {

using Names = std::vector<std::string>;

class InputTest : public testing::Test {
 protected:
  // Two square curves of 20 mm on a page of 200 x 100 mm, saved.
  void SetUp() override {
    run.Do([this] {
      desk::New(200, 100);
      for (const double x : {20.0, 100.0}) {
        IVGShape square = ActiveDocument().ActiveLayer().CreateRectangle(x, 20, x + 20, 40);
        square.SetName(x < 50 ? "left" : "right");
        square.ConvertToCurves();
      }
      desk::Save(ProductPath("C:\\Zelk\\drawing.svg"));
      window = std::make_unique<MainWindow>();
      window->show();
    });
    run.Select("left");
    first = run.Steps().size();
  }
  void TearDown() override {
    run.CloseWindows();
    run.Do([this] {
      picture.reset();
      window.reset();
    });
  }

  enum Second { kNone, kDoubleClick, kHastyClick, kLaterClick, kBehind };

  // A second click comes as soon as the windows take events again.
  void Click(QWidget& on, QPointF at, Second second = kNone) {
    run.Do([=, this, &on] {
      time += 10 * QApplication::doubleClickInterval();
      const QPointF place = on.mapToGlobal(at.toPoint());
      const auto click = [=](const QPointer<QWindow>& screen, int time) {
        for (const bool press : {true, false}) {
          if (!screen) return;
          qt_handleMouseEvent(screen, screen->mapFromGlobal(place), place,
                              press ? Qt::LeftButton : Qt::NoButton, Qt::LeftButton,
                              press ? QEvent::MouseButtonPress : QEvent::MouseButtonRelease, {},
                              time);
        }
      };
      const QPointer<QWindow> screen = on.window()->windowHandle();
      const QWidget& behind = picture ? static_cast<QWidget&>(*picture) : *window;
      const QPointer<QWindow> next = second == kBehind ? behind.windowHandle() : screen.data();
      const int later = time + (second == kLaterClick ? 1500 : second == kHastyClick ? 700 : 50);
      if (second != kNone)
        QMetaObject::invokeMethod(
            qApp, [=] { click(next, later); }, Qt::QueuedConnection);
      click(screen, time);
    });
  }
  // One event of a drag, with the buttons that are held after it.
  void Mouse(QEvent::Type type, QWidget& on, QPoint at, Qt::MouseButtons held) {
    run.Do([&] {
      QWindow* screen = on.window()->windowHandle();
      const QPoint place = on.mapTo(on.window(), at);
      qt_handleMouseEvent(screen, place, screen->mapToGlobal(place), held,
                          type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton, type, {},
                          time += 1000);
    });
  }
  QWidget& Shown(const char* name) {
    QWidget* found = nullptr;
    run.Do([&] {
      for (QWidget* top : QApplication::topLevelWidgets()) {
        auto* inside = top->findChild<QWidget*>(name);
        if (inside && inside->isVisible()) found = inside;
      }
    });
    if (!found) throw StepError(std::string("Nothing shows ") + name);
    return *found;
  }
  void Click(const char* name, Second second = kNone) {
    QWidget& button = Shown(name);
    Click(button, button.rect().center(), second);
  }
  QPoint PlaceOf(double x, double y) {  // in the view
    QPointF at;
    run.Do([&] {
      const PageView& view = window->View();
      const TRectDbl seen = view.VisibleArea();
      at = {(x - seen.Left) / seen.Width() * view.width(),
            (seen.Top - y) / seen.Height() * view.height()};
    });
    return at.toPoint();
  }
  void ClickPage(double x, double y) { Click(window->View(), PlaceOf(x, y)); }
  void Focus(QWidget& widget) {
    run.Do([&] {
      widget.activateWindow();
      widget.setFocus();
    });
  }
  void Key(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {  // where the focus is
    run.Do([=] { QTest::keyClick(QGuiApplication::focusWindow(), key, modifiers); });
  }
  void CloseDesk() {
    run.Do([this] { window->windowHandle()->close(); });
  }

  bool Waits() {
    bool waits = false;
    run.Do([&] { waits = window->View().IsWaiting(); });
    return waits;
  }
  bool IsModified() {
    bool modified = false;
    run.Do([&] { modified = window->isWindowModified(); });
    return modified;
  }
  double WidthOf(const char* name) {
    double width = 0;
    run.Do([&] {
      for (const IVGShape& shape : ActiveDocument().SelectableShapes()) {
        if (shape.Name() == name) width = shape.Box().Width();
      }
    });
    return width;
  }

  ToolRun run;
  std::unique_ptr<MainWindow> window;
  std::unique_ptr<TZelkPreviewImage> picture;  // before the window, where a test needs one
  std::size_t first = 0;                       // steps before the test
  int time = 0;
};

TEST_F(InputTest, OnlyThePageTakesInputWhileAToolWaits) {
  run.Tool(49);  // Create links
  run.Tool(43);
  run.Set("PageControl1", "Curves editor");
  Click("C_DeleteSegment");
  ClickPage(30, 20);
  EXPECT_TRUE(IsModified());
  Click("ButtonManual");  // of Create links
  Click("C_DuplicatePath");
  Focus(Shown("ButtonManual"));
  Key(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_TRUE(Waits());
  Key(Qt::Key_Escape);
  EXPECT_FALSE(Waits());
  EXPECT_EQ(run.Messages(), Names{"information: Press ESC when done"});
  EXPECT_EQ(run.Steps().size(), first + 1);
  Focus(window->View());
  Key(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_EQ(run.Steps().size(), first);
  EXPECT_FALSE(IsModified());
}

TEST_F(InputTest, ADoubleClickOnThePageCountsOnceForATool) {
  run.Tool(6);  // Weeding lines
  Click("Button2");
  Click(window->View(), PlaceOf(30, 30), kDoubleClick);
  Key(Qt::Key_Escape);
  run.Do([] { EXPECT_EQ(ActiveDocument().SelectableShapes().Count(), 3); });
  run.Select("left");
  run.Tool(43);  // CAD tools
  Click("T_PickAngle");
  Click(window->View(), PlaceOf(30, 20), kDoubleClick);
  EXPECT_EQ(window->View().CurrentPointer(), PageView::Pointer::kShapes);
}

TEST_F(InputTest, HalfADoubleClickReachesNothingBehindTheWindowThatItCloses) {
  run.Press("Guidelines...");
  Click("ButtonOK", kBehind);
  EXPECT_EQ(run.Get("Selection").substr(0, 4), "left");
  EXPECT_EQ(window->View().CurrentPointer(), PageView::Pointer::kShapes);
}

TEST_F(InputTest, AFingersSecondTapReachesNothingBehindTheWindowThatTheFirstCloses) {
  const std::unique_ptr<QPointingDevice> finger(QTest::createTouchDevice());
  for (const int aside : {20, 60}) {
    run.Select("left");
    run.Press("Guidelines...");
    QWidget& button = Shown("ButtonOK");
    run.Do([&] {
      QCursor::setPos(0, 0);  // It stays where the mouse has left it.
      time += 10 * QApplication::doubleClickInterval();
      const auto tap = [&](QWindow* on, QPoint at) {
        for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
          const auto held = type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton;
          const QPoint inside = on->mapFromGlobal(at);
          QMouseEvent event(type, inside, inside, at, Qt::LeftButton, held, {}, finger.get());
          event.setTimestamp(time += 50);
          QApplication::sendEvent(on, &event);
        }
      };
      const QPoint place = button.mapToGlobal(button.rect().center());
      tap(button.window()->windowHandle(), place);
      tap(window->windowHandle(), place + QPoint(aside, 0));
    });
    EXPECT_EQ(run.Get("Selection").starts_with("left"), aside == 20);
  }
}

TEST_F(InputTest, AClickCountsWhileATipShows) {
  run.Tool(48);  // Reference scale
  run.Set("OVal", "10");
  run.Set("NVal", "20");
  QWidget& button = Shown("Button1");
  run.Do([&] {
    const QPoint mouse = button.mapToGlobal(button.rect().center());
    QCursor::setPos(mouse);
    QToolTip::showText(mouse, "Scale", &button);
  });
  Click("Button1");
  EXPECT_EQ(WidthOf("left"), 40);
}

// Also its release, which counts as a click there. But a click beside an open menu is meant for it.
TEST_F(InputTest, HalfADoubleClickReachesNoPictureBehindTheMenuThatItCloses) {
  int clicks = 0, doubleClicks = 0;
  QMenu* menu = nullptr;
  run.Do([&] {
    picture = std::make_unique<TZelkPreviewImage>();
    picture->OnClick = [&](const PreviewMouse&) { ++clicks; };
    picture->OnDoubleClick = [&](const PreviewMouse&) { ++doubleClicks; };
    picture->resize(400, 300);
    picture->show();
    menu = new QMenu(picture.get());
    menu->addAction("Set first node");
  });
  for (const bool beside : {false, true}) {
    run.Do([&] { menu->popup(picture->mapToGlobal(QPoint(100, 100))); });
    Click(*menu, beside ? QPoint(-20, -20) : menu->rect().center(), kBehind);
    EXPECT_EQ(clicks, 0);
    EXPECT_EQ(doubleClicks, beside);
  }
}

TEST_F(InputTest, TheDeskNeverClosesOverChangesWithoutAsking) {
  run.Do([] { StartTool(43, 2); });  // Delete segment
  ClickPage(30, 20);
  run.Messages();
  run.Answer("Cancel");
  CloseDesk();
  EXPECT_FALSE(Waits());
  EXPECT_EQ(run.Messages().size(), 1u);
  EXPECT_TRUE(window->isVisible());
  run.Do([this] {  // while the Time calculator works
    QMetaObject::invokeMethod(
        qApp, [this] { window->windowHandle()->close(); }, Qt::QueuedConnection);
    StartTool(5);
  });
  EXPECT_TRUE(window->isVisible());
}

// Another program may keep the session after the answer. If it ends, the desk is told to quit.
TEST_F(InputTest, ASessionEndsAfterOneQuestionAndNotWhileAToolWorks) {
  bool ends = true;
  const auto end = [&] { ends = window->MayEndSession(); };
  run.Command("Delete");
  run.Do([&] { TForm("Numbering").RunBusy([&](Progress&) { end(); }); });
  EXPECT_FALSE(ends);
  run.Answer("No");
  run.Do(end);
  EXPECT_TRUE(ends);
  run.Answer("Cancel");
  CloseDesk();
  EXPECT_EQ(run.Messages().size(), 2u);
  run.Do([this] {
    QEvent quit(QEvent::Quit);
    window->eventFilter(qApp, &quit);
  });
  CloseDesk();
  EXPECT_EQ(run.Messages(), Names{});
  EXPECT_FALSE(window->isVisible());
}

TEST_F(InputTest, AnApplyThatAddsWorksOnceForADoubleClickAndNotForEnter) {
  run.Tool(48);  // Reference scale
  run.Set("OVal", "10");
  run.Set("NVal", "20");
  Focus(Shown("NVal"));
  Key(Qt::Key_Return);
  EXPECT_EQ(WidthOf("left"), 20);
  Click("Button1", kDoubleClick);
  EXPECT_EQ(WidthOf("left"), 40);
}

TEST_F(InputTest, ADoubleClickGivesACommandOnceUnderThePanelsOwnName) {
  run.Tool(8);
  run.Set("FunctionsSetCB", "Zelk6");
  run.Press("OK");
  run.Tool(32);  // the older edge roll
  run.Set("PageControl1", "Tools");
  QWidget& command = Shown("Button1");
  run.Tool(49);  // Create links
  Click(command, command.rect().center(), kDoubleClick);
  EXPECT_EQ(run.Steps().size(), first + 1);
  EXPECT_EQ(run.Steps().front(), "Zelk Edge roll");
}

// OK reads "Stop." meanwhile. What counts is when the click was made, not when it arrives.
TEST_F(InputTest, OnlyALaterClickStopsTheWorkOfOk) {
  for (const Second second : {kLaterClick, kHastyClick, kDoubleClick}) {
    run.Tool(43, 22);  // Node extension
    Click("ButtonOK", second);
    const bool stops = second == kLaterClick;
    EXPECT_EQ(run.Steps().size(), first + (stops ? 0 : 1));
    EXPECT_EQ(run.Window() == "Zelk - CAD tools", stops);
    stops ? run.Key("Escape") : run.Undo();
  }
}

TEST_F(InputTest, EnterHeldTooLongStopsNothing) {
  run.Tool(43, 22);
  run.Do([] {
    const auto press = [screen = QPointer(QGuiApplication::focusWindow())](bool repeated) {
      if (screen) qt_handleKeyEvent(screen, QEvent::KeyPress, Qt::Key_Return, {}, "\r", repeated);
    };
    QMetaObject::invokeMethod(
        qApp, [=] { press(true); }, Qt::QueuedConnection);
    press(false);
  });
  EXPECT_EQ(run.Steps().size(), first + 1);
}

TEST_F(InputTest, AKeyDuringADragMovesNothing) {
  PageView& page = window->View();
  const QPoint corner = PlaceOf(20, 20), away = corner + QPoint(50, 0);
  for (const bool dialog : {false, true}) {
    Mouse(QEvent::MouseButtonPress, page, corner, Qt::LeftButton);
    Mouse(QEvent::MouseMove, page, away, Qt::LeftButton);
    if (dialog)  // that a key has opened, and which has taken the release
      Mouse(QEvent::MouseMove, page, away + QPoint(9, 0), Qt::NoButton);
    else
      Key(Qt::Key_A, Qt::ControlModifier);
    Mouse(QEvent::MouseButtonRelease, page, away, Qt::NoButton);
    EXPECT_EQ(run.Steps().size(), first);
  }
}

TEST_F(InputTest, ANumberStandsStillWhenTheReleaseOfItsArrowIsLost) {
  run.Tool(48);  // Reference scale
  QWidget& number = Shown("NVal");
  Mouse(QEvent::MouseButtonPress, number, {number.width() - 5, 5}, Qt::LeftButton);
  const std::string value = run.Get("NVal");
  EXPECT_NE(value, "0.00");
  Focus(Shown("OVal"));  // as a window does that opens
  std::this_thread::sleep_for(std::chrono::milliseconds(500));
  EXPECT_EQ(run.Get("NVal"), value);
}

TEST_F(InputTest, AJobStaysOnTheMediaWhereTheReleaseIsLost) {
  run.Tool(1);  // Cut/plot
  run.Set("PageControl1", "Layout");
  QWidget& media = Shown("PreviewSheet");
  const QPoint middle = media.rect().center();
  Mouse(QEvent::MouseButtonPress, media, middle, Qt::LeftButton);
  Mouse(QEvent::MouseMove, media, middle - QPoint(0, 50), Qt::LeftButton);
  const std::string place = run.Get("PositionDY");
  EXPECT_NE(place, "0.00");
  Mouse(QEvent::MouseMove, media, middle - QPoint(0, 99), Qt::NoButton);
  EXPECT_EQ(run.Get("PositionDY"), place);
}

TEST_F(InputTest, KeysThatAPanelDoesNotUseAreTheDesks) {
  run.Tool(39);  // Align
  Focus(Shown("T_PanelDistrOutline"));
  Key(Qt::Key_A, Qt::ControlModifier);
  run.Do([] { EXPECT_EQ(ActiveDocument().Selection().Count(), 2); });
  Key(Qt::Key_Delete);
  EXPECT_EQ(run.Steps().size(), first);
  for (const char* name : {"T_PanelDistrOutline", "T_PanelDistrOffset"}) {
    Focus(Shown(name));
    Key(Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(run.Steps().size(), first - 1) << name;
    Key(Qt::Key_Z, Qt::ControlModifier | Qt::ShiftModifier);
    EXPECT_EQ(run.Steps().size(), first) << name;
  }
}

TEST_F(InputTest, AToolsClickReachesAsFarAsSelecting) {
  std::vector<IVGShape> lines;
  run.Do([&] {
    desk::New(3000, 2000);
    for (int i = 0; i < 60; ++i) {
      const double x = 101.3 + 46.7 * i;
      lines.push_back(ActiveDocument().ActiveLayer().CreateLine(x, 100, x, 1900));
    }
    IVGShapeRange(lines).Select();
  });
  for (int i = 0; i < 60; ++i) {
    std::optional<TPickShape> pick;
    run.Do([&] { pick = PickShape(); });
    ClickPage(101.3 + 46.7 * i, 1000);
    ASSERT_TRUE(pick);
    EXPECT_EQ(pick->S, lines[i]);
    run.Do([&] { EXPECT_TRUE(PlaceOnCurve(*pick)); });
  }
}

// The picture gets a new list of shapes while the mouse still holds one of the old list.
TEST_F(InputTest, EnterEndsADragInNesting) {
  run.Select("all");
  run.Tool(0);
  run.Press("Apply");
  auto& picture = dynamic_cast<TZelkPreviewImage&>(Shown("PCC"));
  const std::size_t shapes = picture.Shapes.size();
  run.Do([&] {
    const auto mouse = [&](QEvent::Type type, TNodeSimple at) {
      const QPointF place = picture.mapTo(picture.window(), picture.ToPixel(at));
      QWindow* screen = picture.window()->windowHandle();
      const bool moves = type == QEvent::MouseMove;
      qt_handleMouseEvent(screen, place, screen->mapToGlobal(place), Qt::LeftButton,
                          moves ? Qt::NoButton : Qt::LeftButton, type, {}, time += 1000);
    };
    const TNodeSimple corner = picture.Shapes.back().Path[0].Nodes[0];
    mouse(QEvent::MouseButtonPress, corner);
    for (const double way : {20.0, 40.0}) mouse(QEvent::MouseMove, corner + TNodeSimple{way, way});
    EXPECT_GE(picture.SelectedShape(), 0);
    QTest::keyClick(QGuiApplication::focusWindow(), Qt::Key_Return);
    EXPECT_EQ(picture.SelectedShape(), -1);
    mouse(QEvent::MouseMove, corner);
    EXPECT_EQ(picture.Shapes.size(), shapes);
  });
}

TEST_F(InputTest, TwoQuickClicksGoBackTwoNestings) {
  run.Select("all");
  run.Tool(0);
  run.Set("Media_Width", "50");
  run.Set("Media_Height", "50");
  for (const char* distance : {"5", "15", "15"}) {  // With 15 each square needs its own sheet.
    run.Set("Distance", distance);
    run.Press("Apply");
  }
  EXPECT_TRUE(run.Get("StatusText").starts_with("Sheet count: 2 "));
  Click("ButtonNestingResultPrev", kDoubleClick);
  EXPECT_TRUE(run.Get("StatusText").starts_with("Sheet count: 1 "));
}

}  // namespace
