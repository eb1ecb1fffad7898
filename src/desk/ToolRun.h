// Works with Zelk as a person does: opens a drawing, selects, starts a tool, fills its window,
// presses its buttons. The unattended steps of zelkdesk and the tests of the tools are calls of
// this class.
//
// Windows live in the main thread, the steps run in a second one (see RunBesideWindows): each step
// is posted to the main thread and is over when the windows wait for input again, so modal windows
// can be driven line by line.
#pragma once

#include <filesystem>
#include <functional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

// A step that can't be done: no such control, no window, a file that can't be read.
class StepError : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

class ToolRun {
 public:
  ToolRun();   // a new drawing; in tests with a scratch product folder of its own
  ~ToolRun();  // closes windows that stay open beside the drawing

  void Open(const std::filesystem::path& file);
  void Save(const std::filesystem::path& file);
  void Select(
      std::string_view names);  // "all", "none", or names with commas, in the order of selecting

  void Tool(int id, int subIndex = -1);
  void Set(std::string_view control, std::string_view value);
  void Press(std::string_view control);  // a button or menu item, by its name, else by its caption
  void Key(std::string_view key);
  std::string Get(std::string_view control);
  std::string Controls();  // one line a control of the window in front
  std::string Window();    // the caption of the window in front; empty when there is none
  void Shot(const std::filesystem::path& picture);

  void Answer(std::string_view text);  // laid down for the next message, input box or file dialog
  void ClickPage(double x, double y, bool ctrl = false, bool shift = false);
  void DragPage(double x1, double y1, double x2, double y2);

  void Undo(int steps = 1);
  void Redo(int steps = 1);
  std::vector<std::string> Steps();   // the names of the undo steps, newest first
  std::vector<std::string> Shapes();  // one JSON object a shape, front to back

  // "error: Select shapes.": what was shown since the last call.
  std::vector<std::string> Messages();

  // Any work in the windows' thread, e.g. to look at the drawing through the IVG classes.
  void Do(const std::function<void()>& work);

  // Called with each message as it appears; zelkdesk prints it.
  std::function<void(const std::string&)> onMessage;
};

// Starts the application without a display, runs the body in a second thread, and ends with its
// result.
int RunBesideWindows(int argc, char** argv, const std::function<int()>& body);
