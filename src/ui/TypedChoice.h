// A typed number chooses the button to which it belongs, or unticks one that would pass it over.
// Escape, which takes back the number, takes back that choice too. See TForm::ChooseWhenTyped.
#pragma once

#include <QAbstractButton>
#include <QButtonGroup>
#include <functional>

#include "ui/NumberEdit.h"

class TypedChoice : public QObject {
 public:
  TypedChoice(
      TZelkSpinEdit* number, QAbstractButton* button, bool ticked = true,
      const std::function<bool()>& holds = [] { return true; })
      : QObject(number), button_(button) {
    connect(number, &TZelkSpinEdit::Typed, this, [=, this] {
      if (button_->isChecked() == ticked || !holds()) return;
      former_ = number->Typing() ? Former() : nullptr;  // A step of the arrows is not taken back.
      button_->click();
    });
    connect(number, &TZelkSpinEdit::editingFinished, this, [this, number] {
      if (!number->Typing()) former_ = nullptr;  // else only another window was looked at
    });
    connect(number, &TZelkSpinEdit::TakenBack, this, [this] {
      if (former_) std::exchange(former_, nullptr)->click();
    });
  }

 private:
  // A click on it undoes the choice.
  QAbstractButton* Former() const {
    if (button_->group()) return button_->group()->checkedButton();
    if (!button_->autoExclusive()) return button_;
    const auto beside =
        button_->parentWidget()->findChildren<QAbstractButton*>(Qt::FindDirectChildrenOnly);
    for (QAbstractButton* other : beside) {
      if (other->autoExclusive() && other->isChecked()) return other;
    }
    return nullptr;
  }

  QAbstractButton* button_;
  QAbstractButton* former_ = nullptr;  // until the typing ends
};
