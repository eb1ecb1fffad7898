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
#include <QPlainTextEdit>
#include <QProgressBar>
#include <QPushButton>
#include <QRadioButton>
#include <QSlider>
#include <QTabWidget>
#include <QToolButton>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "ui/ColorField.h"
#include "ui/ItemList.h"
#include "ui/Labels.h"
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
// what the control does. TForm::ShowVariables goes the other way.
template <class Value>
struct FirstValue {
  FirstValue(Value given) : value(given) {}
  template <class Variable>  // also of an enumeration, for the item of a list
  FirstValue(Variable* variable)
      : value(static_cast<Value>(*variable)),
        keep([variable](Value now) { *variable = static_cast<Variable>(now); }),
        read([variable] { return static_cast<Value>(*variable); }) {}

  Value value;
  std::function<void(Value)> keep = [](Value) {};
  std::function<Value()> read;  // none without a variable
};

struct MemoLook {
  int lines = 4;      // more where the window has room
  bool code = false;  // letters of one width, no wrapping, and the Tab key writes a tab
};

class Rows {
 public:
  // Parts of the window. Each is again a place for rows.
  Rows Group(std::string_view caption, const char* name = "");
  Rows Column();                            // stands to the right of the column before it
  Rows Row(std::string_view caption = {});  // its controls stand side by side
  Rows Tiles(int columns);                  // buttons or ticks, from left to right and then down
  QTabWidget* Pages(const char* name);
  Rows Page(QTabWidget* pages, std::string_view caption, const char* name = "");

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
    on.read = [=] { return *variable == item; };
    return Radio(name, caption, on);
  }
  QComboBox* Choice(const char* name, std::string_view caption,
                    const std::vector<std::string>& items, FirstValue<int> chosen = 0);
  // Items with pictures or a title over each; without a caption on the left.
  ItemList* Choice(const char* name, ItemLook look, const std::vector<std::string>& items,
                   FirstValue<int> chosen = 0);
  QLineEdit* Text(const char* name, std::string_view caption, std::string_view text = {});
  QLineEdit* Text(const char* name, std::string_view caption, std::string* variable);
  // Several lines, parted by "\n". They are not stored with the window's settings.
  QPlainTextEdit* Memo(const char* name, std::string_view caption, std::string* variable,
                       MemoLook look = {});
  // The number beside it shows its position, and is stored under `numberName`.
  QSlider* Slider(const char* name, std::string_view caption, FirstValue<int> position, Range range,
                  const char* numberName);
  // A swatch that asks for a colour when it is pressed. Colours are packed: see model/Color.h.
  ColorField* Color(const char* name, std::string_view caption, FirstValue<int> color);
  // The colour's number, with such a swatch beside it whose name ends in "Image".
  TZelkSpinEdit* ColorNumber(const char* name, std::string_view caption, FirstValue<int> color);
  UnitList* Units(const char* name, const std::vector<std::string>& items, UnitDecimals decimals);
  PresetList* Presets(const char* name, PresetOptions options);  // with its menu button
  QPushButton* Button(const char* name, std::string_view caption, std::function<void()> press);
  // Pictures come from ui/ToolIcon.h. Where a picture stands alone, the hint tells what it means.
  QToolButton* Button(const char* name, std::string_view caption, const QIcon& picture,
                      std::function<void()> press);
  QToolButton* PictureButton(const char* name, std::string_view hint, const QIcon& picture,
                             std::function<void()> press);
  QToolButton* Toggle(const char* name, std::string_view hint, const QIcon& picture,
                      FirstValue<bool> down = false);  // stays down, like a lock

  // What the window only shows.
  void Separator();
  QLabel* Note(std::string_view text);
  TextLabel* Figure(const char* name, std::string_view caption);  // a result, bold, to be copied
  TextLabel* Status(const char* name);                            // a line over the whole width
  Illustration* Image(const char* name, const QIcon& picture, QSize size);  // at 100 percent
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
  void PlaceTile(QWidget* control);
  void TakeRoom();
  void Bind(std::function<void()> showVariable);
  TZelkSpinEdit* AddNumber(const char* name, std::string_view caption, Range range);

  TForm* form_;
  QWidget* widget_;
  QGridLayout* grid_;
  QHBoxLayout* beside_ = nullptr;  // in a Row: the right side of grid row `row_`
  int row_ = 0;
  int tiles_ = 0;  // in Tiles: how many stand side by side
};
