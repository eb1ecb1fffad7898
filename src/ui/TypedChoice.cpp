#include "ui/TypedChoice.h"

#include <QButtonGroup>
#include <QLineEdit>
#include <QScopedValueRollback>

#include "base/Numbers.h"
#include "ui/Settings.h"

namespace {

bool typedChange = false;

// Also where the button is grey: it counts as soon as it is not.
void Tick(QAbstractButton* button, bool ticked) {
  if (button->isChecked() == ticked) return;
  const QScopedValueRollback change(typedChange, true);
  button->setChecked(ticked);
  Q_EMIT button->clicked(ticked);
}

// The button itself, or the one of its group that is chosen in its place.
QAbstractButton* ChosenBeside(QAbstractButton* button) {
  QAbstractButton* chosen = button->group() ? button->group()->checkedButton() : nullptr;
  if (chosen || !button->autoExclusive()) return chosen ? chosen : button;
  const auto beside =
      button->parentWidget()->findChildren<QAbstractButton*>(Qt::FindDirectChildrenOnly);
  for (QAbstractButton* other : beside) {
    if (other->autoExclusive() && other->isChecked()) return other;
  }
  return button;
}

}  // namespace

TypedChoice::TypedChoice(TZelkSpinEdit* number, QAbstractButton* button, const Wish& wish)
    : TypedChoice(
          number,
          [button]() -> WayBack {
            QAbstractButton* chosen = ChosenBeside(button);
            return [chosen, ticked = chosen->isChecked()] { Tick(chosen, ticked); };
          },
          [button, wish](double typed) {
            const std::optional<bool> ticked = wish(typed);
            if (ticked) Tick(button, *ticked);
            return ticked.has_value();
          },
          false) {}

TypedChoice::TypedChoice(TZelkSpinEdit* number, QComboBox* list, int item,
                         const std::function<bool(double)>& asks)
    : TypedChoice(
          number,
          [list]() -> WayBack {
            return [list, before = list->currentIndex(), replaced = ReplacedItem(list)] {
              list->setCurrentIndex(before);
              SetReplacedItem(list, replaced);
            };
          },
          [list, item, asks](double typed) {
            const bool asked = !asks || asks(typed);
            if (asks && asked && list->currentIndex() != item)
              SetReplacedItem(list, list->currentIndex());
            const std::optional<int> wanted = asked ? item : ReplacedItem(list);
            if (wanted) list->setCurrentIndex(*wanted);
            return wanted.has_value();
          },
          true) {
  connect(list, &QComboBox::activated, this, [list] { SetReplacedItem(list, std::nullopt); });
}

TypedChoice::TypedChoice(TZelkSpinEdit* number, const std::function<WayBack()>& present,
                         const std::function<bool(double)>& choose, bool zeroCounts)
    : QObject(number) {
  // Not its value, which may be a limit in place of a typed 0.
  const auto shown = [number] { return ReadNumber(number->text().toStdString()).value_or(0); };
  const auto asks = [=] { return zeroCounts || shown() != 0; };
  const auto* line = number->findChild<QLineEdit*>();
  connect(number, &TZelkSpinEdit::Typed, this, [=, this] {
    if (!before_) before_ = present();
    if (!number->Typing() && !line->isRedoAvailable()) stepped_ = true;
    if (!asks() || !choose(shown())) TakeBack();
  });
  connect(number, &TZelkSpinEdit::TakenBack, this, [this] {
    if (!stepped_) TakeBack();
  });
  connect(number, &TZelkSpinEdit::editingFinished, this, [=, this] {
    if (number->Typing()) return;  // Only another window was looked at.
    if (!asks()) TakeBack();       // 0.001 may have become a 0.
    before_ = nullptr;
    stepped_ = false;
  });
}

void TypedChoice::KeepByHand(QAbstractButton* button) {
  SetTickedByHand(button, button->isChecked());
  connect(button, &QAbstractButton::toggled, button, [button](bool ticked) {
    if (!typedChange) SetTickedByHand(button, ticked);
  });
}

void TypedChoice::TakeBack() {
  if (before_) before_();
}
