// Names and their numbers, which the user changes in place. Rows are known by their place, so two
// may bear one name.
//
//   grid = Fill("Densities", new ValueGrid(*this, "Material", "Density (kg/m3)", kEditable));
//   grid->SetValues({{"Acrylic", "1190"}});
//   tools.PictureButton("Add", "Add", Picture("Add"), [this] { grid->Add({"New", "0"}); });
//   for (const auto& [name, value] : grid->Values()) ...
#pragma once

#include "ui/RowTable.h"

struct NamedValue {
  std::string name;
  std::string value;  // as typed; one with a thousands separator is refused
  friend bool operator==(const NamedValue&, const NamedValue&) = default;
};

class ValueGrid : public RowTable {
 public:
  ValueGrid(TForm& form, std::string nameTitle, std::string valueTitle, ColumnKind names = kTexts);

  const std::vector<NamedValue>& Values();  // with what the user is still typing
  void SetValues(std::vector<NamedValue> values);
  void Add(NamedValue value);  // at the end, where the next text is typed
  void Delete(int row);        // and selects the row that takes its place

 private:
  std::vector<NamedValue> values_;
};
