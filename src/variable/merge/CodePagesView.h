// The pages "QR code", "DataMatrix" and "Barcode" of the variables window: the settings of each
// code, its preview, and a button that puts one into the drawing.
#pragma once

#include <map>

#include "ui/Form.h"
#include "variable/merge/Merge.h"

namespace variable {

class CodePages : public QObject {
 public:
  CodePages(TForm& form, QTabWidget* pages, MergeSettings& settings);

  void RefreshCodePreviews();

 protected:
  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  class Preview;

  void AddQRCode(Rows page);
  void AddDataMatrix(Rows page);
  void AddBarcode(Rows page, bool* fitSize);
  void AddMemo(Rows page, const char* name, std::string* text);
  void AskForText(std::string& text);

  TForm& form_;
  CodeSettings& codes_;
  std::string QRText = "Zelk";
  std::string DMText = "Zelk";
  std::string BarText;
  std::map<QObject*, std::string*> texts_;  // by the field that shows them
  Preview* QRCPaintBox;
  Preview* DMPaintBox;
  Preview* BarImage;
};

}  // namespace variable
