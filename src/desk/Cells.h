// The cells of lists and tables, counted from 1 as the user sees them: without hidden rows and
// columns.
#pragma once

#include <QAbstractItemView>
#include <optional>
#include <string>
#include <vector>

#include "desk/ToolRun.h"

struct CellName {
  QString control;
  int row = 0, column = 0;
};
std::optional<CellName> ReadCellName(const QString& name);  // "Table[2,3]"

QModelIndex CellAt(const QAbstractItemView& view, int row, int column);  // or StepError
QString CellText(const QModelIndex& cell);  // of a check box without a text: "1" or "0"
int ShownRowCount(const QAbstractItemView& view);
std::vector<std::string> RowTexts(const QAbstractItemView& view);

void ClickOnCell(QAbstractItemView& view, const QModelIndex& cell, const MouseUse& use = {});
