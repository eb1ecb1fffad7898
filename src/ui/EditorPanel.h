// A few rows that lie over a table while the user changes one of its entries.
//
//   panel = new EditorPanel(*this, "PricePanel", table);
//   panel->Number("LPrice", "Price", &price_);
//   panel->AddOK("Button3", [this] { rows_[*table->Selected()].price = price_; });
//   table->OnOpen = [this](int row) {
//     price_ = rows_[row].price;
//     ShowVariables();
//     panel->Open();
//   };
//
// Enter presses its OK. The table is off meanwhile, and is refreshed afterwards.
#pragma once

#include <QFrame>

#include "ui/Form.h"
#include "ui/RowTable.h"

class EditorPanel : public QFrame, public Rows {
 public:
  EditorPanel(TForm& form, const char* name, RowTable* table);

  QPushButton* AddOK(const char* name, std::function<void()> take);  // an error keeps it open
  void Blocks(const Controls& controls);                             // these are off meanwhile too
  bool EscapeConfirms = false;  // else Escape leaves the entry as it was

  void Open();

 protected:
  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  void TakePlace();
  void Leave();

  TForm& owner_;
  RowTable* table_;
  QPushButton* ok_ = nullptr;
};
