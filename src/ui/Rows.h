// The rows of a tool window: a caption on the left, its control on the right. Every call adds the
// next control, named as given, translated, and in the order in which the user reads and tabs.
//
//   auto size = Group("Size");
//   size.Length("CellWidth", "Cell width", &grid.cellWidth, {0.1, 1000});
//   size.Units("ecUnits", {"mm", "M", "inch", "cm"}, 2);
#pragma once

#include <QCheckBox>
#include <QComboBox>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QProgressBar>
#include <QPushButton>
#include <QRadioButton>
#include <QTabWidget>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "ui/ItemList.h"
#include "ui/NumberEdit.h"
#include "ui/UnitList.h"

class PresetList;
class TForm;
struct PresetOptions;

struct Range {
  double least = 0, most = 0;  // equal: no limit
  double step = 1;             // of the arrows, in millimetres for lengths
};

// What a control starts with: a value; or a variable of the tool, which from then on always holds
// what the control does.
template <class Value>
struct FirstValue {
  FirstValue(Value given) : value(given) {}
  template <class Variable>  // also of an enumeration, for the item of a list
  FirstValue(Variable* variable)
      : value(static_cast<Value>(*variable)),
        keep([variable](Value now) { *variable = static_cast<Variable>(now); }) {}

  Value value;
  std::function<void(Value)> keep = [](Value) {};
};

class Rows {
 public:
  // Parts of the window. Each is again a place for rows.
  Rows Group(std::string_view caption, const char* name = "");
  Rows Column();                            // stands to the right of the column before it
  Rows Row(std::string_view caption = {});  // its controls stand side by side
  QTabWidget* Pages(const char* name);
  Rows Page(QTabWidget* pages, std::string_view caption);

  TZelkSpinEdit* Length(const char* name, std::string_view caption, FirstValue<double> millimetres,
                        Range range = {});  // a length: follows the window's unit
  TZelkSpinEdit* Number(const char* name, std::string_view caption, FirstValue<double> value,
                        Range range = {},
                        int decimals = 2);  // an angle, a factor, a price
  TZelkSpinEdit* Whole(const char* name, std::string_view caption, FirstValue<int> value,
                       Range range = {});
  QCheckBox* Check(const char* name, std::string_view caption, FirstValue<bool> on = false);
  QRadioButton* Radio(const char* name, std::string_view caption, FirstValue<bool> on = false);
  template <class Item>  // one of several: the variable holds its item while it is on
  QRadioButton* Radio(const char* name, std::string_view caption, Item* variable, Item item) {
    FirstValue<bool> on = *variable == item;
    on.keep = [=](bool now) {
      if (now) *variable = item;
    };
    return Radio(name, caption, on);
  }
  QComboBox* Choice(const char* name, std::string_view caption,
                    const std::vector<std::string>& items, FirstValue<int> chosen = 0);
  // Items with pictures or a title over each; without a caption on the left.
  ItemList* Choice(const char* name, ItemLook look, const std::vector<std::string>& items,
                   FirstValue<int> chosen = 0);
  QLineEdit* Text(const char* name, std::string_view caption, std::string_view text = {});
  QLineEdit* Text(const char* name, std::string_view caption, std::string* variable);
  UnitList* Units(const char* name, const std::vector<std::string>& items, UnitDecimals decimals);
  PresetList* Presets(const char* name, PresetOptions options);  // with its menu button
  QPushButton* Button(const char* name, std::string_view caption, std::function<void()> press);
  QLabel* Note(std::string_view text);
  QProgressBar* Bar(const char* name);  // shows how far RunBusy is

  // Any other control, in a row like the others or, without a caption, over the whole width.
  template <class Control>
  Control* Add(const char* name, std::string_view caption, Control* control) {
    Place(name, caption, control);
    return control;
  }
  // A picture or table that takes the room that is left, also from the columns beside it.
  template <class Control>
  Control* Fill(const char* name, Control* control) {
    Place(name, {}, control);
    TakeRoom();
    return control;
  }

  operator QWidget*() const { return widget_; }

 protected:
  static constexpr const char* kRowsName = "rows";  // of the layouts made here
  Rows(TForm& form, QWidget* widget);

 private:
  void Place(const char* name, std::string_view caption, QWidget* control);
  void PlaceBeside(QWidget* left, QWidget* control);
  void TakeRoom();
  TZelkSpinEdit* AddNumber(const char* name, std::string_view caption, Range range);

  TForm* form_;
  QWidget* widget_;
  QGridLayout* grid_;
  QHBoxLayout* beside_ = nullptr;  // in a Row: the right side of grid row `row_`
  int row_ = 0;
};
