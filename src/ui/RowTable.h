// A table or list over the tool's own data. It keeps no copy, and asks only for the rows in sight.
//
//   mList = Fill("mList", new RowTable(*this, {{"Name", 300}, {"Cost", 60, kNumbers}}));
//   mList->Show(materials_, [](const Material& material) -> TableRow {
//     return {{material.name, GeneralText(material.price)}, Swatch(material.color)};
//   });
//   mList->OnSelect = [this](int row) {  // the controls below the table are bound to `edited_`
//     edited_ = materials_[row];
//     ShowVariables();
//   };
//   mList->Menu()->Item("Add1", "Add", [this] { ...; mList->Refresh(); });
//
// Rows and columns count from 0. At most one row is selected.
#pragma once

#include <QIcon>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "ui/CellTable.h"
#include "ui/PopupMenu.h"

enum ColumnKind { kTexts, kNumbers, kEditable };  // numbers stand on the right

struct TableColumn {
  std::string title = {};  // translated; a table without any is a plain list
  int width = 200;         // pixels at 100 percent; the widest column takes the room that is left
  ColumnKind kind = kTexts;
};

struct TableCell {
  TableCell(std::string given, bool isBold = false) : text(std::move(given)), bold(isBold) {}
  TableCell(const char* given) : text(given) {}
  std::string text;  // shown as it stands
  bool bold = false;
};

struct TableRow {
  std::vector<TableCell> cells = {};  // those that are missing are empty
  QIcon picture = {};                 // before the first cell
  std::optional<bool> tick = {};      // a check box before that
  bool bold = false;
  bool marked = false;  // on red ground
};

class RowTable : public CellTable {
  Q_OBJECT
 public:
  explicit RowTable(TForm& form, std::vector<TableColumn> columns = {{}});

  // The data must live as long as the table. The second form is for rows that are no items, such as
  // totals.
  template <class Item, class RowOf>
  void Show(const std::vector<Item>& items, RowOf rowOf) {
    Show([&items] { return static_cast<int>(items.size()); },
         [&items, rowOf](int row) -> TableRow {
           return rowOf(items[static_cast<std::size_t>(row)]);
         });
  }
  void Show(std::function<int()> count, std::function<TableRow(int row)> rowAt);
  // Call it after every change of the data. With another number of rows, none is selected any more.
  void Refresh();

  std::optional<int> Selected() const;
  void Select(int row);  // as the user does, with OnSelect; a row that does not exist: none

  void SetColumns(std::vector<TableColumn> columns);
  void SetHeight(int leastRows, int mostRows);  // limits of the rows in sight; both 8 at first
  void SetLines(int lines);                     // of text in every row, parted by "\n"

  PopupMenu* Menu();  // opens at a right click, which selects the row first

  // An error that leaves a handler is shown. After OnTick and OnEdit the table refreshes itself.
  std::function<void(int row)> OnSelect;
  std::function<void(int row)> OnOpen;  // a double click, or Enter
  std::function<void(int row, bool ticked)> OnTick;
  std::function<void(int row, int column, const std::string& text)> OnEdit;

  QSize sizeHint() const override;

 protected:
  void selectionChanged(const QItemSelection& selected, const QItemSelection& deselected) override;
  void keyPressEvent(QKeyEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;

 private:
  class Model;
  void Tell(const std::function<void(int)>& handler);  // of the selected row

  TForm& form_;
  Model* model_;
  PopupMenu* menu_ = nullptr;
  int leastRows_ = 8, mostRows_ = 8;
};
