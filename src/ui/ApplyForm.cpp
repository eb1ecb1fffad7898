#include "ui/ApplyForm.h"

#include "host/IVGDocument.h"

QPushButton* ApplyForm::AddApply(const char* name) {
  applyButton_ = Action(name, "Apply", [this] { Apply(); });
  return applyButton_;
}

QPushButton* ApplyForm::AddCancel(const char* name, AfterCancel after) {
  // This role gives it the usual place of Cancel, but does not close the window by itself.
  QPushButton* cancel = AddButton({name, "Cancel", QDialogButtonBox::DestructiveRole});
  On(cancel, [this, after] {
    result_.TakeBack();
    if (after == AfterCancel::kClose) reject();
  });
  return cancel;
}

bool ApplyForm::Confirm() {
  if (OkAppliesAgain || !Applied()) Apply();
  return Applied();
}

void ApplyForm::Apply() {
  if (Busy()) return;
  result_.TakeBack();
  const auto before = ActiveDocument().NewestStep();
  RunBusy([this](Progress& progress) { Work(progress); }, applyButton_);
  // Work that began no job must not make the user's last step its own.
  if (ActiveDocument().NewestStep() != before) result_.Remember();
}
