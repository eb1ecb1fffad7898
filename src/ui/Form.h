// A tool window: a list of its controls.
//
//   class TGridFm : public TForm {
//    public:
//     TGridFm() : TForm("Create grid") {
//       auto size = Group("Size");
//       GW = size.Number("GW", "Cell width", 50, {1, 10000});
//       size.Units("egUnits", {"mm", "M", "inch", "cm"}, 2);
//       Buttons(OK, Cancel);
//     }
//     TZelkSpinEdit* GW;
//   };
//
//   TGridFm form;
//   if (form.Run()) CreateGrid(form.GW->Value());
//
// The class name is that of the settings folder. Values, units and place come back by themselves.
#pragma once

#include <QApplication>
#include <QDialog>
#include <QDialogButtonBox>
#include <functional>
#include <initializer_list>
#include <string_view>
#include <vector>

#include "base/Progress.h"
#include "ui/Rows.h"

enum class SaveOn { kClose, kOk, kNever };

struct FormOptions {
  SaveOn saveOn = SaveOn::kClose;
  bool keepsPlace = false;  // opens where it was closed, as far as the common settings ask for it
  QSize size = {};          // none: as large as its rows, and fixed
};

// One control, several, or all that lies on a group or page.
struct Controls {
  Controls(QWidget* one) : all{one} {}
  Controls(std::initializer_list<QWidget*> some) : all(some) {}
  Controls(const Rows& rows) : all{rows.Widget()} {}
  std::vector<QWidget*> all;
};

struct FormButton {
  const char* name;
  const char* caption;
  QDialogButtonBox::ButtonRole role;
  constexpr FormButton Named(const char* other) const { return {other, caption, role}; }
};

class TForm : public QDialog, public Rows {
  Q_OBJECT
 public:
  explicit TForm(std::string_view title, FormOptions options = {});  // caption "Zelk - " and title

  // Opens it and waits until it is closed. True: with OK.
  bool Run();
  // Opens it beside the drawing, or brings it to the front.
  void ShowBeside();
  // Makes it ready for work without showing it.
  void Load();

  // Called at every opening, once the stored values stand in the controls.
  virtual void Opened() {}
  // The user pressed OK. False keeps the window open.
  virtual bool Confirm() { return true; }

  // The bottom row. An action is a button there that leaves the window open.
  static constexpr FormButton OK{"ButtonOK", "OK", QDialogButtonBox::AcceptRole};
  static constexpr FormButton Cancel{"ButtonCancel", "Cancel", QDialogButtonBox::RejectRole};
  static constexpr FormButton Close{"ButtonClose", "Close", QDialogButtonBox::RejectRole};
  template <class... Button>
  void Buttons(const Button&... buttons) {
    (AddButton(buttons), ...);
  }
  QPushButton* Action(const char* name, std::string_view caption, std::function<void()> press);

  // The user pressed a button, chose from a list, turned a page; or the text of a field changed,
  // also by code. An error that leaves the handler is shown.
  void On(const Controls& controls, std::function<void()> handler);
  // Writes to controls without calling their handlers.
  void Filling(const std::function<void()>& work);

  // Rules that always hold. A control with several of them needs all fulfilled.
  void EnableWhen(const Controls& controls, QAbstractButton* button, bool ticked = true);
  void EnableWhen(const Controls& controls, QComboBox* list, std::vector<int> items);
  void ShowWhen(const Controls& controls, QAbstractButton* button, bool ticked = true);
  void ShowWhen(const Controls& controls, QComboBox* list, std::vector<int> items);
  void Exclusive(QCheckBox* one, QCheckBox* other);  // always one of the two is ticked
  void LockTo(QAbstractButton* lock, TZelkSpinEdit* leader, TZelkSpinEdit* follower);
  void InStep(QComboBox* list, QTabWidget* pages);

  // Long work, started by a control of this window. Everything else is off meanwhile, also in other
  // windows. Escape and `stop` end it: a hidden button is shown for the time, another one reads
  // "Stop.".
  void RunBusy(const std::function<void(Progress&)>& work, QPushButton* stop = nullptr);
  bool Busy() const { return busy_; }
  // The user wants the work to end. False: not yet.
  virtual bool Stopping() { return true; }

  void done(int result) override;

 protected:
  void showEvent(QShowEvent* event) override;
  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  friend class Rows;
  class BusyState;
  struct Rule {
    QWidget* control;
    bool shows;  // else: enables
    std::function<bool()> holds;
  };

  QPushButton* AddButton(const FormButton& button);
  void AddRule(const Controls& controls, bool shows, std::function<bool()> holds);
  std::function<bool()> Ticked(QAbstractButton* button, bool ticked);
  std::function<bool()> Chosen(QComboBox* list, std::vector<int> items);
  void ApplyRules();
  void Prepare();
  void TakeSize();
  void AskToStop();
  void Open(QWidget* owner);

  FormOptions options_;
  QDialogButtonBox* buttons_;
  QProgressBar* bar_ = nullptr;
  std::vector<Rule> rules_;
  bool prepared_ = false;
  int filling_ = 0;
  bool busy_ = false;
  bool stopAsked_ = false;
};

// Runs an event handler. Nothing may escape from one: errors are shown.
void Guarded(const std::function<void()>& handler);

QWidget* FindMainWindow();  // of the drawing; null in another application
QWidget* FrontOwner();      // over which a message or another window opens

// Windows that stay open beside the drawing.
template <class Form>
Form* FindForm() {
  for (QWidget* window : QApplication::topLevelWidgets()) {
    if (auto* form = dynamic_cast<Form*>(window)) return form;
  }
  return nullptr;
}

template <class Form>  // a new one at every call
Form& OpenBeside() {
  auto* form = new Form;
  form->setAttribute(Qt::WA_DeleteOnClose);
  form->ShowBeside();
  return *form;
}

template <class Form>  // at most one: a second call only brings it to the front
Form& OpenSingle() {
  auto* form = FindForm<Form>();
  if (!form) return OpenBeside<Form>();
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
