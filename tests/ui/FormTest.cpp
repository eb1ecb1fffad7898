/*
 * Tests the base class of the tool windows: stored values and places, rules between controls,
 * keyboard, wheel, translation and long work. Small forms derived from TForm each carry the
 * controls that a group of tests needs, and TLinesFm serves most of the general ones. Settings are
 * read from and written to ini files in a ScratchFolder, often prepared before a form opens. Some
 * tests handle the form directly inside InWindowsThread; others open it with ToolRun and drive it
 * by the names and captions of its controls.
 */
#include "ui/Form.h"

#include <QtTest/qtestkeyboard.h>
#include <QtTest/qtestmouse.h>
#include <gtest/gtest.h>

#include <QCloseEvent>
#include <QKeyEvent>
#include <QListWidget>
#include <QThread>
#include <QWheelEvent>
#include <QWindow>
#include <cmath>

#include "ScratchFolder.h"
#include "base/IniFile.h"
#include "base/Message.h"
#include "base/Numbers.h"
#include "base/Watch.h"
#include "desk/BesideWindows.h"
#include "desk/Controls.h"
#include "desk/ToolRun.h"
#include "ui/TypedChoice.h"

namespace {

// A form with a control of nearly each kind, whose members are public so that tests can read and
// change them. Height, quantity and fills are bound by pointer and follow their controls, while LF
// has no variable and is read with Value(). Lengths are held in millimetres whatever unit is
// shown.
class TLinesFm : public TForm {
 public:
  explicit TLinesFm(SaveOn saveOn = SaveOn::kClose) : TForm("Create lines", {.saveOn = saveOn}) {
    auto options = Group("Options");
    Method = options.Choice("Method", "Method", {"Snake", "Grid", "Simple lines"});
    LH = options.Length("LH", "Height", &height, {0.01, 1000});
    LC = options.Whole("LC", "Quantity", &quantity, {1, 5000});
    auto fill = options.Row();
    FFill = fill.Check("FFill", "Fill", &fills);
    LF = fill.Length("LF", "", 1000, {0, 10000});
    elUnits = options.Units("elUnits", {"mm", "M", "inch", "cm"}, 2);
    // The lambda looks up Work at the time of the click, so a test can put in another function
    // after the form is built.
    Start = options.Button("Start", "Start", [this] { Work(); });
    Bar("ProgressBar1");
    Buttons(OK, Cancel);

    // LC and LF take turns: LC can be edited while FFill is off and LF while it is on.
    // ValuesChanged works out whichever is locked.
    EnableWhen(LC, FFill, false);
    EnableWhen(LF, FFill);
    // The numbers are places in the Method list, so LH is hidden for Grid, which is number 1.
    ShowWhen(LH, Method, {0, 2});
  }

  // Asked on OK. With false the window stays open, while Cancel closes it all the same.
  bool Confirm() override { return agrees; }

  // Quantity and filled height follow each other.
  void ValuesChanged() override {
    ++follows;
    // With fill on, the quantity is the number of whole heights that fit: 100 over a height of 8
    // is 12.5 and gives 12. With fill off, 50 lines of 5 give 250. The range of LH starts at 0.01,
    // which keeps the divisor above zero.
    if (fills)
      LC->SetValue(std::trunc(LF->Value() / height));
    else
      LF->SetValue(quantity * height);
  }
  std::function<void()> Work = [] {};

  double height = 5;
  int quantity = 50;
  bool fills = false;
  QComboBox* Method;
  TZelkSpinEdit *LH, *LC, *LF;
  QCheckBox* FFill;
  UnitList* elUnits;
  QPushButton* Start;
  // Counts the calls of ValuesChanged, so that a test can tell one call after loading from one
  // call per value.
  int follows = 0;
  bool agrees = true;
};

// Finds the label whose buddy is the control and returns its text without the '&' that marks the
// shortcut letter. The result is empty if the control has no label.
QString CaptionFor(const TForm& form, const QWidget* control) {
  for (const auto* label : form.findChildren<QLabel*>()) {
    if (label->buddy() == control) return label->text().remove('&');
  }
  return {};
}

// The folder bears the name of the form's class, so renaming TLinesFm means changing this path
// too.
constexpr std::string_view kSettings = "C:\\Zelk\\Zelk\\ini\\TLinesFm\\config.ini";

TEST(Form, RemembersItsValuesInEveryLocale) {
  const ScratchFolder scratch;
  InWindowsThread([&] {
    SetDecimalSeparator(',');
    TLinesFm before;
    before.ShowBeside();
    before.LH->SetValue(2.5);
    before.elUnits->setCurrentIndex(2);
    // This hides LH, whose value must be stored nevertheless.
    before.Method->setCurrentIndex(1);
    before.close();
    EXPECT_EQ(IniReadString(kSettings, "Form", "LH", ""), "2,5");
    EXPECT_EQ(IniReadString(kSettings, "Form", "elUnits", ""), "2");

    // The file holds "2,5" and is now read with a point as separator, and still 2.5 must come out.
    SetDecimalSeparator('.');
    IniWriteInteger(kSettings, "Form", "Method", 7);  // of a longer list
    // Text that is no number leaves the default of 50 in place. The Method above, 7 in a list of
    // three, ends at the last entry instead.
    IniWriteString(kSettings, "Form", "LC", "many");
    TLinesFm after;
    after.ShowBeside();
    EXPECT_EQ(after.LH->Value(), 2.5);
    // 2.5 mm divided by 25.4 is 0.0984 inches. The value itself stays in millimetres.
    EXPECT_EQ(after.LH->text(), "0.0984") << "inches at once";
    EXPECT_EQ(after.Method->currentIndex(), 2);
    EXPECT_EQ(after.LC->Value(), 50);
    // Fill is off, so this is 50 lines of 2.5.
    EXPECT_EQ(after.LF->Value(), 125) << "what follows from the values is worked out";
    EXPECT_EQ(after.follows, 1) << "once, when all values stand";
    after.LH->SetValue(2.50001);
    EXPECT_EQ(after.height, 2.50001) << "also digits that are not shown";
  });
}

// The calls share one ini file, so each expectation builds on the calls before it. Nothing is
// stored until the 3, which is why the first two read the default 0, and the last call must leave
// the 4 of the one before.
TEST(Form, SavesWhenItShould) {
  const ScratchFolder scratch;
  InWindowsThread([&] {
    const auto closeWith = [](SaveOn saveOn, double height, bool ok) {
      TLinesFm form(saveOn);
      form.ShowBeside();
      form.LH->SetValue(height);
      ok ? form.accept() : form.reject();
      return IniReadFloat(kSettings, "Form", "LH", 0);
    };
    EXPECT_EQ(closeWith(SaveOn::kNever, 1, true), 0);
    EXPECT_EQ(closeWith(SaveOn::kOk, 2, false), 0);
    EXPECT_EQ(closeWith(SaveOn::kOk, 3, true), 3);
    EXPECT_EQ(closeWith(SaveOn::kClose, 4, false), 4);
    EXPECT_EQ(closeWith(SaveOn::kByHand, 5, true), 4);

    TLinesFm stays;
    stays.agrees = false;
    stays.ShowBeside();
    stays.accept();
    EXPECT_TRUE(stays.isVisible());
    stays.reject();
    EXPECT_FALSE(stays.isVisible());
  });
}

// The size given here is meant for 100 percent and is also the smallest one the window opens with.
class TPanelFm : public TForm {
 public:
  TPanelFm() : TForm("Panel", {.keepsPlace = true, .size = {300, 200}}) {
    Fill("View", new QLabel);
    Buttons(Close);
  }
};

TEST(Form, OpensWhereItWasClosed) {
  const ScratchFolder scratch;
  constexpr std::string_view common = "C:\\Zelk\\Zelk\\ini\\TZelkMainFm\\config.ini";
  constexpr std::string_view place = "C:\\Zelk\\Zelk\\ini\\TPanelFm\\FormPosition.ini";
  // Returns the geometry that the window opened with, taken before it is moved. The new place
  // shows in the next call. Without an argument the rectangle is null and the window stays where
  // it opened.
  const auto open = [](QRect moved = {}) {
    QRect opened;
    InWindowsThread([&] {
      TPanelFm form;
      form.ShowBeside();
      opened = form.geometry();
      if (!moved.isNull()) form.setGeometry(moved);
      form.close();
    });
    return opened;
  };
  scratch.Write(common, "[Position]\r\nFormScaleFactor=150\r\nFormSizeAndPosition=2\r\n");
  // At 150 percent the 300 by 200 of the form become 450 by 300. The window is then drawn out to
  // 600 by 450, and its width is stored as 600 / 1.5 = 400.
  EXPECT_EQ(open({30, 40, 600, 450}).size(), QSize(450, 300));
  EXPECT_EQ(IniReadInteger(place, "Size", "Width", 0), 400) << "as at 100 percent";
  EXPECT_EQ(open(), QRect(30, 40, 600, 450));
  IniWriteInteger(place, "Position", "Left", 9000);  // on a screen that is gone
  IniWriteInteger(place, "Size", "Width", 10);
  const QRect back = open();
  EXPECT_EQ(back.width(), 450) << "never smaller than made";
  EXPECT_TRUE(QRect(0, 0, 1366, 768).contains(back.center()));
  IniWriteInteger(place, "Size", "Width", 40000);
  // At 150 percent this height would be 3000000000, more than a 32-bit int can hold, and the
  // window must still come out as large as the screen.
  IniWriteInteger(place, "Size", "Height", 2000000000);
  EXPECT_EQ(open().size(), QSize(1366, 768)) << "never larger than the screen";
}

// The same must hold with either setting, since the form object lives on between closing and
// opening. Until the user moves it, it is placed by the drawing each time; afterwards it keeps the
// user's place.
TEST(Form, AKeptWindowOpensOverTheDrawingUntilTheUserMovesIt) {
  for (const std::string remembers : {"0", "1"}) {
    const ScratchFolder scratch;
    scratch.Write("C:\\Zelk\\Zelk\\ini\\TZelkMainFm\\config.ini",
                  "[Position]\r\nFormSizeAndPosition=" + remembers + "\r\n");
    InWindowsThread([] {
      QWidget drawing;
      drawing.setGeometry(100, 100, 500, 400);
      TPanelFm form;
      const auto reopened = [&] {
        form.close();
        form.Open(&drawing);
        QCoreApplication::processEvents();
        return form.geometry().topLeft();
      };
      const QPoint middle = reopened();
      // A move by the program must not count as the user's, so the next opening follows the
      // drawing again.
      form.move(0, 0);  // as when it grows near the edge of the screen
      drawing.move(400, 200);
      // The drawing went 300 to the right. The check asks for more than 200, which leaves room for
      // a correction at the edge of the screen.
      EXPECT_GT(reopened().x(), middle.x() + 200);
      // The move goes through the native window instead of the widget, and the events must be
      // processed for the form to learn of it.
      form.windowHandle()->setPosition(30, 40);  // as the mouse does
      QCoreApplication::processEvents();
      EXPECT_EQ(reopened(), QPoint(30, 40));
      drawing.move(300, 200);
      EXPECT_EQ(reopened(), QPoint(30, 40));
    });
  }
}

// Its size is that of the rows in sight, which the stored values choose.
class TShortFm : public TForm {
 public:
  TShortFm() : TForm("Short", {.keepsPlace = true}) {
    auto* more = Check("More", "More", true);
    auto rows = Page(Pages("Pages"), "Size").Group("Rows");
    // Nine rows make the window clearly higher with More on than with More off.
    for (int i = 0; i < 9; ++i) rows.Length(("L" + std::to_string(i)).c_str(), "Length", i);
    ShowWhen({rows}, more);
    Buttons(Close);
  }
};

// The stored More=0 hides the nine rows. A form placed by its full height would be pushed up from
// the lower edge, so the place must be worked out with the stored values already in force.
TEST(Form, ReopensNearTheEdgeOfTheScreen) {
  const ScratchFolder scratch;
  scratch.Write("C:\\Zelk\\Zelk\\ini\\TZelkMainFm\\config.ini",
                "[Position]\r\nFormSizeAndPosition=1\r\n");
  scratch.Write("C:\\Zelk\\Zelk\\ini\\TShortFm\\config.ini", "[Form]\r\nMore=0\r\n");
  QPoint place;
  for (int time = 0; time < 2; ++time) {
    InWindowsThread([&] {
      TShortFm form;
      form.ShowBeside();
      if (time == 0) {
        const QPoint corner = form.screen()->availableGeometry().bottomRight();
        // Puts the lower right corner 10 pixels inside the screen. The place is read back
        // afterwards, because move() counts from the window frame and geometry() from the area
        // inside it.
        form.move(corner - QPoint(10, 10) - form.rect().bottomRight());
        place = form.geometry().topLeft();
      }
      EXPECT_EQ(form.geometry().topLeft(), place);
      form.close();
    });
  }
}

class TWideFm : public TForm {
 public:
  TWideFm() : TForm("Wide", {.keepsPlace = true, .size = {400, 300}}) { Buttons(Close); }
  bool event(QEvent* event) override {
    // Qt sends this event when the native window is made or replaced, so the position is noted at
    // that moment and not after a later move.
    if (event->type() == QEvent::WinIdChange) made = geometry().topLeft();
    return TForm::event(event);
  }
  QPoint made;  // The desktop may place a window itself that comes into being elsewhere.
};

// The stored place must be set before the native window comes into being. Moving the window right
// after showing it would give the same end position but fail here.
TEST(Form, IsMadeWhereItWasLeft) {
  const ScratchFolder scratch;
  scratch.Write("C:\\Zelk\\Zelk\\ini\\TZelkMainFm\\config.ini",
                "[Position]\r\nFormSizeAndPosition=1\r\n");
  scratch.Write("C:\\Zelk\\Zelk\\ini\\TWideFm\\FormPosition.ini",
                "[Position]\r\nLeft=60\r\nTop=50\r\n");
  InWindowsThread([] {
    TWideFm form;
    form.ShowBeside();
    EXPECT_EQ(form.made, QPoint(60, 50));
  });
}

// Hiding the rows must have taken effect before the window is shown. If the layout settled only
// with the next events, the geometry would change between the two readings.
TEST(Form, AppearsInTheSizeThatItKeeps) {
  const ScratchFolder scratch;
  scratch.Write("C:\\Zelk\\Zelk\\ini\\TShortFm\\config.ini", "[Form]\r\nMore=0\r\n");
  InWindowsThread([] {
    TShortFm form;
    form.ShowBeside();
    const QRect opened = form.geometry();
    QCoreApplication::processEvents();
    EXPECT_EQ(form.geometry(), opened);
  });
}

class TGapsFm : public TForm {
 public:
  TGapsFm() : TForm("Gaps") {
    Length("GapVertical", "Vertical", 7);
    Exclusive(Check("Method1", "By distance", true), Check("Method2", "By count"));
    auto* form = Choice("Form", "Form", {"Box", "Circle"});
    auto* pages = Pages("Pages");
    Page(pages, "Of the box").Length("Side", "Side", 3);
    Page(pages, "Of the circle").Length("Radius", "Radius", 4);
    // Ties the choice and the tabs together by their order, so the entries of one must stand in
    // the order of the other: Box with the first page, Circle with the second.
    InStep(form, pages);
    // The unit goes to a file of its own instead of the form's config.ini.
    Units("ecUnits", {"mm", "cm"}, 0)->StoredIn("C:/Zelk/Zelk/ini/TGaps/Units.ini", "Main");
    Button("Load", "Load", [this] { files = AskOpen("Folder", {.title = "Load"}); });
    Buttons(Close);
  }
  std::vector<std::string> files;
};

// The first half changes controls and watches their partners; the second opens a new form and
// expects the stored state. Exclusive checks, the choice with its pages, the unit and the folder
// of the last file are covered.
TEST(Form, ControlsFollowEachOther) {
  ToolRun run;
  run.Do([] { OpenBeside<TGapsFm>(); });
  run.Set("Method2", "1");
  EXPECT_EQ(run.Get("Method1"), "0");
  run.Set("Form", "Circle");
  run.Set("Radius", "5");
  run.Set("Pages", "Of the box");
  EXPECT_EQ(run.Get("Form"), "Box");
  run.Set("Units", "cm");

  // The answer is laid ready before the press, because the file dialog asks for it during the
  // press.
  run.Answer("/tmp/a/b.dxf");
  run.Press("Load");
  run.Press("Close");
  run.Do([] { OpenBeside<TGapsFm>(); });
  EXPECT_EQ(run.Get("Units"), "cm");
  // The default of 7 mm shown in centimetres.
  EXPECT_EQ(run.Get("GapVertical"), "0.70");
  EXPECT_EQ(run.Get("Method2"), "1");
  EXPECT_EQ(run.Get("Method1"), "0");
  run.Answer("OK");  // what the file dialog proposes
  run.Press("Load");
  // The dialog proposes the folder of the file chosen in the former window, so the folder must
  // have outlived that form.
  run.Do([] { EXPECT_EQ(FindForm<TGapsFm>()->files, std::vector<std::string>{"/tmp/a/"}); });
}

// Three columns side by side: a picture, rows far too high for a screen, and a single row. The
// middle column should scroll while the picture stays whole.
class THighFm : public TForm {
 public:
  THighFm() : TForm("High") {
    View = Column().Fill("View", new QLabel);
    Rows rows = Column();
    First = rows.Whole("Row", "Row", 0);
    // Last is overwritten in each round and ends up as the sixtieth row of the loop.
    for (int i = 0; i < 60; ++i) Last = rows.Whole("Row", "Row", i);
    Long = rows.Fill("Long", new QListWidget);
    Long->setMinimumHeight(2000);
    Column().Whole("Row", "Row", 0);  // without a bar to scroll it
    Buttons(OK);
  }
  QLabel* View;
  TZelkSpinEdit *First, *Last;
  QListWidget* Long;
};

TEST(Form, ScrollsTheRowsThatTheScreenCanNotHoldBesideAPicture) {
  ToolRun run;
  run.Do([] { OpenBeside<THighFm>(); });
  run.Do([] {
    const THighFm& form = *FindForm<THighFm>();
    EXPECT_LE(form.height(), form.screen()->availableSize().height());
    EXPECT_EQ(form.View->visibleRegion(), form.View->rect());
    EXPECT_TRUE(form.Last->visibleRegion().isEmpty());
    EXPECT_EQ(form.focusWidget(), form.First);
    // Giving a row the keyboard by program must bring it into sight, in contrast to a click, which
    // the next test covers.
    form.Last->setFocus();
    EXPECT_FALSE(form.Last->visibleRegion().isEmpty());
  });
}

// A click on a tab may hand the keyboard to a long list below, and the tabs must stay in sight.
TEST(Form, ScrollsNothingAwayFromUnderTheMouse) {
  ToolRun run;
  run.Do([] { OpenBeside<THighFm>(); });
  run.Do([] {
    const THighFm& form = *FindForm<THighFm>();
    // The keyboard changes hands while the button is held down, as it does when a click on one
    // control passes it to another.
    const auto press = [&](QWidget* takesKeyboard) {
      QTest::mousePress(form.windowHandle(), Qt::LeftButton, {}, {1, 1});
      takesKeyboard->setFocus();
      QTest::mouseRelease(form.windowHandle(), Qt::LeftButton, {}, {1, 1});
    };
    const auto isAtTop = [&] { return !form.First->visibleRegion().isEmpty(); };
    for (const bool isOn : {false, true}) {  // as while the tool is working
      // Disabling the row that has the keyboard makes Qt take the keyboard away from it, which
      // must not scroll the column either.
      for (TZelkSpinEdit* row : form.findChildren<TZelkSpinEdit*>()) row->setEnabled(isOn);
      EXPECT_TRUE(isAtTop());
    }
    press(form.Long);
    EXPECT_TRUE(isAtTop());
    QWidget other;
    // The signal is sent by hand with both kinds of predecessor, since Qt gives a null pointer
    // when no widget had the keyboard before.
    for (QWidget* before : {&other, static_cast<QWidget*>(nullptr)}) {
      qApp->focusChanged(before, form.Long);  // Another window was in front.
      EXPECT_TRUE(isAtTop());
    }
    QTest::keyClick(form.Long, Qt::Key_Tab);  // to the column beside
    EXPECT_TRUE(isAtTop());
    // Last is now out of sight but has the keyboard. A modifier key alone must not scroll to it,
    // but a typed digit must, so that the user sees what he types.
    press(form.Last);
    EXPECT_TRUE(isAtTop());
    QTest::keyClick(form.Last, Qt::Key_Control);
    EXPECT_TRUE(isAtTop());
    QTest::keyClick(form.Last, Qt::Key_1);
    EXPECT_FALSE(form.Last->visibleRegion().isEmpty());
  });
}

TEST(Form, GrowsWithTheLettersOfTheSystem) {
  const ScratchFolder scratch;
  InWindowsThread([] {
    const QFont usual = QApplication::font();
    const auto widthWith = [&](double times) {
      QFont letters = usual;
      // QFontInfo gives the real size in points even for a font that was set in pixels, where
      // QFont itself would answer -1.
      letters.setPointSizeF(QFontInfo(usual).pointSizeF() * times);
      QApplication::setFont(letters);
      TForm form("Scripts", {.size = {300, 200}});
      form.Load();
      return form.width();
    };
    // Three times the letters need not give exactly three times the width, so more than double is
    // enough.
    EXPECT_GT(widthWith(3), 2 * widthWith(1));
    // The font belongs to the whole application and has to be put back for the tests that follow.
    QApplication::setFont(usual);
  });
}

TEST(Form, ShowsAllItsTabsHoweverNarrowItIs) {
  const ScratchFolder scratch;
  InWindowsThread([] {
    TForm form("G-codes", {.size = {300, 200}});
    QTabWidget* pages = form.Pages("Pages");
    for (const char* caption : {"Main", "Tools", "CNC parameters", "Bridges", "G-code"})
      form.Page(pages, caption);
    form.Open(nullptr);
    // The form stops at its smallest size, which must leave room for the whole tab bar. The last
    // tab, number 4, must lie within it, so that no tab is reached only by scrolling.
    form.resize(1, 1);
    const QTabBar& tabs = *pages->tabBar();
    EXPECT_EQ(tabs.visibleRegion(), tabs.rect());
    EXPECT_TRUE(tabs.rect().contains(tabs.tabRect(4)));
  });
}

// Checks the rules of TLinesFm when it opens and after each change, without closing it in between.
TEST(Form, RulesHoldAtAllTimes) {
  const ScratchFolder scratch;
  InWindowsThread([] {
    TLinesFm form;
    form.ShowBeside();
    EXPECT_TRUE(form.LC->isEnabled());
    EXPECT_FALSE(form.LF->isEnabled());
    form.FFill->click();
    EXPECT_FALSE(form.LC->isEnabled());
    EXPECT_TRUE(form.LF->isEnabled());
    form.Method->setCurrentIndex(1);
    EXPECT_FALSE(form.LH->isVisible());
  });
}

// Captions and entries given while the form is built are translated, but an entry added later is
// not: the list ends up with both Gitter and Grid. Object names such as ButtonCancel stay as they
// are, so code can rely on them.
TEST(Form, SpeaksTheUsersLanguageButNotForHisNames) {
  const ScratchFolder scratch;
  scratch.Write("C:\\Zelk\\Zelk\\ini\\Language.ini",
                "[Language]\r\nCreate lines=Linien\r\nQuantity=Anzahl\r\nGrid=Gitter\r\n"
                "inch=Zoll\r\nCancel=Abbrechen\r\n");
  InWindowsThread([] {
    TLinesFm form;
    form.Method->addItem("Grid");  // a name that the user gave
    form.ShowBeside();
    EXPECT_EQ(form.windowTitle(), "Zelk - Linien");
    EXPECT_EQ(CaptionFor(form, form.LC), "Anzahl");
    EXPECT_EQ(form.Method->itemText(1), "Gitter");
    EXPECT_EQ(form.Method->itemText(3), "Grid");
    EXPECT_EQ(form.findChild<QPushButton*>("ButtonCancel")->text(), "Abbrechen");
    form.elUnits->setCurrentIndex(form.elUnits->findText("Zoll"));
    // The height of 5 divided by 25.4. The unit must work under its translated name as well.
    EXPECT_EQ(form.LH->text(), "0.1969");
  });
}

TEST(Form, UnattendedStepsReachEveryControl) {
  ToolRun run;
  bool accepted = false;
  double height = 0;
  int quantity = 0;
  // The form exists only inside this function, so its values are copied out as soon as Run
  // returns. The steps below happen while Run is still waiting.
  run.Do([&] {
    TLinesFm form;
    accepted = form.Run();
    height = form.height;
    quantity = form.quantity;
  });
  EXPECT_EQ(run.Window(), "Zelk - Create lines");
  run.Set("Units", "cm");
  // Controls are found by caption, as here, or by name, as LF below. In centimetres, 0.8 is a
  // height of 8 mm and the 10 is 100 mm, which gives 12 whole lines.
  run.Set("Height", "0.8");
  run.Set("Fill", "1");
  run.Set("LF", "10");
  EXPECT_EQ(run.Get("Quantity"), "12");
  EXPECT_THROW(run.Set("LC", "3"), StepError) << "disabled";
  run.Press("OK");
  EXPECT_TRUE(accepted);
  EXPECT_DOUBLE_EQ(height, 8);
  EXPECT_EQ(quantity, 12);
}

TEST(Form, WorksWithTheKeyboardAlone) {
  const ScratchFolder scratch;
  InWindowsThread([] {
    TLinesFm form;
    form.ShowBeside();
    const auto press = [&](int key) {
      QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier);
      QApplication::sendEvent(form.focusWidget(), &event);
    };
    // The keyboard starts in LH and not in Method. LF is missing because fill is off and Tab
    // passes over disabled controls.
    std::vector<QWidget*> order = {form.LH, form.LC, form.FFill, form.elUnits, form.Start};
    for (QWidget* expected : order) {
      EXPECT_EQ(form.focusWidget(), expected) << expected->objectName().toStdString();
      press(Qt::Key_Tab);
    }
    form.LH->setFocus();
    press(Qt::Key_Return);
    EXPECT_EQ(form.result(), QDialog::Accepted);
    form.ShowBeside();
    form.LH->setFocus();
    press(Qt::Key_Escape);
    EXPECT_FALSE(form.isVisible());
    EXPECT_EQ(form.result(), QDialog::Rejected);
  });
}

TEST(Form, EscapeAndUndoAreForWhatIsBeingTyped) {
  const ScratchFolder scratch;
  InWindowsThread([] {
    TForm form("Set size");
    auto* name = form.Text("Name", "Name", "Sign");
    auto* width = form.Length("Width", "Width", 10);
    auto* update = form.PictureButton("Update", "Update", {}, [] {});
    form.ShowBeside();
    // Returns whether the form took the key. One that is not accepted is left for somebody else,
    // here the drawing.
    const auto press = [&](int key, const char* text = "", Qt::KeyboardModifiers with = {}) {
      QKeyEvent event(QEvent::KeyPress, key, with, text);
      QApplication::sendEvent(form.focusWidget(), &event);
      return event.isAccepted();
    };
    // A text set by program becomes the one that Escape returns to, so Board comes back and not
    // the Sign it was made with. This Escape must not close the window.
    name->setText("Board");  // as when another preset is chosen
    press(Qt::Key_A, "a");
    EXPECT_EQ(name->text(), "Boarda");
    press(Qt::Key_Escape);
    EXPECT_EQ(name->text(), "Board");
    EXPECT_TRUE(form.isVisible());

    // Arriving by Tab selects the whole number, so the 4 replaces the 10 instead of being added to
    // it.
    width->setFocus(Qt::TabFocusReason);
    press(Qt::Key_4, "4");
    EXPECT_TRUE(press(Qt::Key_Z, "", Qt::ControlModifier));
    EXPECT_EQ(width->Value(), 10);
    press(Qt::Key_4, "4");
    QMouseEvent mouse(QEvent::MouseButtonPress, QPointF(), QPointF(), Qt::LeftButton,
                      Qt::LeftButton, Qt::NoModifier);
    // The click on another control ends the typing although the keyboard stays in the field. From
    // here on undo is no longer the field's, and Escape closes the window.
    QApplication::sendEvent(update, &mouse);  // It leaves the keyboard where it is.
    EXPECT_FALSE(press(Qt::Key_Z, "", Qt::ControlModifier)) << "meant for the drawing";
    EXPECT_EQ(width->Value(), 4);
    press(Qt::Key_Escape);
    EXPECT_FALSE(form.isVisible());
  });
}

TEST(Form, TheWheelChangesNothing) {
  const ScratchFolder scratch;
  InWindowsThread([] {
    TForm form("Search");
    QTabWidget* pages = form.Pages("Pages");
    form.Page(pages, "Size").Whole("Count", "Count", 3);
    form.Page(pages, "Colour");
    form.ShowBeside();
    for (QWidget* control : form.findChildren<QWidget*>()) {
      // Otherwise a turn of the wheel would hand the keyboard to the control under the mouse.
      EXPECT_NE(control->focusPolicy(), Qt::WheelFocus) << control->metaObject()->className();
      // Qt counts 120 for one notch of the wheel, and the minus sign turns it towards the user.
      // Sent to the tabs, it could switch to the second page.
      QWheelEvent turn({}, {}, {}, {0, -120}, Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase,
                       false);
      QApplication::sendEvent(control, &turn);
    }
    EXPECT_EQ(pages->currentIndex(), 0);
  });
}

TEST(Form, ErrorsOfHandlersAreShown) {
  const ScratchFolder scratch;
  std::string shown;
  CurrentQuestioner().message = [&](MessageKind, std::string_view text, ::Buttons) {
    shown = text;
    return Answer::kOk;
  };
  InWindowsThread([] {
    TLinesFm form;
    form.ShowBeside();
    // The exception must end inside the form and arrive as a message, since it may not pass
    // through Qt's event handling.
    form.Work = [] { throw std::runtime_error("No room."); };
    form.Start->click();
  });
  // The function above refers to the local variable shown, so it has to be removed before the test
  // ends.
  CurrentQuestioner().message = nullptr;
  EXPECT_EQ(shown, "No room.");
}

// The first run tries from inside the work what a user might do meanwhile: press Start, close
// either window, and click once more. The second run checks that work without a Progress can be
// stopped, too. Afterwards the form must be usable again.
TEST(Form, NothingElseRunsWhileItWorks) {
  const ScratchFolder scratch;
  InWindowsThread([] {
    TLinesFm form, other;
    form.ShowBeside();
    other.ShowBeside();
    int runs = 0;
    form.Work = [&] {
      form.RunBusy(
          [&](Progress& progress) {
            ++runs;
            EXPECT_FALSE(form.LH->isEnabled());
            form.Start->click();  // reads "Stop." now
            EXPECT_FALSE(progress.Step(0.5));
            QCloseEvent close;
            QApplication::sendEvent(&other, &close);
            EXPECT_TRUE(other.isVisible());
            form.reject();
            EXPECT_TRUE(form.isVisible()) << "a window lives until its work has returned";
            for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
              // These clicks wait in the queue until the work is over. They must be dropped then,
              // or processEvents below would start a second run.
              QCoreApplication::postEvent(
                  form.Start, new QMouseEvent(type, {5, 5}, form.Start->mapToGlobal(QPointF(5, 5)),
                                              Qt::LeftButton, Qt::LeftButton, Qt::NoModifier));
            }
            throw std::runtime_error("");
          },
          form.Start);
    };
    form.Start->click();
    QCoreApplication::processEvents();
    EXPECT_EQ(runs, 1);
    form.Work = [&] {
      form.RunBusy(
          [&](Progress&) {
            form.Start->click();
            // The loop has no end of its own, so GoOn must leave it by an exception once the click
            // has asked for a stop.
            for (;;) GoOn();  // as areas and contours do
          },
          form.Start);
    };
    form.Start->click();
    EXPECT_EQ(form.Start->text().remove('&'), "Start");
    EXPECT_TRUE(form.LH->isEnabled());
    // The controls return to what the rules say and are not simply all enabled: fill is off, so LF
    // stays locked.
    EXPECT_FALSE(form.LF->isEnabled());
    form.reject();
    EXPECT_FALSE(form.isVisible());
  });
}

// Some remote desktops send no time with the clicks.
TEST(Form, WhoeverGoesOnClickingStopsTheWorkWhateverTheClockTells) {
  const ScratchFolder scratch;
  InWindowsThread([] {
    TLinesFm form;
    form.ShowBeside();
    // The click is sent to the window and not to the button, so the place is given in the
    // coordinates of the form.
    const QPoint place = form.Start->mapTo(&form, form.Start->rect().center());
    int clicks = 0;
    const auto work = [&](Progress& progress) {
      // Ten clicks at 300 ms bound the test to about three seconds if nothing stops the work.
      for (; clicks < 10 && progress.Step(0); ++clicks) {
        for (const bool press : {true, false}) {
          // The last argument is the time of the event, here 0 as on those desktops.
          qt_handleMouseEvent(form.windowHandle(), place, form.mapToGlobal(place),
                              press ? Qt::LeftButton : Qt::NoButton, Qt::LeftButton,
                              press ? QEvent::MouseButtonPress : QEvent::MouseButtonRelease, {}, 0);
        }
        QThread::msleep(300);
      }
    };
    EXPECT_FALSE(form.RunBusy(work, form.Start));
    // Clicks in the first second must not stop the work, as they may still belong to the press
    // that started it. Four rounds of 300 ms take 1.2 seconds.
    EXPECT_GT(clicks, 3) << "in the first second";
  });
}

TEST(Form, WhatIsTypedChoosesItsButton) {
  const ScratchFolder scratch;
  InWindowsThread([] {
    TForm form("Set size");
    bool largest = true;
    // Both buttons share one variable: Largest stands for true and Given for false.
    form.Radio("Largest", "Maximum size", &largest, true);
    auto* given = form.Radio("Given", "Specify size", &largest, false);
    auto* width = form.Length("Width", "Width", 10, {0.0001, 10000});
    auto* square = form.Check("Square", "Square", true);
    form.ChooseWhenTyped(width, given);
    // The function gives the new state of the check box from the typed number, here always off.
    // For the list below, a fixed entry is given instead.
    new TypedChoice(width, square, [](double) { return false; });
    auto* way = form.Choice("Way", "Way", {"Auto", "Set"});
    new TypedChoice(width, way, 1);
    form.ShowBeside();
    width->SetValue(20);
    SetControl(form, "Width", "30");
    EXPECT_TRUE(largest) << "nobody has typed it";
    QKeyEvent key(QEvent::KeyPress, Qt::Key_4, Qt::NoModifier, "4");
    QKeyEvent escape(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
    QKeyEvent undo(QEvent::KeyPress, Qt::Key_Z, Qt::ControlModifier);
    // Escape and undo must each take back the choices together with the number. The number is
    // selected first, so that the 4 replaces it.
    for (QKeyEvent* back : {&escape, &undo}) {
      width->selectAll();
      QApplication::sendEvent(width, &key);
      EXPECT_FALSE(largest || square->isChecked());
      EXPECT_EQ(way->currentIndex(), 1);
      EXPECT_EQ(width->Value(), 4);
      QApplication::sendEvent(width, back);
      EXPECT_TRUE(largest && square->isChecked());
      EXPECT_EQ(way->currentIndex(), 0);
    }
    // A step counts as the user's change and chooses Given, but it is not typing that Escape could
    // take back.
    width->stepBy(1);
    QApplication::sendEvent(width, &escape);
    QApplication::sendPostedEvents();
    EXPECT_FALSE(largest) << "Escape closes the window, and the new number stays.";
  });
}

}  // namespace
