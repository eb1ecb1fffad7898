#include "ui/ApplyForm.h"

#include "host/IVGDocument.h"
#include "ui/UnattendedStep.h"

namespace {

// Another unit changes none of them.
SettingsValues ValuesWithoutUnits(TForm& form) {
  SettingsValues values = ValuesToStore(form);
  for (const auto* units : form.findChildren<UnitList*>()) {
    std::erase_if(values, [name = units->objectName().toStdString()](const auto& value) {
      return value.first == name;
    });
  }
  return values;
}

}  // namespace

QPushButton* ApplyForm::AddApply(const char* name) {
  applyButton_ = Action(name, "Apply", [this] { Apply(); });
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
  const bool changed = changedByPerson_ && ValuesWithoutUnits(*this) != applied_;
  if (OkAppliesAgain || changed || !Applied()) Apply();
  return Applied();
}

void ApplyForm::ValuesChanged() {
  if (!UnattendedStep::SetsValue()) changedByPerson_ = true;
}

void ApplyForm::Apply() {
  if (Busy()) return;
  changedByPerson_ = false;
  applied_ = ValuesWithoutUnits(*this);
  result_.TakeBack();
  const auto before = ActiveDocument().NewestStep();
  RunBusy([this](Progress& progress) { Work(progress); }, applyButton_);
  // Work that began no job must not make the user's last step its own.
  if (ActiveDocument().NewestStep() != before) result_.Remember();
}
