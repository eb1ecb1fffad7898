// A tool window: a list of its controls.
//
//   class TGridFm : public TForm {
//    public:
//     TGridFm() : TForm("Create grid") {
//       auto size = Group("Size");
//       size.Length("GW", "Cell width", &grid.cellWidth, {1, 10000});
//       size.Units("egUnits", {"mm", "M", "inch", "cm"}, 2);
//       Buttons(OK, Cancel);
//     }
//     bool Confirm() override {
//       CreateGrid(grid);
//       return true;
//     }
//
//    private:
//     CellGrid grid;
//   };
//
//   TGridFm().Run();
//
// The class name is that of the settings folder. Values, units and place come back by themselves.
// Enter presses the button "Apply" where there is one, else OK; see FormOptions::enterApplies.
//
// Rows.h lists the controls. Larger parts have headers of their own: ApplyForm, RowTable,
// ValueGrid, EditorPanel, Preview, PreviewNodes, PresetList, PopupMenu, PageClicks, WaitForm.
#pragma once

#include <QApplication>
#include <QDialog>
#include <QDialogButtonBox>
#include <QPointer>
#include <filesystem>
#include <functional>
#include <initializer_list>
#include <string_view>
#include <vector>

#include "base/Message.h"
#include "base/Progress.h"
#include "base/ToolNames.h"
#include "ui/Rows.h"

// When the values are saved. They are loaded at every opening, unless never saved.
enum class SaveOn { kClose, kOk, kByHand, kNever };

struct FormOptions {
  SaveOn saveOn = SaveOn::kClose;
  bool keepsPlace = false;   // opens where it was closed, as far as the common settings ask for it
  QSize size = {};           // none: as large as its rows, and fixed
  bool scales = true;        // as large as the user wants tool windows
  bool enterApplies = true;  // off where an Apply adds to the one before it: Enter ends the number
};

// One control or several; a group or page stands for all that lies on it.
struct Controls {
  Controls(QWidget* one) : all{one} {}
  Controls(std::initializer_list<QWidget*> some) : all(some) {}
  std::vector<QWidget*> all;
};

struct FormButton {
  const char* name;
  const char* caption;
  QDialogButtonBox::ButtonRole role;
  constexpr FormButton Named(const char* other) const { return {other, caption, role}; }
  constexpr FormButton Named(const char* other, const char* otherCaption) const {
    return {other, otherCaption, role};
  }
};

class TForm : public QDialog, public Rows {
  Q_OBJECT
 public:
  explicit TForm(std::string_view title, FormOptions options = {});  // caption "Zelk - " and title
  ~TForm() override;

  // Opens it and waits until it is closed. True: with OK.
  bool Run();
  // Opens it, does the work and closes it with OK, all without the user.
  bool RunUnattended(const std::function<void()>& work = [] {});
  // Opens it beside the drawing, or brings it to the front.
  void ShowBeside();
  // Opens it over another window and returns.
  void Open(QWidget* owner);
  // Makes it ready for work without showing it.
  void Load();
  void SaveValues();  // what SaveOn::kByHand leaves to the window

  // Called after every change of a value, whoever makes it, and when stored values were loaded: for
  // what follows from the values, such as other fields or a preview. What it writes to controls
  // calls no handlers.
  virtual void ValuesChanged() {}
  void FollowValues();  // Calls ValuesChanged, for a change that no control has made.
  // The tool has changed the variables to which controls are bound, e.g. to another entry of a
  // catalogue: the controls show them. Only ValuesChanged hears of it, once.
  void ShowVariables();
  // Called whenever stored values stand in the controls: at every opening, after the choice of a
  // preset.
  virtual void Loaded() {}
  // The user pressed OK. False keeps the window open, and so does an error, which is shown.
  virtual bool Confirm() { return true; }

  // The bottom row. An action is a button there that leaves the window open.
  static constexpr FormButton OK{"ButtonOK", "OK", QDialogButtonBox::AcceptRole};
  static constexpr FormButton Cancel{"ButtonCancel", "Cancel", QDialogButtonBox::RejectRole};
  static constexpr FormButton Close{"ButtonClose", "Close", QDialogButtonBox::RejectRole};
  QPushButton* AddButton(const FormButton& button);
  template <class... Button>
  void Buttons(const Button&... buttons) {
    (AddButton(buttons), ...);
  }
  QPushButton* Action(const char* name, std::string_view caption, std::function<void()> press);

  // The user pressed a button, chose from a list, turned a page; or the text of a field changed,
  // also by code. For a group: any of this in it. An error that leaves the handler is shown.
  void On(const Controls& controls, std::function<void()> handler);
  // A double click on it counts twice, as when rows are added or steps taken back. On all other
  // buttons it counts once.
  static void PressOften(QAbstractButton* button);
  // A file question that begins in the folder of the last answer, which the settings keep by name.
  std::vector<std::string> AskOpen(const char* name, FileQuestion question);
  std::optional<std::string> AskSave(const char* name, FileQuestion question);

  // Writes to controls without calling their handlers.
  void Filling(const std::function<void()>& work);

  // Rules that always hold. A control with several of them needs all fulfilled.
  void EnableWhen(const Controls& controls, QAbstractButton* button, bool ticked = true);
  void EnableWhen(const Controls& controls, QComboBox* list, std::vector<int> items);
  void ShowWhen(const Controls& controls, QAbstractButton* button, bool ticked = true);
  void ShowWhen(const Controls& controls, QComboBox* list, std::vector<int> items);
  // The condition is asked after every change of a value, every handler, and by ApplyRules.
  void EnableWhen(const Controls& controls, std::function<bool()> holds);
  void ShowWhen(const Controls& controls, std::function<bool()> holds);
  void ApplyRules();
  // Whoever types a number wants it to count: that chooses the button, or ticks the box, beside it.
  // A 0 asks for nothing.
  void ChooseWhenTyped(const Controls& numbers, QAbstractButton* button);
  void Exclusive(QCheckBox* one, QCheckBox* other);  // always one of the two is ticked
  void InStep(QComboBox* list, QTabWidget* pages);

  // Long work, started by a control of this window. Everything else is off meanwhile, also in other
  // windows. `stop` ends it, and Escape too: a hidden button is shown for the time, another one
  // reads "Stop.". In its first second it takes no press of a person. Without it the work can't be
  // stopped. Returns false when it was.
  bool RunBusy(const std::function<void(Progress&)>& work, QPushButton* stop = nullptr);
  bool Busy() const { return busy_; }
  // The user wants the work to end. False: not yet.
  virtual bool Stopping() { return true; }

  void done(int result) override;

 protected:
  bool event(QEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void showEvent(QShowEvent* event) override;
  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  friend class Rows;
  friend class PopupMenu;
  friend class PresetList;
  class BusyState;
  struct Rule {
    QWidget* control;
    bool shows;  // else: enables
    std::function<bool()> holds;
  };

  void Handle(const std::function<void()>& handler);  // Its undo steps are named after this tool.
  void AddRule(const Controls& controls, bool shows, std::function<bool()> holds);
  std::function<bool()> Ticked(QAbstractButton* button, bool ticked);
  std::function<bool()> Chosen(QComboBox* list, std::vector<int> items);
  void OnPress(QPushButton* button, std::string_view caption, std::function<void()> press);
  void Prepare();
  void EndTypingAt(const QObject* object, const QEvent& event);
  void TakeTyped();
  bool EndsOnlyTyping();
  void TakeSize();
  void TakePlace();
  void KeepWithinScreen();
  void ValuesLoaded();
  void AskToStop();
  void KeepFolder(const char* name, const std::filesystem::path& file);

  FormOptions options_;
  const int tool_ = CurrentTool;  // that opened it; others may be started while it is open
  QDialogButtonBox* buttons_;
  QPushButton* apply_ = nullptr;
  QProgressBar* bar_ = nullptr;
  PresetList* presets_ = nullptr;
  std::vector<QWidget*> columns_;
  std::vector<QPointer<QWidget>> fields_;  // for typing, in the order in which the user reads them
  std::vector<Rule> rules_;
  std::vector<std::function<void()>> variables_;  // each shows one in its control
  QString textBefore_;  // in the text field that has the keyboard, before it was typed into
  bool prepared_ = false, opened_ = false;
  bool comesBack_ = false;  // to where it was closed: its place was stored, or the user moved it
  int filling_ = 0;
  bool busy_ = false;
  bool stopAsked_ = false;
};

// Runs an event handler. Nothing may escape from one: errors are shown.
void Guarded(const std::function<void()>& handler);

QWidget* FindMainWindow();  // of the drawing; null in another application
QWidget* FrontOwner();      // over which a message or another window opens

// While it lives, the user reaches only this part of the windows, and messages that open meanwhile.
// Escape is meant for the part wherever it is pressed. Of several such objects the newest counts.
class OnlyInputFor : public QObject {
 public:
  explicit OnlyInputFor(QWidget& part);
  ~OnlyInputFor() override;

  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  bool IsFree(const QWidget& widget) const;

  QWidget& part_;
  OnlyInputFor* const outer_;
  std::vector<QPointer<QWidget>> modalBefore_;
};

// While it lives, the user can reach the drawing although modal windows are open: they stay, or
// hide.
class ReachDrawing {
 public:
  explicit ReachDrawing(bool hideWindows = false);
  ~ReachDrawing();
  ReachDrawing(const ReachDrawing&) = delete;
  ReachDrawing& operator=(const ReachDrawing&) = delete;

 private:
  std::vector<QPointer<QWidget>> windows_;
};

// Deletes the windows that are kept for the next call.
void ForgetForms();

// Windows that stay open beside the drawing.
template <class Form>
Form* FindForm() {
  for (QWidget* window : QApplication::topLevelWidgets()) {
    if (auto* form = dynamic_cast<Form*>(window)) return form;
  }
  return nullptr;
}

template <class Form, class... Given>  // a new one at every call
Form& OpenBeside(const Given&... given) {
  auto* form = new Form(given...);
  form->setAttribute(Qt::WA_DeleteOnClose);
  form->ShowBeside();
  return *form;
}

template <class Form, class... Given>  // at most one: it takes the place of the former
Form& OpenAnew(const Given&... given) {
  if (auto* former = FindForm<Form>()) former->close();
  return OpenBeside<Form>(given...);
}

template <class Form>  // at most one: a second call only brings it to the front
Form& OpenSingle() {
  auto* form = FindForm<Form>();
  if (!form || !form->isVisible()) return OpenBeside<Form>();
  form->ShowBeside();
  return *form;
}

template <class Form>  // made once, hidden when closed, shown again with its values
Form& OpenKept() {
  auto* form = FindForm<Form>();
  if (!form) form = new Form;
  form->ShowBeside();
  return *form;
}
