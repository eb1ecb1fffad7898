#include "ui/CellTable.h"

#include <QMetaProperty>

void CellTable::FinishEditing() {
  QWidget* editor = state() == EditingState ? indexWidget(currentIndex()) : nullptr;
  if (!editor) return;
  commitData(editor);
  closeEditor(editor, QAbstractItemDelegate::NoHint);
}

void CellTable::commitData(QWidget* editor) {
  editor_ = editor;
  typed_ = editor->metaObject()->userProperty().read(editor).toString();
  QTableView::commitData(editor);
}

// After Enter the next text must not overwrite this one, so it goes on below, and in the last row
// beside. A text that was refused is typed again; the message has closed its editor.
void CellTable::closeEditor(QWidget* editor, QAbstractItemDelegate::EndEditHint hint) {
  const bool isGone = hint != QAbstractItemDelegate::RevertModelCache && !editor_;
  QTableView::closeEditor(isGone ? nullptr : editor, hint);
  if (hint != QAbstractItemDelegate::SubmitModelCache) return;
  setFocus();
  const QModelIndex cell = currentIndex();
  if (cell.data(Qt::EditRole).toString() != typed_) return;
  const QModelIndex below = cell.siblingAtRow(cell.row() + 1);
  const QModelIndex beside = cell.siblingAtColumn(cell.column() + 1);
  if (below.isValid())
    setCurrentIndex(below);
  else if (!typed_.isEmpty() && beside.flags().testFlag(Qt::ItemIsEditable))
    setCurrentIndex(beside);
}
