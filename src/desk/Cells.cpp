#include "desk/Cells.h"

#include <QListView>
#include <QRegularExpression>
#include <QTableView>
#include <QTreeView>

#include "desk/Mouse.h"

namespace {

bool IsRowHidden(const QAbstractItemView& view, const QModelIndex& row) {
  if (auto* table = qobject_cast<const QTableView*>(&view)) return table->isRowHidden(row.row());
  if (auto* list = qobject_cast<const QListView*>(&view)) return list->isRowHidden(row.row());
  auto* tree = qobject_cast<const QTreeView*>(&view);
  return tree && tree->isRowHidden(row.row(), row.parent());
}

// In a tree, the rows below an opened one follow it.
void AddShownRows(const QAbstractItemView& view, const QModelIndex& parent, QModelIndexList& rows) {
  auto* tree = qobject_cast<const QTreeView*>(&view);
  for (int i = 0; i < view.model()->rowCount(parent); ++i) {
    const QModelIndex row = view.model()->index(i, 0, parent);
    if (IsRowHidden(view, row)) continue;
    rows << row;
    if (tree && tree->isExpanded(row)) AddShownRows(view, row, rows);
  }
}

QModelIndexList ShownRows(const QAbstractItemView& view) {
  QModelIndexList rows;
  if (view.model()) AddShownRows(view, view.rootIndex(), rows);
  return rows;
}

QList<int> ShownColumns(const QAbstractItemView& view) {
  if (auto* list = qobject_cast<const QListView*>(&view)) return {list->modelColumn()};
  auto* table = qobject_cast<const QTableView*>(&view);
  auto* tree = qobject_cast<const QTreeView*>(&view);
  QList<int> columns;
  for (int i = 0; view.model() && i < view.model()->columnCount(view.rootIndex()); ++i) {
    const bool hidden = table ? table->isColumnHidden(i) : tree && tree->isColumnHidden(i);
    if (!hidden) columns << i;
  }
  return columns;
}

}  // namespace

std::optional<CellName> ReadCellName(const QString& name) {
  const QRegularExpressionMatch match = QRegularExpression(R"(^(.+)\[(\d+),(\d+)\]$)").match(name);
  if (!match.hasMatch()) return std::nullopt;
  return CellName{match.captured(1), match.captured(2).toInt(), match.captured(3).toInt()};
}

QModelIndex CellAt(const QAbstractItemView& view, int row, int column) {
  const QModelIndexList rows = ShownRows(view);
  const QList<int> columns = ShownColumns(view);
  if (row < 1 || row > rows.size() || column < 1 || column > columns.size()) {
    throw StepError("There is no such cell among " + std::to_string(rows.size()) + " rows and " +
                    std::to_string(columns.size()) + " columns.");
  }
  return rows[row - 1].siblingAtColumn(columns[column - 1]);
}

QString CellText(const QModelIndex& cell) {
  const QString text = cell.data(Qt::DisplayRole).toString();
  const QVariant tick = cell.data(Qt::CheckStateRole);
  if (!text.isEmpty() || !tick.isValid()) return text;
  return tick.toInt() == Qt::Checked ? "1" : "0";
}

int ShownRowCount(const QAbstractItemView& view) {
  return static_cast<int>(ShownRows(view).size());
}

std::vector<std::string> RowTexts(const QAbstractItemView& view) {
  const QList<int> columns = ShownColumns(view);
  std::vector<std::string> texts;
  for (const QModelIndex& row : ShownRows(view)) {
    QStringList cells;
    for (const int column : columns) cells << CellText(row.siblingAtColumn(column));
    texts.push_back(cells.join('\t').toStdString());
  }
  return texts;
}

void ClickOnCell(QAbstractItemView& view, const QModelIndex& cell, const MouseUse& use) {
  view.setFocus(Qt::MouseFocusReason);
  view.scrollTo(cell);
  const QPoint middle = view.visualRect(cell).intersected(view.viewport()->rect()).center();
  UseMouseOn(*view.viewport(), middle, middle, use);
}
