#include "ui/UnitList.h"

#include "ui/Settings.h"
#include "ui/Text.h"

void SetFormUnits(QWidget& control, const LengthUnit& unit, int decimals) {
  const auto show = [&](QWidget* one) {
    auto* number = qobject_cast<TZelkSpinEdit*>(one);
    if (!number || !number->EnableConvert) return;
    number->Decimal = decimals + unit.extraDecimals;
    number->SetKoef(1 / unit.millimetres);
  };
  show(&control);
  for (QWidget* one : NamedControls(control)) show(one);
}

UnitList::UnitList(const std::vector<std::string>& items, UnitDecimals decimals, QWidget* parent)
    : QComboBox(parent), decimals_(std::move(decimals)) {
  // A unit is known by its English name, whatever the list shows.
  for (const std::string& item : items) addItem(Translated(item), FromUtf8(item));
  connect(this, &QComboBox::currentIndexChanged, this, &UnitList::Apply);
}

const LengthUnit& UnitList::Unit() const {
  const LengthUnit* unit = FindUnit(currentData().toString().toStdString());
  return unit ? *unit : *FindUnit("mm");
}

void UnitList::Apply() {
  const auto index = static_cast<std::size_t>(std::max(currentIndex(), 0));
  const int decimals = decimals_.each[std::min(index, decimals_.each.size() - 1)];
  SetFormUnits(scope_ ? *scope_ : *window(), Unit(), decimals);
  for (const auto& [field, more] : extra_) {
    field->Decimal = decimals + Unit().extraDecimals + more;
    field->SetValue(field->Value());
  }
}

UnitList* UnitList::For(QWidget* control) {
  scope_ = control;
  return this;
}

UnitList* UnitList::Extra(const std::vector<TZelkSpinEdit*>& fields, int decimals) {
  for (TZelkSpinEdit* field : fields) extra_.emplace_back(field, decimals);
  return this;
}

UnitList* UnitList::StoredIn(std::string file, std::string section) {
  SetStored(this, false);
  SaveLoadFormSettings(*this, kLoad, file, section);
  connect(this, &QComboBox::activated, this,
          [=, this] { SaveLoadFormSettings(*this, kSave, file, section); });
  return this;
}
