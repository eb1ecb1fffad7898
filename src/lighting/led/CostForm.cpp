#include "lighting/led/CostForm.h"

#include "base/Numbers.h"
#include "base/Translate.h"
#include "lighting/led/Commands.h"
#include "ui/EditorPanel.h"

namespace lighting {

class TLED2014CostFm : public TForm {
 public:
  explicit TLED2014CostFm(const TLedList& catalog)
      : TForm("LED"), catalog_(catalog), rows_(CollectLEDCostList(catalog)) {
    auto* pages = Pages("PageControl1");
    table_ = Page(pages, "Main")
                 .Fill("ListView1", new RowTable(*this, {{"N", 50},
                                                         {"Name", 170},
                                                         {"Size", 110},
                                                         {"Type", 70},
                                                         {"Power", 65, kNumbers},
                                                         {"Price", 65, kNumbers},
                                                         {"Count", 65, kNumbers}}));
    table_->SetHeight(5, 12);
    table_->Show(rows_, [this](const TListData& row) { return RowOf(row); });
    Rows options = Page(pages, "Options");
    options.Whole("MarkUp", "Increase price, percent", &markUp_, {-100, 1000});
    options.Button("Button2", "Update", [this] { FollowValues(); });
    Rows totals = Tiles(2);
    totals.Status("Label1")->Show(TranslateText("LEDs count") + "\n" +
                                  TranslateText("Total power") + "\n" + TranslateText("Cost"));
    totals_ = totals.Figure("Label2", {});
    Buttons(OK.Named("Button1"));
    AddPriceEditor(pages);
  }

  void ValuesChanged() override {
    const LEDTotals totals = TotalsOf(rows_, markUp_);
    totals_->Show(std::to_string(totals.count) + "\n" + GeneralText(totals.power) + "\n" +
                  GeneralText(totals.cost));
  }

 private:
  // A price that is changed here holds for this count only.
  void AddPriceEditor(QWidget* pages) {
    auto* panel = new EditorPanel(*this, "Panel1", table_);
    panel->Number("LPrice", "Cost", &price_, {0, 10000});
    panel->AddOK("Button3", [this] { rows_[table_->Selected().value()].Price = price_; });
    panel->Blocks(pages);
    table_->OnOpen = [this, panel](int row) {
      price_ = rows_[row].Price;
      ShowVariables();
      panel->Open();
    };
  }

  TableRow RowOf(const TListData& row) const {
    TableRow shown{{std::to_string(&row - rows_.data() + 1), "---", "---", "---", "---",
                    GeneralText(row.Price), std::to_string(row.Count)}};
    if (row.ID < 1 || row.ItemIndex < 0) return shown;
    const TSingleLED& entry = catalog_.Item[row.ItemIndex];
    shown.cells[1] =
        entry.Name + " (" + std::to_string(entry.Cn) + "x" + std::to_string(entry.Rn) + ")";
    shown.cells[2] = GeneralText(entry.Width) + "x" + GeneralText(entry.Height) + " mm";
    shown.cells[3] = entry.type_ == kRectangleModule ? "square" : "single";
    shown.cells[4] = GeneralText(row.Power);
    shown.picture = Swatch(ColorOfLED(entry));
    return shown;
  }

  const TLedList& catalog_;
  std::vector<TListData> rows_;
  int markUp_ = 0;
  double price_ = 0;
  RowTable* table_;
  TextLabel* totals_;
};

void ShowLEDCost(const TLedList& catalog) { TLED2014CostFm(catalog).Run(); }

}  // namespace lighting
