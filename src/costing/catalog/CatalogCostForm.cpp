#include "base/Translate.h"
#include "bridge/HostState.h"
#include "costing/catalog/CatalogCost.h"
#include "costing/catalog/Options.h"
#include "costing/table/CostTableForm.h"
#include "ui/WaitForm.h"

namespace costing {

namespace {

// There are none when the user has stopped the work, or was told why.
std::optional<TZelkShapes> ReadPricedShapes(const TCatalog& catalog) {
  TZelkShapes shapes;
  bool priced = false, duplicates = false;
  RunInWaitForm({.title = "Cost calculator", .bar = true, .stop = "Stop."},
                [&](Progress& progress) {
                  priced = ReadShapesToPrice(shapes) && AssignCatalog(shapes, catalog, progress);
                  duplicates = priced && ReadCostOptions().showDuplicates && HasDuplicates(shapes);
                });
  if (duplicates) ShowError(TranslateText("Found duplicates!"));
  return priced ? std::optional(std::move(shapes)) : std::nullopt;
}

template <class Entry>
std::vector<std::string> NamesOf(const std::vector<Entry>& entries, std::string Entry::*name) {
  std::vector<std::string> names;
  for (const Entry& entry : entries) names.push_back(entry.*name);
  return names;
}

}  // namespace

class TCost2019Fm : public CostTableForm {
 public:
  TCost2019Fm(TCatalog catalog, TZelkShapes shapes)
      : CostTableForm("Cost calculator"), C(std::move(catalog)), ZKS(std::move(shapes)) {
    On(material_.name,
       [this] { material_.price->SetValue(C.GetMaterial(material_.name->currentIndex()).mPrice); });
    On(service_.name,
       [this] { service_.price->SetValue(C.GetService(service_.name->currentIndex()).sPrice); });
    Rebuild();
  }

 private:
  void Rebuild() {
    CostTable table = BuildCostTable(ZKS, C, options_.units);
    table.switches = options_.ShowColumns;
    ShowTable(std::move(table));
  }

  // A table keeps the catalogue with which it was opened, so it must say when that is an old one.
  void WarnIfOutdated() {
    if (catalogChanged_) return ShowOutdated("This table still has the old prices.");
    const bool unitChanged = ReadCostOptions().units != options_.units;
    ShowOutdated(unitChanged ? "This table still has the old units." : "");
  }

  void AddSelection() override {
    if (!RequireSelection()) return;
    auto added = ReadPricedShapes(C);
    if (!added) return;
    std::ranges::move(added->Shape, std::back_inserter(ZKS.Shape));
    const CostUnits ofPrices = options_.units;
    options_ = ReadCostOptions();
    if (catalogChanged_) options_.units = ofPrices;  // The new unit belongs to the new prices.
    Rebuild();
    WarnIfOutdated();
  }

  void ShowOptions() override {
    const bool changed = ShowCatalogOptions();
    ForAllTables<TCost2019Fm>([changed](TCost2019Fm& table) {
      table.catalogChanged_ |= changed;
      table.WarnIfOutdated();
    });
  }

  void ShowPrices(std::size_t row) override {
    const TShapeColor& shape = ZKS.Shape[row].Color;
    material_.Show(NamesOf(C.FMaterials, &TMaterial::mName), shape.mIndex, shape.mPrice);
    service_.Show(NamesOf(C.FServices, &TService::sName), shape.sIndex, shape.sPrice);
  }

  void TakePrices(std::size_t row) override {
    const CuttingParameters cutting = StoredCuttingParameters();
    TZelkOneShape& shape = ZKS.Shape[row];
    shape.Color.mIndex = material_.name->currentIndex();
    shape.Color.mPrice = material_.price->Value();
    shape.Color.sIndex = service_.name->currentIndex();
    shape.Color.sPrice = service_.price->Value();
    MeasureForService(shape, C, cutting);
    Rebuild();
  }

  std::string FileName() const override { return ZKS.FileName; }

  TCatalog C;
  TZelkShapes ZKS;
  CostOptions options_ = ReadCostOptions();
  bool catalogChanged_ = false;
};

void StartCatalogCostCalculator() {
  if (!RequireSelection()) return;
  TCatalog catalog;
  catalog.LoadFromFile(kCatalogFolder);
  if (const auto shapes = ReadPricedShapes(catalog)) OpenBeside<TCost2019Fm>(catalog, *shapes);
}

}  // namespace costing
