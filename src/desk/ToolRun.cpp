#include "desk/ToolRun.h"

#include <QPixmap>
#include <QString>
#include <QWidget>
#include <cstdio>
#include <system_error>

#include "base/Message.h"
#include "base/Paths.h"
#include "base/Utf8.h"
#include "desk/BesideWindows.h"
#include "desk/Controls.h"
#include "desk/MessageRecorder.h"
#include "desk/PlugIn.h"
#include "desk/ShapeLines.h"
#include "drawing/binding/Desk.h"
#include "drawing/binding/HostTest.h"
#include "ui/Form.h"
#include "ui/Text.h"

namespace fs = std::filesystem;

namespace {

QWidget& NeedWindow() {
  QWidget* window = FrontWindow();
  if (!window) throw StepError("No window is open.");
  return *window;
}

fs::path NewScratchFolder() {
  std::string name = (fs::temp_directory_path() / "zelk-XXXXXX").string();
  if (!mkdtemp(name.data())) throw StepError("There is no room for a scratch folder.");
  return name;
}

}  // namespace

std::function<void(const std::string&)> ToolRun::onLeftBehind = [](const std::string& what) {
  std::fprintf(stderr, "error: %s\n", what.c_str());
};

ToolRun::ToolRun(Folder productFolder) {
  if (productFolder == Folder::kScratch) {
    scratch_ = NewScratchFolder();
    formerFolder_ = ProductPath("C:\\Zelk");
    SetProductFolder(scratch_);
  }
  Do([this] {
    WatchWindows();
    recorder_ = std::make_unique<MessageRecorder>([this](const std::string& message) {
      if (onMessage) onMessage(message);
    });
    HostTest::NewDocument();
  });
}

ToolRun::~ToolRun() {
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
  if (scratch_.empty()) return;
  SetProductFolder(formerFolder_);
  std::error_code ignored;
  fs::remove_all(scratch_, ignored);
}

void ToolRun::Finish() {
  std::string wrong;
  QWidget* window = nullptr;
  QWidget* before = nullptr;
  do {
    before = window;
    Do([&] {
      window = FrontWindow();
      if (!window) return;
      if (window->isModal() && wrong.empty()) {
        wrong = "The window \"" + window->windowTitle().toStdString() + "\" is still open.";
      }
      window->close();
    });
  } while (window && window != before);
  Do([&] {
    if (wrong.empty()) wrong = HostTest::LeftBehind();
  });
  if (!wrong.empty()) throw StepError(wrong);
}

void ToolRun::Open(const fs::path& file) {
  Do([&] {
    const std::string leftOut = desk::Open(file);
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
    document.ClearSelection();
    if (names == "none") return;
    const IVGShapeRange shapes = document.SelectableShapes().AllShapes();
    for (const std::string& name : SplitText(names, ',')) {
      bool found = false;
      for (const IVGShape& shape : shapes) {
        if (shape.Name() != name) continue;
        shape.AddToSelection();
        found = true;
      }
      if (!found) throw StepError("There is no shape \"" + name + "\".");
    }
  });
}

void ToolRun::Tool(int id, int subIndex) {
  Do([=] {
    try {
      StartTool(id, subIndex);
    } catch (const std::exception& error) {
      ShowError(error.what());
    }
  });
}

void ToolRun::Set(std::string_view control, std::string_view value) {
  Do([control = FromUtf8(control), value = FromUtf8(value)] {
    SetControl(NeedWindow(), control, value);
  });
}

void ToolRun::Press(std::string_view control) {
  Do([control = FromUtf8(control)] { PressControl(NeedWindow(), control); });
}

void ToolRun::Key(std::string_view key) {
  Do([key = FromUtf8(key)] {
    NeedWindow();
    PressKey(key);
  });
}

std::string ToolRun::Get(std::string_view control) {
  std::string value;
  Do([&] { value = ControlValue(NeedWindow(), FromUtf8(control)).toStdString(); });
  return value;
}

std::vector<std::string> ToolRun::Controls() {
  std::vector<std::string> controls;
  Do([&] { controls = ListControls(NeedWindow()); });
  return controls;
}

std::string ToolRun::Window() {
  std::string caption;
  Do([&] {
    if (const QWidget* window = FrontWindow()) caption = window->windowTitle().toStdString();
  });
  return caption;
}

void ToolRun::Shot(const fs::path& picture) {
  Do([&] {
    if (!NeedWindow().grab().save(FromUtf8(picture.string()))) {
      throw StepError("The picture can't be written: " + picture.string());
    }
  });
}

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

std::vector<std::string> ToolRun::Messages() { return recorder_->TakeMessages(); }

void ToolRun::Do(const std::function<void()>& work) { InWindowsThread(work); }
