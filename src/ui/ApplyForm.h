// A window whose result the user tries in the drawing: every Apply replaces the one before it.
//
//   class TFXPuzzleFm : public ApplyForm {
//    public:
//     TFXPuzzleFm() : ApplyForm("Effects") {
//       ... the rows ...
//       AddApply("Button3");
//       Buttons(OK.Named("Button2"));
//       AddCancel("Button1", AfterCancel::kClose);
//     }
//     void Work(Progress& progress) override { BuildPuzzle(puzzle_, progress); }
//   };
//
// Escape, the close box and a plain Buttons(Close) keep the result.
#pragma once

#include "bridge/OwnStep.h"
#include "ui/Form.h"
#include "ui/Settings.h"

enum class AfterCancel { kClose, kStayOpen };

class ApplyForm : public TForm {
 public:
  using TForm::TForm;

  // Makes the result in one DocumentJob. Work that is refused, stopped or fails leaves no step.
  virtual void Work(Progress& progress) = 0;

  QPushButton* AddApply(const char* name);                      // reads "Stop." during the work
  QPushButton* AddCancel(const char* name, AfterCancel after);  // takes the result back

  // OK applies when nothing is applied, or when a person has changed a value since; and keeps the
  // window open when that makes nothing.
  bool Confirm() override;
  void ValuesChanged() override;  // Confirm needs it, unless OkAppliesAgain.
  bool OkAppliesAgain = false;    // also after an Apply

  void Apply();
  bool Applied() const { return result_.Remembered(); }

 private:
  OwnStep result_;
  SettingsValues applied_;  // what the window showed then
  bool changedByPerson_ = false;
  QPushButton* applyButton_ = nullptr;
};
