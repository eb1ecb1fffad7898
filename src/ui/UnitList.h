// The list in which the user chooses the unit of a window's lengths.
#pragma once

#include <QComboBox>
#include <string>
#include <vector>

#include "base/Units.h"
#include "ui/NumberEdit.h"

// Shows every length on the control in the unit. `decimals` are those for millimetres.
void SetFormUnits(QWidget& control, const LengthUnit& unit, int decimals);

// Decimals for millimetres, once for all items or for each.
struct UnitDecimals {
  UnitDecimals(int all) : each{all} {}
  UnitDecimals(std::initializer_list<int> items) : each(items) {}
  std::vector<int> each;
};

class UnitList : public QComboBox {
  Q_OBJECT
 public:
  UnitList(const std::vector<std::string>& items, UnitDecimals decimals, QWidget* parent = nullptr);

  const LengthUnit& Unit() const;
  void Apply();

  // This list is only for what lies on the control, or for one field.
  UnitList* For(QWidget* control);
  // These fields show more decimals than the others, or fewer.
  UnitList* Extra(const std::vector<TZelkSpinEdit*>& fields, int decimals);
  // The choice has a settings file of its own, written whenever the user chooses.
  UnitList* StoredIn(std::string file, std::string section);

 private:
  UnitDecimals decimals_;
  QWidget* scope_ = nullptr;  // null: the window
  std::vector<std::pair<TZelkSpinEdit*, int>> extra_;
};
