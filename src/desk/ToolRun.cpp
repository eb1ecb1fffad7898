/*
 * Carries out the steps of a person at the windows and the drawing, called from the thread of the
 * steps. Most methods wrap their work in a lambda and pass it to Do, which has it run in the
 * windows' thread; results come back through local variables that the lambda refers to. The
 * constructor sets up the recorder of messages and a new document, and the destructor closes what
 * is open and takes both the recorder and a scratch folder away again. What can't be done is
 * thrown as a StepError.
 */
#include "desk/ToolRun.h"

#include <QClipboard>
#include <QPixmap>
#include <QString>
#include <QWidget>
#include <cstdio>
#include <system_error>

#include "base/Message.h"
#include "base/Paths.h"
#include "base/Random.h"
#include "base/Utf8.h"
#include "desk/BesideWindows.h"
#include "desk/Controls.h"
#include "desk/FrontWindow.h"
#include "desk/MainWindow.h"
#include "desk/MessageRecorder.h"
#include "desk/PlugIn.h"
#include "desk/ShapeLines.h"
#include "drawing/binding/Desk.h"
#include "drawing/binding/HostTest.h"
#include "ui/Form.h"
#include "ui/Text.h"

namespace fs = std::filesystem;

namespace {

// For use inside Do, as it looks at the windows themselves. It turns "no window" into a StepError,
// so that callers needn't test for null.
QWidget& NeedWindow() {
  QWidget* window = FrontWindow();
  if (!window) throw StepError("No window is open.");
  return *window;
}

// Returns the shapes front to back. The step fails when none has that name.
IVGShapeRange ShapesNamed(std::string_view name) {
  IVGShapeRange named;
  for (const IVGShape& shape : ActiveDocument().SelectableShapes().AllShapes()) {
    if (shape.Name() == name || '@' + std::to_string(shape.Id()) == name) named.Add(shape);
  }
  if (named.Count() == 0) throw StepError("There is no shape \"" + std::string(name) + "\".");
  return named;
}

fs::path NewScratchFolder() {
  std::string name = (fs::temp_directory_path() / "zelk-XXXXXX").string();
  // mkdtemp makes the folder and writes its real name over the X's, so it needs a string that it
  // may change.
  if (!mkdtemp(name.data())) throw StepError("There is no room for a scratch folder.");
  return name;
}

}  // namespace

// What is wrong at the end goes to stderr and so stays apart from the lines that steps print to
// stdout.
std::function<void(const std::string&)> ToolRun::onLeftBehind = [](const std::string& what) {
  std::fprintf(stderr, "error: %s\n", what.c_str());
};

ToolRun::ToolRun(Folder productFolder) {
  if (productFolder == Folder::kScratch) {
    scratch_ = NewScratchFolder();
    // Asked before SetProductFolder changes the answer; the destructor puts this folder back.
    formerFolder_ = ProductPath("C:\\Zelk");
    SetProductFolder(scratch_);
  }
  Do([this] {
    WatchWindows();
    // onMessage is looked up at each message, so it may be set after the object is made.
    recorder_ = std::make_unique<MessageRecorder>([this](const std::string& message) {
      if (onMessage) onMessage(message);
    });
    HostTest::NewDocument();
  });
}

ToolRun::~ToolRun() {
  // No exception may leave a destructor. The two parts have a try each, so that recorder and forms
  // are cleared away even when Finish throws.
  try {
    Finish();
  } catch (const std::exception& error) {
    // After a step that failed it is no wonder that a window is open.
    if (std::uncaught_exceptions() == 0) onLeftBehind(error.what());
  }
  try {
    Do([this] {
      recorder_.reset();
      ForgetForms();
    });
  } catch (const std::exception& error) {
    onLeftBehind(error.what());
  }
  // With Folder::kAsIs there is no scratch folder, and the product folder was never changed.
  if (scratch_.empty()) return;
  SetProductFolder(formerFolder_);
  // With an error code, remove_all reports a file that it can't delete there instead of throwing.
  std::error_code ignored;
  fs::remove_all(scratch_, ignored);
}

// Closes the front window again and again, each in its own Do, so that what follows a closing is
// done before the next look. With A over B the rounds see A, B and none. If B refuses to close, it
// is in front twice running, and the loop ends instead of going on for ever. `before` is only
// compared, as its window may be gone.
std::string ToolRun::CloseAll() {
  std::string modal;
  QWidget* window = nullptr;
  QWidget* before = nullptr;
  do {
    before = window;
    Do([&] {
      window = FrontWindow();
      if (!window) return;
      if (window->isModal() && modal.empty()) modal = window->windowTitle().toStdString();
      window->close();
    });
  } while (window && window != before);
  return modal;
}

void ToolRun::CloseWindows() { CloseAll(); }

void ToolRun::Finish() {
  // The windows are closed even when this ends in a StepError. The drawing is checked only if no
  // modal window was found.
  const std::string modal = CloseAll();
  if (!modal.empty()) throw StepError("The window \"" + modal + "\" is still open.");
  std::string wrong;
  Do([&] { wrong = HostTest::LeftBehind(); });
  if (!wrong.empty()) throw StepError(wrong);
}

void ToolRun::Open(const fs::path& file) {
  Do([&] {
    const std::string leftOut = desk::Open(file);
    // Something left out is told as a warning; the step itself succeeds.
    if (!leftOut.empty()) recorder_->Tell("warning: " + leftOut);
  });
}

void ToolRun::Save(const fs::path& file) {
  Do([&] { desk::Save(file); });
}

void ToolRun::Select(std::string_view names) {
  Do([&] {
    const IVGDocument document = ActiveDocument();
    if (names == "all") {
      return desk::ShapesInside({-kNothing, kNothing, kNothing, -kNothing}).Select();
    }
    // Names replace the former selection and join in the order given. An unknown one stops the
    // step midway: the old selection is gone by then, and the shapes named before it stay
    // selected.
    document.ClearSelection();
    if (names == "none") return;
    for (const std::string& name : SplitText(names, ',')) {
      for (const IVGShape& shape : ShapesNamed(name)) shape.AddToSelection();
    }
  });
}

void ToolRun::SelectNodes(std::string_view curve, const std::vector<int>& nodes) {
  Do([&] {
    const IVGShape shape = ShapesNamed(curve).Shape(1);
    const int count = shape.Curve().Nodes().Count();
    // All numbers are checked before the selection changes. With 4 nodes, 0 and 5 are refused.
    for (const int node : nodes) {
      if (node < 1 || node > count)
        throw StepError("There is no node " + std::to_string(node) + ".");
    }
    shape.AddToSelection();
    desk::SelectNodes(shape, nodes);
  });
}

void ToolRun::SelectText(std::string_view text, int from, int to) {
  Do([&] {
    const IVGShape shape = ShapesNamed(text).Shape(1);
    // Counts what a reader sees as characters: a "\r\n" is one, and so is a character that takes
    // two UTF-16 units. "Hello World" has 11, so 6 to 11 is allowed and 12 is not. Equal places
    // are allowed too.
    const auto count = FromUtf8(shape.Text()).replace("\r\n", "\r").toUcs4().size();
    if (from < 0 || to < from || to > count) {
      throw StepError("The text has " + std::to_string(count) + " characters.");
    }
    shape.AddToSelection();
    desk::SelectText(shape, {from, to});
  });
}

// A run without a person has no main window, so one is made for the command and never shown.
void ToolRun::Command(std::string_view name) {
  Do([name = FromUtf8(name)] {
    // Declared outside the `if`, so that a window made here lasts until PressControl has returned.
    std::optional<MainWindow> unseen;
    auto* window = FindForm<MainWindow>();
    if (!window) window = &unseen.emplace();
    window->Refresh();
    PressControl(*window, name);
  });
}

void ToolRun::Page(int number) {
  Do([=] {
    if (number < 1 || number > ActiveDocument().Pages().Count()) {
      throw StepError("There is no page " + std::to_string(number) + ".");
    }
    TurnToPage(number);
  });
}

void ToolRun::Guide(bool vertical, double position) {
  Do([=] { desk::AddGuideline({vertical, position}); });
}

void ToolRun::Tool(int id, int subIndex) {
  Do([=] {
    // Caught within the work, so a tool that throws leads to a message and not to a failed step.
    try {
      StartTool(id, subIndex);
    } catch (const std::exception& error) {
      ShowError(error.what());
    }
  });
}

void ToolRun::Set(std::string_view control, std::string_view value) {
  // The lambda owns its texts. A handler may open a modal window and still be running when Do
  // returns, and by then the caller's string_views may point to nothing. Press, Key and the mouse
  // calls copy theirs for the same reason.
  Do([control = FromUtf8(control), value = FromUtf8(value)] {
    SetControl(NeedWindow(), control, value);
  });
}

void ToolRun::Press(std::string_view control) {
  Do([control = FromUtf8(control)] { PressControl(NeedWindow(), control); });
}

void ToolRun::Key(std::string_view key) {
  Do([key = FromUtf8(key)] {
    // Called only for its check: PressKey is given no window, but the step should fail when none
    // is open.
    NeedWindow();
    PressKey(key);
  });
}

std::string ToolRun::Get(std::string_view control) {
  std::string value;
  Do([&] { value = ControlValue(NeedWindow(), FromUtf8(control)).toStdString(); });
  return value;
}

bool ToolRun::IsTable(std::string_view control) {
  bool isTable = false;
  // The leading :: picks the free function; the plain name would find this method. MouseOnCell
  // needs it too.
  Do([&] { isTable = ::IsTable(NeedWindow(), FromUtf8(control)); });
  return isTable;
}

std::vector<std::string> ToolRun::Table(std::string_view control) {
  std::vector<std::string> rows;
  Do([&] { rows = TableRows(NeedWindow(), FromUtf8(control)); });
  return rows;
}

void ToolRun::Mouse(std::string_view preview, TNodeSimple at, const MouseUse& use) {
  Do([=, preview = FromUtf8(preview)] { MouseInPreview(NeedWindow(), preview, at, use); });
}

void ToolRun::MouseOnCell(std::string_view cell, const MouseUse& use) {
  Do([=, cell = FromUtf8(cell)] { ::MouseOnCell(NeedWindow(), cell, use); });
}

void ToolRun::Raise(std::string_view caption) {
  Do([&] { RaiseWindow(FromUtf8(caption)); });
}

std::vector<std::string> ToolRun::Controls() {
  std::vector<std::string> controls;
  Do([&] { controls = ListControls(NeedWindow()); });
  return controls;
}

std::string ToolRun::Window() {
  std::string caption;
  Do([&] {
    // No window is no error here: Shoot in the steps tells by the empty caption that it has to
    // show the desk.
    if (const QWidget* window = FrontWindow()) caption = window->windowTitle().toStdString();
  });
  return caption;
}

void ToolRun::Shot(const fs::path& picture) {
  Do([&] {
    // grab() paints the widget into a pixmap, which needs no visible screen. save() chooses the
    // format by the file's ending and returns false when it fails.
    if (!NeedWindow().grab().save(FromUtf8(picture.string()))) {
      throw StepError("The picture can't be written: " + picture.string());
    }
  });
}

// Has to come before the step that brings up the message, as the answer lies ready for the next
// one. ClickPage and DragPage likewise go before the tool that asks.
void ToolRun::Answer(std::string_view text) { recorder_->LayDown(std::string(text)); }

void ToolRun::ClickPage(double x, double y) {
  Do([=] { HostTest::Click(x, y); });
}

void ToolRun::DragPage(double x1, double y1, double x2, double y2) {
  Do([=] { HostTest::Drag(x1, y1, x2, y2); });
}

void ToolRun::Undo(int steps) {
  Do([=] { ActiveDocument().Undo(steps); });
}

void ToolRun::Redo(int steps) {
  Do([=] { HostTest::Redo(steps); });
}

std::vector<std::string> ToolRun::Steps() {
  std::vector<std::string> steps;
  Do([&] { steps = HostTest::Steps(); });
  return steps;
}

std::vector<std::string> ToolRun::Shapes() {
  std::vector<std::string> shapes;
  Do([&] { shapes = ShapeLines(); });
  return shapes;
}

std::string ToolRun::Clipboard() {
  std::string text;
  Do([&] { text = QGuiApplication::clipboard()->text().toStdString(); });
  return text;
}

void ToolRun::Seed(int seed) {
  // A negative seed is allowed and wraps round: -1 becomes 4294967295.
  Do([=] { SeedRandom(static_cast<std::uint32_t>(seed)); });
}

void ToolRun::Fail(std::string_view operation, int n) {
  // Checked before anything is posted to the windows. With n = 3 two calls go through and the
  // third is refused.
  if (n < 1) throw StepError("Calls are counted from 1.");
  Do([&] { HostTest::Fail(operation, n); });
}

std::vector<std::string> ToolRun::Messages() { return recorder_->TakeMessages(); }

void ToolRun::Do(const std::function<void()>& work) { InWindowsThread(work); }
