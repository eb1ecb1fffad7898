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
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "model/ZelkMath.h"

class MessageRecorder;

// A step that can't be done: no such control, no window, a file that can't be read.
class StepError : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

// What the mouse does at a place; by default it clicks with the left button.
struct MouseUse {
  std::optional<TNodeSimple> dragTo = {};
  bool right = false;
  bool twice = false;
  bool ctrl = false;
  bool onlyMove = false;
};

class ToolRun {
 public:
  enum class Folder { kScratch, kAsIs };

  // A new drawing. Tests get a product folder of their own, which goes with the object.
  explicit ToolRun(Folder productFolder = Folder::kScratch);
  ~ToolRun();  // as Finish, but tells what is wrong through onLeftBehind

  // Closes the windows that stay open beside the drawing. StepError when a modal window is still
  // open, or when a tool left the drawing in a state of its own.
  void Finish();

  void Open(const std::filesystem::path& file);
  void Save(const std::filesystem::path& file);
  // "all", "none", or names with commas, in the order of selecting. "@12" is the shape with that
  // id.
  void Select(std::string_view names);
  // Nodes count from 1 through all paths. The curve joins the selection.
  void SelectNodes(std::string_view curve, const std::vector<int>& nodes);
  // Marks the characters after the first `from` up to the `to`-th. The text joins the selection.
  void SelectText(std::string_view text, int from, int to);

  void Command(std::string_view name);  // of the desk's menus: "Ungroup"
  void Page(int number);                // counted from 1
  void Guide(bool vertical, double position);

  // An exception that leaves the tool or a handler is shown as an error message.
  void Tool(int id, int subIndex = -1);

  // Controls of the window in front, by name, else by caption. Only what a user could do is done:
  // a hidden or disabled control is a StepError.
  //
  // Set types into an edit and leaves it; ticks with "1" and "0"; chooses an item of a list, or
  // turns to a tab, by its text or by its number ("#1" is the first). "Table[2,3]" names the
  // third cell in the second row of a list or table.
  void Set(std::string_view control, std::string_view value);
  void Press(std::string_view control);  // a button or menu item
  void Key(std::string_view key);        // "Escape", "Ctrl+A"
  std::string Get(std::string_view control);
  bool IsTable(std::string_view control);
  std::vector<std::string> Table(
      std::string_view control);  // its rows, with tabs between the cells
  // In the millimetres of the preview's picture.
  void Mouse(std::string_view preview, TNodeSimple at, const MouseUse& use = {});
  void MouseOnCell(std::string_view cell, const MouseUse& use = {});
  std::vector<std::string> Controls();  // name, kind, value and state of each, with tabs between
  std::string Window();  // the caption of the window in front; empty when there is none
  // "Zelk - " may be left out. "Area#2" is the second such window, in the order of opening.
  void Raise(std::string_view caption);
  void CloseWindows();  // all, as with the button in their frame
  void Shot(const std::filesystem::path& picture);

  // Laid down for the next message ("Yes", "No", "OK", "Cancel"), text input, file dialog (file
  // names; several with "|" between) or colour dialog ("#ff0000"). "OK" takes what the box
  // proposes. Without an answer a message gets its default button, a text its proposal, and a file
  // dialog is cancelled. An answer that doesn't fit the message is a StepError.
  void Answer(std::string_view text);

  // Laid down for the next click or drag that a tool asks for on the page, in millimetres.
  void ClickPage(double x, double y);
  void DragPage(double x1, double y1, double x2, double y2);

  void Undo(int steps = 1);
  void Redo(int steps = 1);
  std::vector<std::string> Steps();   // the names of the undo steps, newest first
  std::vector<std::string> Shapes();  // one JSON object a shape, front to back

  std::string Clipboard();
  void Seed(int seed);
  // The n-th next call of an operation of the drawing is refused; "*" counts the calls of all.
  void Fail(std::string_view operation, int n = 1);

  // "error: Select shapes.": what was shown since the last call.
  std::vector<std::string> Messages();

  // Any work in the windows' thread, e.g. to look at the drawing through the IVG classes.
  void Do(const std::function<void()>& work);

  // Called with each message as it appears; zelkdesk prints it.
  std::function<void(const std::string&)> onMessage;

  // Called by the destructor when Finish fails; tests make it a failure.
  static std::function<void(const std::string&)> onLeftBehind;

 private:
  std::string CloseAll();  // the caption of the first modal window among them

  std::unique_ptr<MessageRecorder> recorder_;
  std::filesystem::path scratch_;
  std::filesystem::path formerFolder_;
};

// Starts the application without a display, runs the body in a second thread, and ends with its
// result.
int RunBesideWindows(int argc, char** argv, const std::function<int()>& body);
