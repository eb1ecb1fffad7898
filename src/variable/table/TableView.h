// The grid in which a table is edited. It keeps no copy of the cells.
#pragma once

#include <QIcon>
#include <optional>

#include "ui/CellTable.h"
#include "variable/table/TableEdits.h"

namespace variable {

QIcon TypeIcon(int type);  // The link flag is drawn over the kind.

class TableView : public CellTable {
 public:
  explicit TableView(TVariableBase& table);

  void RefreshTableGrid();                 // Call it after every change of the table.
  std::optional<CellBlock> Block() const;  // the selected cells

 protected:
  void currentChanged(const QModelIndex& current, const QModelIndex& previous) override;
  void keyPressEvent(QKeyEvent* event) override;

 private:
  class Model;
  void OfferEmptyRow();

  TVariableBase& table_;
  Model* model_;
};

}  // namespace variable
