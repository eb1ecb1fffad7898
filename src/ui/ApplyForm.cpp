#include "ui/ApplyForm.h"

#include "host/IVGDocument.h"

QPushButton* ApplyForm::AddApply(const char* name) {
  applyButton_ = Action(name, "Apply", [this] { Apply(); });
  for (auto* number : findChildren<TZelkSpinEdit*>())
    connect(number, &TZelkSpinEdit::Typed, this, [this] { typedSince_ = true; });
  return applyButton_;
}

QPushButton* ApplyForm::AddCancel(const char* name, AfterCancel after) {
  QPushButton* cancel = AddButton(Cancel.Named(name));
  disconnect(cancel, &QPushButton::clicked, nullptr, nullptr);  // else it would close the window
  On(cancel, [this, after] {
    result_.TakeBack();
    if (after == AfterCancel::kClose) reject();
  });
  return cancel;
}

bool ApplyForm::Confirm() {
  if (OkAppliesAgain || typedSince_ || !Applied()) Apply();
  return Applied();
}

void ApplyForm::Apply() {
  if (Busy()) return;
  typedSince_ = false;
  result_.TakeBack();
  const auto before = ActiveDocument().NewestStep();
  RunBusy([this](Progress& progress) { Work(progress); }, applyButton_);
  // Work that began no job must not make the user's last step its own.
  if (ActiveDocument().NewestStep() != before) result_.Remember();
}
