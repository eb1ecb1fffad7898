#include "base/Translate.h"
#include "base/Utf8.h"
#include "bridge/HostState.h"
#include "bridge/Selection.h"
#include "costing/older/PriceListCost.h"
#include "costing/table/CostTableForm.h"
#include "ui/Text.h"
#include "ui/WaitForm.h"

namespace costing::older {

namespace {

struct PriceLists {
  std::string materials, services;
};

PriceLists ReadPriceLists() { return {ReadPriceList(kMaterialList), ReadPriceList(kServiceList)}; }

void AddPriceLists(Rows& rows, PriceLists& lists, bool readOnly) {
  const auto add = [&](std::string_view caption, const char* name, std::string& lines) {
    auto group = rows.Column().Group(caption);
    group.Memo(name, {}, &lines, {.lines = readOnly ? 10 : 16, .code = true})
        ->setReadOnly(readOnly);
  };
  add("Material prices", "MaterialPrices", lists.materials);
  add("Service prices", "ServicePrices", lists.services);
}

void ShowEntries(const PriceChoice& choice, const std::string& lines, const std::string& name,
                 double price) {
  std::vector<std::string> names;
  for (const PriceEntry& entry : PriceEntries(lines)) names.push_back(entry.name);
  const auto own = std::ranges::find_if(names, [&](auto& one) { return SameName(one, name); });
  choice.Show(names, own == names.end() ? -1 : static_cast<int>(own - names.begin()), price);
}

void TakeListPrice(const PriceChoice& choice, const std::string& lines) {
  const std::string name = choice.name->currentText().toStdString();
  for (const PriceEntry& entry : PriceEntries(lines)) {
    if (entry.name == name && entry.price) choice.price->SetValue(*entry.price);
  }
}

TCostData GetCostData(bool measurePerimeters) {
  TCostData data;
  RunInWaitForm({.title = "Cost calculator"},
                [&](Progress&) { data = CollectCostData(measurePerimeters); });
  if (measurePerimeters && ConvertedShapeCount > 0) Warn(texts::kWasConverted);
  return data;
}

class TCost2014PricesFm : public TForm {
 public:
  explicit TCost2014PricesFm(PriceLists& lists) : TForm("Cost", {.saveOn = SaveOn::kNever}) {
    AddPriceLists(*this, lists, false);
    Status("Memo1")->Show(
        TranslateLines({"To specify material and service prices you have to enter its name, then "
                        "symbol  \"equal\" and then its price. For example:",
                        "Oracal 641 = 63"}));
    Buttons(Close);
  }
};

// Only this writes the lists, so a window that was opened earlier can't bring old prices back.
void EditPriceLists() {
  const PriceLists before = ReadPriceLists();
  PriceLists lists = before;
  TCost2014PricesFm(lists).Run();
  if (lists.materials != before.materials)
    Guarded([&] { WritePriceList(kMaterialList, lists.materials); });
  if (lists.services != before.services)
    Guarded([&] { WritePriceList(kServiceList, lists.services); });
  const std::string unclear =
      LinesWithUnclearPrice(lists.materials) + LinesWithUnclearPrice(lists.services);
  if (!unclear.empty())
    ShowMessage(
        MessageKind::kWarning,
        TranslateText("Type these prices as plain numbers, without a thousands separator:") + "\n" +
            unclear);
}

class TCost2014Fm : public CostTableForm {
 public:
  TCost2014Fm() : CostTableForm("Cost") {
    Guarded([this] { lists_ = ReadPriceLists(); });
    auto* pages = Add("PageControl1", {}, new QTabWidget);  // Hidden, it leaves the table all room.
    AddParameters(Page(pages, "Main parameters"));
    AddColumnSwitches(Page(pages, "Show information"), switches_, "Block height");
    AddPrices(Page(pages, "Prices"));
    ShowWhen(pages, [this] { return FormToggle; });
    ShowWhen({ListBox1, UnitsLabel, ButtonAdd}, [this] { return !FormToggle; });
    PricePanel->EscapeConfirms = true;
    On(material_.name, [this] { TakeListPrice(material_, lists_.materials); });
    On(service_.name, [this] { TakeListPrice(service_, lists_.services); });
  }

  void AddSelection() override {
    if (!RequireSelection()) return;
    TCostData added = GetCostData(parameters_.service == ServiceType::kPerimeter);
    AssignDefaults(added.Item, PriceEntries(lists_.materials), PriceEntries(lists_.services));
    if (IsEmpty()) D.FileName = added.FileName;
    std::ranges::move(added.Item, std::back_inserter(D.Item));
    Rebuild();
  }

  bool IsEmpty() const { return D.Item.empty(); }

  void done(int result) override {
    if (ParametersShown) SaveValues();
    CostTableForm::done(result);
  }

 private:
  void AddParameters(Rows page) {
    constexpr Range kRange{0, 10000};
    page.Check("StartNewFunction", "Start new function by default", true);
    page.Choice("ServiceType", "Calculate service as", {"Area", "Perimeter"}, &parameters_.service);
    page.Number("BlockMarkWidth",
                "Mark block if it is wider (block should have vertical orientation)",
                &parameters_.markWidth, kRange, 4);
    page.Choice("MaterialType", "Calculate material as",
                {"Running meters/inches", "Square meters/inches"}, &parameters_.material);
    page.Number("BlockMinHeight", "Block minimal height", &parameters_.minHeight, kRange, 4);
    page.Number("BlockHeightIncrement", "Add to each block height (technical reserve)",
                &parameters_.heightIncrement, kRange, 4);
    page.Choice("ecUnits", "Units", {"M", "inch"}, &parameters_.units);
    page.Status("Memo4")->Show(TranslateText(kRestartHint));
  }

  void AddPrices(Rows page) {
    AddPriceLists(page, lists_, true);
    page.Button("Button1", "Edit prices", [this] {
      Guarded(EditPriceLists);
      const PriceLists lists = ReadPriceLists();
      ForAllTables<TCost2014Fm>([&](TCost2014Fm& table) { table.TakeLists(lists); });
    });
  }

  void TakeLists(const PriceLists& lists) {
    const PriceLists old = std::exchange(lists_, lists);
    const auto oldMaterials = PriceEntries(old.materials),
               materials = PriceEntries(lists.materials);
    const auto oldServices = PriceEntries(old.services), services = PriceEntries(lists.services);
    for (TCostItemData& item : D.Item) {
      FollowPrice(item.MaterialName, item.MaterialPrice, oldMaterials, materials);
      FollowPrice(item.ServiceName, item.ServicePrice, oldServices, services);
    }
    ShowVariables();
    Rebuild();
  }

  void Rebuild() {
    CostTable table = LayoutCostTable(D, parameters_);
    table.switches = switches_;
    ShowTable(std::move(table));
    const bool unmeasured = parameters_.service == ServiceType::kPerimeter &&
                            std::ranges::any_of(D.Item, [](auto& item) { return !item.Length; });
    ShowOutdated(unmeasured ? "The perimeters have not been measured." : "");
  }

  void ShowOptions() override {
    ParametersShown = true;
    FormToggle = !FormToggle;
    SpeedButton1->setText(Caption(FormToggle ? "Table" : "Options"));
    if (!FormToggle) Rebuild();
  }

  void ShowPrices(std::size_t row) override {
    const TCostItemData& item = D.Item[row];
    ShowEntries(material_, lists_.materials, item.MaterialName, item.MaterialPrice);
    ShowEntries(service_, lists_.services, item.ServiceName, item.ServicePrice);
  }

  void TakePrices(std::size_t row) override {
    TCostItemData& item = D.Item[row];
    item.MaterialName = material_.name->currentText().toStdString();
    item.MaterialPrice = material_.price->Value();
    item.ServiceName = service_.name->currentText().toStdString();
    item.ServicePrice = service_.price->Value();
    Rebuild();
  }

  std::string FileName() const override { return D.FileName; }

  TCostData D;
  PriceLists lists_;
  CostParameters parameters_;
  ColumnSwitches switches_ = kAllColumns;
  bool FormToggle = false;  // The parameters are shown in place of the table.
  bool ParametersShown = false;
};

}  // namespace

// The stored parameters say what is measured, so they are loaded before the window opens.
void StartPriceListCostCalculator() {
  if (!RequireSelection()) return;
  auto form = std::make_unique<TCost2014Fm>();
  form->Load();
  Guarded([&] { form->AddSelection(); });
  if (form->IsEmpty()) return;
  form->setAttribute(Qt::WA_DeleteOnClose);
  form.release()->ShowBeside();
}

}  // namespace costing::older
