// A table into whose cells one types as into a spreadsheet.
#pragma once

#include <QPointer>
#include <QTableView>

class CellTable : public QTableView {
 public:
  void FinishEditing();  // takes what the user is typing into a cell

 protected:
  void commitData(QWidget* editor) override;
  void closeEditor(QWidget* editor, QAbstractItemDelegate::EndEditHint hint) override;

 private:
  QPointer<QWidget> editor_;  // whose text was taken last
  QString typed_;
};
