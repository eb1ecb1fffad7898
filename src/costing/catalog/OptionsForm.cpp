#include "base/IniFile.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "costing/catalog/Catalog.h"
#include "costing/catalog/Options.h"
#include "costing/table/CostTableForm.h"
#include "ui/Settings.h"

namespace costing {

namespace {

constexpr std::string_view kSettings = "C:/Zelk/Zelk/ini/TCost2019Fm/config.ini";
constexpr std::string_view kOlderSettings = "C:/Zelk/Zelk/ini/TCost2014Fm/config.ini";
constexpr Range kUpTo10000{0, 10000};
constexpr int kPriceDecimals = 4;  // A square inch of film costs less than a cent.

void ForSwitches(CostOptions& options, const auto& visit) {
  for (std::size_t column = 1; column < options.ShowColumns.size(); ++column)
    visit(kSettings, "Column", "ShowColumn" + std::to_string(column), options.ShowColumns[column]);
  visit(kSettings, "main", "SortByName", options.sortByName);
  visit(kSettings, "main", "ShowDuplicates", options.showDuplicates);
  visit(kOlderSettings, "Form", "StartNewFunction", options.startNewFunction);
}

void WriteCostOptions(CostOptions options) {
  ForSwitches(options, IniWriteInteger);
  IniWriteInteger(kSettings, "main", "ecUnits", static_cast<int>(options.units));
}

Controls AddSize(Rows& rows, const std::string& name, std::string_view caption, TSizeSimple& size) {
  auto row = rows.Row();
  return {row.Length((name + "W").c_str(), caption, &size.W, kUpTo10000),
          row.Length((name + "H").c_str(), {}, &size.H, kUpTo10000)};
}

TableRow RowOf(const TMaterial& material) {
  return {{material.mName, GeneralText(material.mPrice)}, Swatch(material.mColor)};
}
TableRow RowOf(const TService& service) {
  return {{service.sName, GeneralText(service.sPrice)}, Swatch(service.sColor)};
}

// A list of the catalogue. The editors below it are bound to a copy of the selected entry.
template <class Entry>
class EntryList {
 public:
  EntryList(std::vector<Entry>& entries, std::string Entry::*name)
      : entries_(entries), name_(name) {}

  // Adds the list to the page, and returns the group for the editors.
  Rows Place(TForm& form, Rows page, const char* name) {
    table = page.Fill(name, new RowTable(form, {{"Name", 400}, {"Cost", 100, kNumbers}}));
    table->Show(entries_, [](const Entry& entry) { return RowOf(entry); });
    table->OnSelect = [this, &form](int row) {
      edited = entries_[static_cast<std::size_t>(row)];
      UpdatingEditors = true;
      form.ShowVariables();
      UpdatingEditors = false;
      shown_ = edited;
    };
    page.Note("Right click the list to add, delete or sort.");
    Rows editors = page.Group("Option");
    form.EnableWhen({editors}, [this] { return table->Selected().has_value(); });
    return editors;
  }

  // Editors cut values to their ranges, so an entry that was only looked at is not taken back.
  void Store() {
    const auto row = table->Selected();
    if (UpdatingEditors || !row || edited == shown_) return;
    entries_[static_cast<std::size_t>(*row)] = shown_ = edited;
    table->Refresh();
  }

  void Add() {
    Change([this](int) { AddNewEntry(entries_); });
    table->Select(static_cast<int>(entries_.size()) - 1);
    name->setFocus(Qt::TabFocusReason);  // What is typed next is its name.
  }
  void Remove() {
    Change([this](int row) {
      if (row > 0 && AgreesToDelete(entries_[static_cast<std::size_t>(row)].*name_))
        entries_.erase(entries_.begin() + row);
    });
  }
  void Sort() {
    Change([this](int) { SortByName(entries_, name_); });
  }

  Entry edited;
  RowTable* table = nullptr;
  QLineEdit* name = nullptr;

 private:
  // The selection keeps its place, and the editors show the entry that stands there afterwards.
  void Change(const std::function<void(int selected)>& change) {
    const int row = table->Selected().value_or(-1);
    change(row);
    table->Refresh();
    table->Select(std::min(row, static_cast<int>(entries_.size()) - 1));
  }

  std::vector<Entry>& entries_;
  std::string Entry::*name_;
  Entry shown_;
  bool UpdatingEditors = false;
};

class TCost2019OptionsFm : public TForm {
 public:
  TCost2019OptionsFm(TCatalog& catalog, CostOptions& options)
      : TForm("Cost calculator", {.saveOn = SaveOn::kNever}),
        options_(options),
        materials_(catalog.FMaterials, &TMaterial::mName),
        services_(catalog.FServices, &TService::sName) {
    PageControl1 = Pages("PageControl1");
    AddInformation(Page(PageControl1, "Show information"));
    AddMaterial(materials_.Place(*this, Page(PageControl1, "Material"), "mList"));
    AddService(services_.Place(*this, Page(PageControl1, "Service"), "sList"));
    AddMenu(*materials_.table->Menu());
    AddMenu(*services_.table->Menu());
    ecUnits = Group("Options").Units("ecUnits", {"M", "inch"}, 0);
    ecUnits->setCurrentIndex(static_cast<int>(options.units));
    Buttons(Close);
  }

  void Loaded() override {
    materials_.table->Select(0);
    services_.table->Select(0);
  }

  void ValuesChanged() override {
    options_.units = static_cast<CostUnits>(ecUnits->currentIndex());
    materials_.Store();
    services_.Store();
  }

 private:
  static constexpr int kMaterialPage = 1;
  static constexpr std::string_view kAddition = "Add to each dimension (width, height)";

  void AddInformation(Rows page) {
    auto options = page.Group("Options");
    options.Check("StartNewFunction", "Start new function by default", &options_.startNewFunction);
    options.Check("SortByName", "Sort by name", &options_.sortByName)->setEnabled(false);
    AddColumnSwitches(page.Group("Output"), options_.ShowColumns, "Block size");
    page.Group("Messages")
        .Check("ShowDuplicates", "Show duplicates (restart function)", &options_.showDuplicates);
    page.Status("Memo4")->Show(
        TranslateLines({kRestartHint, "Outline and Fill colors will be converted to RGB mode.",
                        "Time, area and perimeter calculation will take additional time."}));
  }

  void AddMaterial(Rows rows) {
    TMaterial& material = materials_.edited;
    materials_.name = rows.Text("mName", "Name", &material.mName);
    rows.Number("mPrice", "Price", &material.mPrice, {}, kPriceDecimals);
    rows.ColorNumber("mColor", "Color", &material.mColor);
    rows.Choice("mCalculateAs", "Calculate material as",
                {"Running meters/inches", "Square meters/inches"}, &material.mCalculateAs);
    rows.Choice("mTakeColorFrom", "Take color from", {"Fill", "Outline"}, &material.mTakeColorFrom);
    AddSize(rows, "mMarkIfBigger", "Mark block if it is bigger (width, height)",
            material.mMarkIfBigger);
    AddSize(rows, "mMinimumSize", "Minimum size (width, height)", material.mMinimumSize);
    AddSize(rows, "mAddToEachDim", kAddition, material.mAddToEachDim);
  }

  void AddService(Rows rows) {
    TService& service = services_.edited;
    services_.name = rows.Text("sName", "Name", &service.sName);
    rows.Number("sPrice", "Price", &service.sPrice, {}, kPriceDecimals);
    rows.ColorNumber("sColor", "Color", &service.sColor);
    rows.Choice("sTakeColorFrom", "Take color from", {"Fill", "Outline"}, &service.sTakeColorFrom);
    auto* measure = rows.Choice("sCalculateAs", "Calculate service as",
                                {"Boundbox", "Area", "Perimeter"}, &service.sCalculateAs);
    EnableWhen(AddSize(rows, "sAddToEachDim", kAddition, service.sAddToEachDim), measure, {0});
    rows.Check("sTakeTime", "Take time into account", &service.sTakeTime);
    rows.Number("sTimeCost", "Price per hour", &service.sTimeCost, kUpTo10000);
    rows.Number("sEachPathCost", "Add price for each path", &service.sEachPathCost, kUpTo10000);
  }

  void AddMenu(PopupMenu& menu) {
    const auto item = [&](const char* name, std::string_view caption, auto change) {
      menu.Item(name, caption, [this, change] {
        PageControl1->currentIndex() == kMaterialPage ? change(materials_) : change(services_);
      });
    };
    item("Add1", "Add", [](auto& list) { list.Add(); });
    item("Remove1", "Delete", [](auto& list) { list.Remove(); });
    item("Sort1", "Sort by name", [](auto& list) { list.Sort(); });
  }

  CostOptions& options_;
  EntryList<TMaterial> materials_;
  EntryList<TService> services_;
  QTabWidget* PageControl1;
  UnitList* ecUnits;
};

}  // namespace

CostOptions ReadCostOptions() {
  CostOptions options;
  ForSwitches(options, [](auto file, auto section, const auto& key, bool& on) {
    on = ReadSetting(file, section, key, 1) == 1;
  });
  if (ReadSetting(kSettings, "main", "ecUnits", 1) == 0) options.units = CostUnits::kMetres;
  return options;
}

bool ShowCatalogOptions() {
  TCatalog catalog;
  catalog.LoadFromFile(kCatalogFolder);
  const TCatalog before = catalog;
  CostOptions options = ReadCostOptions();
  TCost2019OptionsFm(catalog, options).Run();
  catalog.SaveToFile(kCatalogFolder);
  Guarded([&] { WriteCostOptions(options); });
  return catalog != before;
}

}  // namespace costing
