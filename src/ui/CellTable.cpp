#include "ui/CellTable.h"

#include <QCoreApplication>
#include <QKeyEvent>
#include <QMetaProperty>

void CellTable::FinishEditing() {
  QWidget* editor = state() == EditingState ? indexWidget(currentIndex()) : nullptr;
  if (!editor) return;
  commitData(editor);
  closeEditor(editor, QAbstractItemDelegate::NoHint);
}

bool CellTable::edit(const QModelIndex& index, EditTrigger trigger, QEvent* event) {
  const bool handled = QTableView::edit(index, trigger, event);
  if (QWidget* editor = indexWidget(index)) editor->installEventFilter(this);
  if (handled && trigger != AllEditTriggers) rowStart_ = QModelIndex();  // Tab has not led here.
  return handled;
}

// Tab passes over names that can't be changed, or the next value would be typed in vain.
QModelIndex CellTable::moveCursor(CursorAction action, Qt::KeyboardModifiers modifiers) {
  const QModelIndex next = QTableView::moveCursor(action, modifiers);
  const bool tabs = currentIndex().isValid() && (action == MoveNext || action == MovePrevious);
  if (!tabs || next.flags().testFlag(Qt::ItemIsEditable)) return next;
  return next.sibling(next.row() - (action == MovePrevious ? 1 : 0), currentIndex().column());
}

// Qt takes the text a moment after Enter, and keys that follow at once, as over a slow line, would
// still get into the same cell.
bool CellTable::eventFilter(QObject* object, QEvent* event) {
  const int key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event)->key() : 0;
  const bool enter = key == Qt::Key_Return || key == Qt::Key_Enter;
  QWidget* editor = enter ? indexWidget(currentIndex()) : nullptr;
  if (!editor || editor != object) return QTableView::eventFilter(object, event);
  commitData(editor);
  closeEditor(editor, QAbstractItemDelegate::SubmitModelCache);
  return true;
}

// An accented letter comes as a text and not as a key. Qt 6.4 opens the cell for it, but loses it.
void CellTable::inputMethodEvent(QInputMethodEvent* event) {
  const bool opens = state() != EditingState && !event->commitString().isEmpty() &&
                     edit(currentIndex(), AnyKeyPressed, nullptr);
  QWidget* editor = opens ? indexWidget(currentIndex()) : nullptr;
  if (!editor) return QTableView::inputMethodEvent(event);
  QCoreApplication::sendEvent(editor, event);
}

void CellTable::commitData(QWidget* editor) {
  editor_ = editor;
  typed_ = editor->metaObject()->userProperty().read(editor).toString();
  QTableView::commitData(editor);
}

// After Enter the next text must not overwrite this one, so it goes on below, where the row was
// begun, and in the last row beside. A text that was refused is typed again; the message has closed
// its editor.
void CellTable::closeEditor(QWidget* editor, QAbstractItemDelegate::EndEditHint hint) {
  const QPersistentModelIndex left = currentIndex();
  // From the last cell Tab would go round, and the next text would overwrite the first row.
  if (hint == QAbstractItemDelegate::EditNextItem && moveCursor(MoveNext, Qt::NoModifier) < left)
    hint = QAbstractItemDelegate::NoHint;
  const bool isGone = hint != QAbstractItemDelegate::RevertModelCache && !editor_;
  QTableView::closeEditor(isGone ? nullptr : editor, hint);
  if (hint == QAbstractItemDelegate::EditNextItem && rowStart_.row() != left.row())
    rowStart_ = left;
  if (hint != QAbstractItemDelegate::SubmitModelCache) return;
  setFocus();
  const QModelIndex cell = currentIndex();
  if (cell.data(Qt::EditRole).toString() != typed_) return;
  const int column = rowStart_.row() == cell.row() ? rowStart_.column() : cell.column();
  const QModelIndex below = cell.sibling(cell.row() + 1, column);
  const QModelIndex beside = cell.siblingAtColumn(cell.column() + 1);
  if (below.isValid())
    setCurrentIndex(below);
  else if (!typed_.isEmpty() && beside.flags().testFlag(Qt::ItemIsEditable))
    setCurrentIndex(beside);
}
