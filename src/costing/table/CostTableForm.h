// The window of both editions of the cost calculator: the table, the panel that changes the prices
// of one row, and the export. It is as large as its table, as far as the screen allows.
#pragma once

#include "costing/table/CostTable.h"
#include "ui/EditorPanel.h"

namespace costing {

// A material or a service in the price panel.
struct PriceChoice {
  QComboBox* name;
  TZelkSpinEdit* price;

  void Show(const std::vector<std::string>& names, int chosen, double shownPrice) const;
};

class CostTableForm : public TForm {
 protected:
  explicit CostTableForm(std::string_view title);

  void ShowTable(CostTable table);
  // Says in red why the table is no quote to rely on, and that a new start mends it. An empty
  // reason takes the warning away.
  void ShowOutdated(std::string_view reason);

  template <class Form>  // All windows of an edition share their prices.
  static void ForAllTables(const std::function<void(Form&)>& visit) {
    for (QWidget* window : QApplication::topLevelWidgets()) {
      if (auto* form = dynamic_cast<Form*>(window)) visit(*form);
    }
  }

  virtual void AddSelection() = 0;
  virtual void ShowOptions() = 0;
  virtual void ShowPrices(std::size_t row) = 0;  // in the panel, which then opens
  virtual void TakePrices(std::size_t row) = 0;  // from the panel
  virtual std::string FileName() const = 0;      // of the drawing

  void resizeEvent(QResizeEvent* event) override;

  RowTable* ListBox1;
  TextLabel* UnitsLabel;
  EditorPanel* PricePanel;
  PriceChoice material_, service_;
  QPushButton *ButtonAdd, *SpeedButton1;

 private:
  void AddPricePanel();
  void AddMenu();
  TableRow RowAt(std::size_t line) const;
  TableColumn FittedColumn(std::size_t column) const;
  void SaveAs();

  TextLabel* OutdatedLabel;
  CostTable table_;
  std::size_t edited_ = 0;
};

// The switches of the columns 1 to 8. Only the caption of the material's size differs.
void AddColumnSwitches(Rows rows, ColumnSwitches& switches, std::string_view sizeCaption);

}  // namespace costing
