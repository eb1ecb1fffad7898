#include "ui/ValueGrid.h"

#include "base/Message.h"
#include "base/Numbers.h"

ValueGrid::ValueGrid(TForm& form, std::string nameTitle, std::string valueTitle, ColumnKind names)
    : RowTable(form,
               {{std::move(nameTitle), 190, names}, {std::move(valueTitle), 120, kEditable}}) {
  setEditTriggers(DoubleClicked | SelectedClicked | EditKeyPressed | AnyKeyPressed);
  Show(values_, [](const NamedValue& one) { return TableRow{{one.name, one.value}}; });
  OnEdit = [this](int row, int column, const std::string& text) {
    if (column == 1 && LooksGrouped(text)) Refuse(kNoThousands);
    NamedValue& edited = values_.at(static_cast<std::size_t>(row));
    (column == 0 ? edited.name : edited.value) = text;
  };
}

const std::vector<NamedValue>& ValueGrid::Values() {
  FinishEditing();
  return values_;
}

void ValueGrid::SetValues(std::vector<NamedValue> values) {
  reset();  // what is being typed belongs to a former row
  values_ = std::move(values);
  Refresh();
}

void ValueGrid::Add(NamedValue value) {
  FinishEditing();
  values_.push_back(std::move(value));
  Refresh();
  Select(static_cast<int>(values_.size()) - 1);
  setFocus();
}

void ValueGrid::Delete(int row) {
  FinishEditing();
  if (row < 0 || row >= std::ssize(values_)) return;
  values_.erase(values_.begin() + row);
  Refresh();
  Select(std::min(row, static_cast<int>(values_.size()) - 1));
}
