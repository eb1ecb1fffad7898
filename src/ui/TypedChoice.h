// A typed number makes the choice that lets it count: it ticks or unticks a button, or chooses an
// item. A 0 ticks nothing. Escape, which takes back the number, takes back the choice too. See
// TForm::ChooseWhenTyped.
#pragma once

#include <QAbstractButton>
#include <QComboBox>
#include <functional>
#include <optional>

#include "ui/NumberEdit.h"

class TypedChoice : public QObject {
 public:
  // Whether the button is to be ticked for this number, as the field shows it. None: as before.
  using Wish = std::function<std::optional<bool>(double number)>;

  TypedChoice(
      TZelkSpinEdit* number, QAbstractButton* button,
      const Wish& wish = [](double) { return true; });
  // It chooses the item for every number, or for those that ask for it, which a 0 may do too. With
  // the next number that doesn't, the former item comes back, unless one was chosen by hand since.
  TypedChoice(TZelkSpinEdit* number, QComboBox* list, int item,
              const std::function<bool(double number)>& asks = nullptr);

  // From now on TickedByHand tells it, and the rules of the window go by that. So no field turns
  // grey after a typed number: Tab would pass over it, and the next number land in another one.
  static void KeepByHand(QAbstractButton* button);

 private:
  using WayBack = std::function<void()>;  // to the choice that was there

  TypedChoice(TZelkSpinEdit* number, const std::function<WayBack()>& present,
              const std::function<bool(double number)>& choose, bool zeroCounts);
  void TakeBack();

  WayBack before_;        // until the field is left
  bool stepped_ = false;  // An arrow has changed the number since, which Escape does not take back.
};
