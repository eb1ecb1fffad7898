// Small windows, driven as those of the tools are.
#include "desk/ToolRun.h"

#include <gtest/gtest.h>

#include <QCheckBox>
#include <QComboBox>
#include <QDialog>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QMenu>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QSpinBox>
#include <QTabWidget>
#include <QTableWidget>
#include <QVBoxLayout>

#include "base/Message.h"
#include "desk/BesideWindows.h"
#include "desk/Steps.h"
#include "host/IVGDocument.h"
#include "ui/Preview.h"

namespace {

// The window must have its layout already, for the new widget goes straight into it; the layout
// then gives the widget its parent, so nobody deletes it by hand. The object name set here is one
// of the names by which the steps find a control.
template <class Widget, class... Arguments>
Widget* Add(QWidget* window, const char* name, Arguments... arguments) {
  auto* widget = new Widget(arguments...);
  widget->setObjectName(name);
  window->layout()->addWidget(widget);
  return widget;
}

// One control of every kind; `log` keeps what their handlers heard.
class SampleWindow : public QDialog {
 public:
  explicit SampleWindow(QStringList* log) {
    setWindowTitle("Sample");
    setLayout(new QVBoxLayout);
    auto* width = Add<QLineEdit>(this, "Width", "10");
    // Being the buddy of the edit field, the label gives it a second name: a step may say "Cell
    // width", without the ampersand, and reach Width.
    auto* label = new QLabel("&Cell width");
    label->setBuddy(width);
    layout()->addWidget(label);
    // Qt sends editingFinished when the field is left or Enter is pressed, not on setText, so a
    // "left" entry proves that a step ended its typing as a user would.
    connect(width, &QLineEdit::editingFinished, this,
            [=] { log->append("left " + width->text()); });
    // A spin box stops at 99 by default; without the higher maximum the 120 of the test would be
    // cut.
    Add<QSpinBox>(this, "Count")->setMaximum(500);
    Add<QPlainTextEdit>(this, "Script");
    auto* units = Add<QComboBox>(this, "Units");
    units->addItems({"mm", "M", "inch"});
    // Unlike currentIndexChanged, activated comes only from a choice by the user. The logged item
    // counts from 0, so "inch" is heard as "unit 2".
    connect(units, &QComboBox::activated, this,
            [=](int item) { log->append(QString("unit %1").arg(item)); });
    auto* materials = Add<QListWidget>(this, "Materials");
    materials->addItems({"Acrylic", "Aluminium", "PVC"});
    connect(materials, &QListWidget::itemClicked, this,
            [=](QListWidgetItem* item) { log->append("item " + item->text()); });
    Add<QCheckBox>(this, "Rotate", "Rotate shapes");
    // Radio buttons with one parent exclude each other. Left starts checked so that choosing Right
    // has something to switch off.
    Add<QRadioButton>(this, "Left", "Left")->setChecked(true);
    Add<QRadioButton>(this, "Right", "Right");
    auto* pages = Add<QTabWidget>(this, "Pages");
    pages->addTab(new QLabel, "&Sheet");
    auto* options = new QWidget;
    options->setLayout(new QVBoxLayout);
    // Margin lies on the second page and stays hidden until Options is chosen, so a step must turn
    // the page first.
    Add<QLineEdit>(options, "Margin", "5");
    pages->addTab(options, "Options");
    Add<QPushButton>(this, "Stop", "Stop")->setEnabled(false);
    auto* menuButton = Add<QPushButton>(this, "More", "Menu");
    // The handler stays inside menu.exec until something is chosen or the menu is dismissed, which
    // gives null. An action of the submenu runs its own handler first and is then returned here as
    // well.
    connect(menuButton, &QPushButton::clicked, this, [this, log] {
      QMenu menu;
      menu.addAction("Save");
      QMenu* sort = menu.addMenu("Sort");
      sort->addAction("By name", this, [=] { log->append("sorted"); });
      const QAction* chosen = menu.exec(mapToGlobal(QPoint(5, 5)));
      log->append(chosen ? "chosen " + chosen->text() : "nothing chosen");
    });
    auto* ok = Add<QPushButton>(this, "OK", "&OK");
    connect(ok, &QPushButton::clicked, this, &QDialog::accept);
  }
};

class ToolRunTest : public testing::Test {
 protected:
  // Shows the window as a tool does whose launcher waits for it.
  void ShowModal() {
    // The callback stays inside exec while the window is open, yet Do returns, so that the test
    // can drive the window. "accepted" or "cancelled" therefore enters the log only when a later
    // step closes it.
    run.Do([this] {
      SampleWindow window(&log);
      log << (window.exec() == QDialog::Accepted ? "accepted" : "cancelled");
    });
  }

  // Declared before `run`, so it is destroyed after it; the handlers of the windows keep a bare
  // pointer to this list.
  QStringList log;
  ToolRun run;
};

TEST_F(ToolRunTest, WorksEveryKindOfControl) {
  ShowModal();
  EXPECT_EQ(run.Window(), "Sample");
  // The order counts: Options has to be chosen before Margin can be set. A name after "#" is a
  // position counted from 1, so "#2" of mm, M, inch reads back as M.
  const struct {
    const char *name, *given, *read;
  } cases[] = {
      {"Width", "12,5 \xc4\x8d", "12,5 \xc4\x8d"},
      {"Cell width", "30", "30"},
      {"Count", "120", "120"},
      {"Script", "one\ntwo", "one\ntwo"},
      {"Units", "inch", "inch"},
      {"Units", "#2", "M"},
      {"Materials", "PVC", "PVC"},
      {"Materials", "#1", "Acrylic"},
      {"Rotate shapes", "1", "1"},
      {"Right", "1", "1"},
      {"Pages", "Options", "Options"},
      {"Margin", "", ""},
  };
  for (const auto& one : cases) {
    run.Set(one.name, one.given);
    EXPECT_EQ(run.Get(one.name), one.read) << one.name;
  }
  // Nobody set Left; choosing Right has switched it off.
  EXPECT_EQ(run.Get("Left"), "0");
  run.Press("OK");
  EXPECT_EQ(run.Window(), "");
  // Only controls with a handler are heard, once for each Set and in the order of the cases. The
  // units are positions from 0 here, so "#2" above is "unit 1".
  const QStringList heard{"left 12,5 \u010d", "left 30",      "unit 2",  "unit 1",
                          "item PVC",         "item Acrylic", "accepted"};
  EXPECT_EQ(log.join("|").toStdString(), heard.join("|").toStdString());
}

TEST_F(ToolRunTest, RefusesWhatAUserCouldNotDo) {
  EXPECT_THROW(run.Press("OK"), StepError);  // no window
  ShowModal();
  EXPECT_THROW(run.Set("Nothing", "1"), StepError);
  EXPECT_THROW(run.Set("Margin", "1"), StepError);  // on the other page
  EXPECT_THROW(run.Set("Units", "mile"), StepError);
  EXPECT_THROW(run.Press("Stop"), StepError);
  EXPECT_THROW(run.Set("Left", "0"), StepError);  // choose another one
  const std::vector<std::string> controls = run.Controls();
  // A line holds name, kind, value and state, parted by tabs. As Units still reads mm and Margin
  // 5, this also shows that the refused steps above changed nothing.
  for (const char* line : {"Width\tedit\t10\tenabled", "Margin\tedit\t5\thidden",
                           "Stop\tbutton\tStop\tdisabled", "Units\tchoice\tmm\tenabled"}) {
    EXPECT_EQ(std::count(controls.begin(), controls.end(), line), 1) << line;
  }
  // Escape rejects a dialog, so exec returns something other than Accepted.
  run.Key("Escape");
  EXPECT_EQ(log, QStringList{"cancelled"});
}

TEST_F(ToolRunTest, ChoosesInMenusThatOpenAtTheMouse) {
  ShowModal();
  run.Press("More");
  run.Press("Save");
  run.Press("More");
  // The action sits in the Sort submenu, yet its own text is enough; no step opens Sort first.
  run.Press("By name");
  run.Press("More");
  // Escape closes the menu alone: the window behind it still takes the OK that follows.
  run.Key("Escape");
  run.Press("OK");
  const QStringList heard{"chosen Save", "sorted", "chosen By name", "nothing chosen", "accepted"};
  EXPECT_EQ(log.join("|").toStdString(), heard.join("|").toStdString());
}

TEST_F(ToolRunTest, FollowsNestedAndWaitingWindows) {
  run.Do([this] {
    SampleWindow outer(&log);
    outer.setWindowTitle("Outer");
    // The disabled button of the sample is borrowed to open the inner windows, so it must be
    // enabled before it can be pressed.
    QPushButton* more = outer.findChild<QPushButton*>("Stop");
    more->setEnabled(true);
    QObject::connect(more, &QPushButton::clicked, [&] {
      SampleWindow inner(&log);
      inner.exec();
      // Long work behind a window that lets the others breathe.
      QDialog wait;
      wait.setWindowTitle("Wait...");
      // Queued, so that the work starts only once wait.exec runs its event loop. Called directly,
      // accept would come before exec, which would then open the window and wait for good.
      QMetaObject::invokeMethod(
          &wait,
          [&] {
            for (int i = 0; i < 20; ++i) QApplication::processEvents();
            log << "worked";
            wait.accept();
          },
          Qt::QueuedConnection);
      wait.exec();
    });
    outer.exec();
  });
  run.Press("Stop");
  EXPECT_EQ(run.Window(), "Sample");
  run.Press("OK");
  // Read right after the press: the step must have waited for the work behind "Wait...", though
  // the loop handled events twenty times meanwhile. The results of the inner windows are not
  // logged in this test.
  EXPECT_EQ(log, QStringList{"worked"});
  EXPECT_EQ(run.Window(), "Outer");
  run.Press("OK");
}

TEST_F(ToolRunTest, DrivesWindowsThatStayOpen) {
  run.Do([this] {
    for (const char* title : {"First", "Second"}) {
      // These windows must outlive the callback, so they live on the heap and delete themselves
      // when closed.
      auto* window = new SampleWindow(&log);
      window->setWindowTitle(title);
      window->setAttribute(Qt::WA_DeleteOnClose);
      window->show();
    }
  });
  EXPECT_EQ(run.Window(), "Second");
  run.Press("OK");
  EXPECT_EQ(run.Window(), "First");
  // Windows that are not modal may be left open; Finish closes First without complaint.
  run.Finish();
  EXPECT_EQ(run.Window(), "");
}

TEST_F(ToolRunTest, AnswersQuestionsFromOneQueue) {
  std::vector<std::string> answers;
  // Each question takes the next answer, whatever its kind, so these four must stand in the order
  // of the questions below.
  run.Answer("No");
  run.Answer("Profile");
  run.Answer("/tmp/a.dxf");
  run.Answer("#ff8000");
  run.Do([&] {
    const auto keep = [&](std::string answer) { answers.push_back(std::move(answer)); };
    keep(ShowMessage(MessageKind::kQuestion, "Go on?", Buttons::kYesNo) == Answer::kNo ? "no"
                                                                                       : "yes");
    keep(AskText("Preset name", "New").value_or("none"));
    keep(AskSaveFile({.title = "Export"}).value_or("none"));
    // The colour has red in its lowest byte: ff8000 is 255 + 128 * 256 + 0 = 33023.
    keep(std::to_string(AskColor(0).value_or(-1)));
    ShowError("Select shapes.");
    // The queue is empty by now: a text question then keeps its proposed "New", and a file
    // question counts as cancelled.
    keep(AskText("Preset name", "New").value_or("none"));
    keep(AskSaveFile({.title = "Export"}).value_or("none"));
  });
  EXPECT_EQ(answers,
            (std::vector<std::string>{"no", "Profile", "/tmp/a.dxf", "33023", "New", "none"}));
  EXPECT_EQ(run.Messages(), (std::vector<std::string>{
                                "question: Go on?", "input: Preset name", "save: Export", "colour",
                                "error: Select shapes.", "input: Preset name", "save: Export"}));
  run.Answer("a.dxf");
  // An error message has no use for a file name, so the waiting answer makes the step fail.
  EXPECT_THROW(run.Do([] { ShowError("No."); }), StepError);
}

TEST_F(ToolRunTest, ShowsWhatLeavesAHandler) {
  run.Do([] {
    auto* window = new QPushButton("Fail");
    window->setAttribute(Qt::WA_DeleteOnClose);
    QObject::connect(window, &QPushButton::clicked, [] { throw std::runtime_error("It failed."); });
    window->show();
    // Queued, the exception is thrown from the event loop and not from the callback itself. It has
    // to end up as an error message, and before Do returns.
    QMetaObject::invokeMethod(
        window, [] { throw std::runtime_error("Queued."); }, Qt::QueuedConnection);
  });
  EXPECT_EQ(run.Messages(), std::vector<std::string>{"error: Queued."});
}

TEST_F(ToolRunTest, TellsOfAModalWindowLeftOpen) {
  ShowModal();
  // A modal window left open is an error, but Finish still cancels it, as the log shows, so the
  // second Finish has nothing to report.
  EXPECT_THROW(run.Finish(), StepError);
  EXPECT_EQ(log, QStringList{"cancelled"});
  run.Finish();
}

TEST_F(ToolRunTest, GivesUpOnWindowsThatHang) {
  // Patience is not kept in `run`, so it would last into other tests; it is set back below.
  SetPatience(std::chrono::milliseconds(50));
  // Do gives up while its callback still spins on another thread, hence the atomic. The flag must
  // become true before the test ends, as the callback refers to this local variable.
  std::atomic<bool> goOn = false;
  EXPECT_THROW(run.Do([&] {
    while (!goOn) std::this_thread::yield();
  }),
               StepError);
  // Other calls fail too as long as the callback keeps the windows busy.
  EXPECT_THROW(run.Window(), StepError);
  SetPatience(std::chrono::minutes(1));
  goOn = true;
  EXPECT_EQ(run.Window(), "");
}

// An empty window that stays open beside the drawing.
QDialog* NewWindow(const char* caption) {
  auto* window = new QDialog;
  window->setAttribute(Qt::WA_DeleteOnClose);
  window->setWindowTitle(caption);
  window->setLayout(new QVBoxLayout);
  return window;
}

TEST_F(ToolRunTest, WorksTheCellsThatTheUserSees) {
  run.Do([this] {
    QDialog* window = NewWindow("Prices");
    auto* table = Add<QTableWidget>(window, "Table", 2, 4);
    // Fills the rows with a b c d and e f g h.
    for (int i = 0; i < 8; ++i) table->setItem(i / 4, i % 4, new QTableWidgetItem(QChar('a' + i)));
    // Steps count rows and visible columns from 1. With b and f hidden, Table[2,2] is g,
    // Table[1,3] is d and Table[2,3] is h.
    table->hideColumn(1);
    // Enabled but not editable: the cell still hears a double click, while Set is refused.
    table->item(0, 0)->setFlags(Qt::ItemIsEnabled);
    table->item(0, 3)->setText("");
    table->item(0, 3)->setCheckState(Qt::Unchecked);
    QObject::connect(table, &QTableWidget::itemDoubleClicked,
                     [this](QTableWidgetItem* item) { log << "double " + item->text(); });
    auto* menu = new QMenu(table);
    // Deletes whatever cell is current when the action runs, so the mouse step before it must have
    // made its cell the current one.
    menu->addAction("Delete", [=, this] { log << "delete " + table->currentItem()->text(); });
    table->setContextMenuPolicy(Qt::CustomContextMenu);
    QObject::connect(table, &QWidget::customContextMenuRequested, [=] { menu->popup({}); });
    window->show();
  });
  PerformSteps(run, "--set 'Table[2,2]=12 mm' --set Table[1,3]=1 --mouse Table[1,1]=double");
  EXPECT_EQ(run.Get("Table[2,2]"), "12 mm");
  EXPECT_EQ(run.Table("Table"), (std::vector<std::string>{"a\tc\t1", "e\t12 mm\th"}));
  PerformSteps(run, "--mouse Table[2,3]=right --press Delete --mouse Table[2,1] --press Delete");
  EXPECT_EQ(log.join('|').toStdString(), "double a|delete h|delete e");
  EXPECT_EQ(run.Controls(), std::vector<std::string>{"Table\ttable\t2 rows\tenabled"});
  EXPECT_THROW(run.Set("Table[1,1]", "x"), StepError);
  // The table has four columns, but only three are visible.
  EXPECT_THROW(run.Get("Table[1,4]"), StepError);
}

TEST_F(ToolRunTest, UsesTheMouseInTheMillimetresOfAPreview) {
  run.Do([this] {
    QDialog* window = NewWindow("Picture");
    auto* preview = Add<TZelkPreviewImage>(window, "Preview");
    TZelkShapes shapes;
    shapes.AddShapeRectangle(MakeRect({0, 0}, {3000, 2000}));
    preview->Show(shapes);
    // Makes a handler that logs its event with the point to two decimals; `what` is copied into
    // it, since the handler outlives this call.
    const auto tell = [this](const char* what) {
      return [=, this](const PreviewMouse& mouse) {
        log << QString::asprintf("%s %.2f,%.2f%s", what, mouse.point.X, mouse.point.Y,
                                 mouse.button == Qt::RightButton ? " right" : "");
      };
    };
    preview->OnRelease = tell("release");
    preview->OnClick = tell("click");
    preview->OnDoubleClick = tell("double");
    window->show();
  });
  // Two numbers are a click, four a drag that is released at the second point and makes no click.
  // A double click is heard as release, click, double and a last release without a click.
  const struct {
    const char *use, *heard;
  } cases[] = {
      {"10.25,20.5", "release 10.25,20.50|click 10.25,20.50"},
      {"5,6,right", "release 5.00,6.00 right|click 5.00,6.00 right"},
      {"5,6,double", "release 5.00,6.00|click 5.00,6.00|double 5.00,6.00|release 5.00,6.00"},
      {"5,6,900,800,ctrl", "release 900.00,800.00"},
      {"5,6,move", ""},
  };
  for (const auto& one : cases) {
    log.clear();
    PerformSteps(run, std::string("--mouse Preview=") + one.use);
    EXPECT_EQ(log.join('|').toStdString(), one.heard) << one.use;
  }
  EXPECT_THROW(PerformSteps(run, "--mouse Preview=1,2,3"), StepError);
}

TEST_F(ToolRunTest, BringsWindowsToTheFrontInTheOrderOfTheirOpening) {
  for (const char* number : {"1", "2", "3"}) {
    run.Do([=] {
      QDialog* window = NewWindow("Zelk - Area");
      Add<QLabel>(window, "Number", number);
      window->show();
    });
  }
  // Raising changes which window is in front, but "#1" must stay the one opened first, so the
  // numbers are used out of order and one of them twice.
  for (const std::string number : {"2", "1", "3", "2"}) {
    run.Raise("Area#" + number);
    EXPECT_EQ(run.Get("Number"), number);
  }
  EXPECT_THROW(run.Raise("Area#4"), StepError);
  ShowModal();
  // While a modal window is open, no other may be raised, even by its full title.
  EXPECT_THROW(run.Raise("Zelk - Area"), StepError);
  run.Press("OK");
}

TEST_F(ToolRunTest, SelectsByIdAndPrintsSelectedNodes) {
  std::string line;
  run.Do([&] {
    // The id is known only once the line exists, so the steps that name it as "@" and number are
    // put together afterwards.
    line = '@' + std::to_string(ActiveDocument().ActiveLayer().CreateLine(0, 0, 9, 9).Id());
  });
  PerformSteps(run, "--select " + line + " --nodes " + line + "=2");
  EXPECT_NE(run.Shapes()[0].find("\"selected\":true"), std::string::npos);
  EXPECT_TRUE(run.Shapes()[0].ends_with(",\"selectedNodes\":[2]}")) << run.Shapes()[0];
  // Nodes count from 1 and a line has two, so 2 was accepted above and 3 is refused.
  EXPECT_THROW(run.SelectNodes(line, {3}), StepError);
}

}  // namespace
