// A table into whose cells one types as into a spreadsheet.
#pragma once

#include <QPointer>
#include <QTableView>

class CellTable : public QTableView {
 public:
  using QTableView::edit;
  void FinishEditing();  // takes what the user is typing into a cell

 protected:
  bool edit(const QModelIndex& index, EditTrigger trigger, QEvent* event) override;
  QModelIndex moveCursor(CursorAction action, Qt::KeyboardModifiers modifiers) override;
  bool eventFilter(QObject* object, QEvent* event) override;
  void inputMethodEvent(QInputMethodEvent* event) override;
  void commitData(QWidget* editor) override;
  void closeEditor(QWidget* editor, QAbstractItemDelegate::EndEditHint hint) override;

 private:
  QPointer<QWidget> editor_;  // whose text was taken last
  QString typed_;
  QPersistentModelIndex rowStart_;  // the cell from which Tab went on along its row
};
