#include "base/Numbers.h"
#include "base/Translate.h"
#include "base/Utf8.h"
#include "costing/Common.h"
#include "costing/NetArea.h"
#include "costing/Volume.h"
#include "ui/Form.h"
#include "ui/LoadSelection.h"
#include "ui/Settings.h"
#include "ui/Text.h"
#include "ui/ToolIcon.h"
#include "ui/ValueGrid.h"

namespace costing {

namespace {

std::optional<double> CalculateShapesArea() {
  TZelkShapes shapes;
  if (!LoadSelectionViaCMXWithWaitWindow(shapes, ReadPages::kAll)) return {};
  const ClosedPaths paths = MeasureClosedPaths(shapes);
  return paths.outer - paths.inner;
}

}  // namespace

class TVolumeCalculatorMaterialDensityEditorFm : public TForm {
 public:
  explicit TVolumeCalculatorMaterialDensityEditorFm(const std::vector<MaterialDensity>& materials)
      : TForm("Volume calculator", {.saveOn = SaveOn::kNever}) {
    auto tools = Tiles(2);
    PressOften(
        tools.PictureButton("ToolButton1", "Add", Picture("Add"), [this] { AddDensityRow(); }));
    auto* remove = tools.PictureButton("ToolButton2", "Delete", Picture("Delete"),
                                       [this] { DeleteDensityRow(); });
    grid_ =
        Fill("ValueListEditor1", new ValueGrid(*this, "Material", "Density (kg/m3)", kEditable));
    std::vector<NamedValue> rows;
    for (const auto& [name, density] : materials) rows.push_back({name, GeneralText(density)});
    if (rows.empty()) rows.emplace_back();
    grid_->SetValues(std::move(rows));
    EnableWhen(remove, [this] { return grid_->Selected() > 0; });
    Buttons(OK.Named("Button2", "Save"), Cancel.Named("Button1"));
    if (materials.empty()) grid_->setFocus();  // The first name is typed at once.
  }

  bool Confirm() override {
    std::vector<MaterialDensity> materials;
    for (const auto& [name, value] : grid_->Values()) {
      const auto density = Trim(value).empty() ? 0.0 : ReadNumber(value);
      if (!density) Refuse("A density must be a number.");
      materials.push_back({name, *density});
    }
    WriteDensities(materials);
    ShowError(TranslateText(kRestartHint));
    return true;
  }

 private:
  // Of two rows with one name only the first is saved, so a number that is taken is passed over.
  void AddDensityRow() {
    const std::vector<NamedValue>& rows = grid_->Values();
    std::size_t number = rows.size();
    std::string name;
    do {
      name = "New Material " + std::to_string(++number);
    } while (std::ranges::count(rows, name, &NamedValue::name) > 0);
    if (rows == std::vector<NamedValue>(1)) grid_->SetValues({});
    grid_->Add({name, "0"});
  }

  void DeleteDensityRow() {
    grid_->setFocus();  // What is typed next is meant for a row.
    const int row = grid_->Selected().value();
    if (AgreesToDelete(grid_->Values()[static_cast<std::size_t>(row)].name)) grid_->Delete(row);
  }

  ValueGrid* grid_;
};

class TCAD2018VolumeCalculatorFm : public TForm {
 public:
  explicit TCAD2018VolumeCalculatorFm(double area)
      : TForm("Volume calculator", {.keepsPlace = true}), ShapesArea(area) {
    const std::vector<std::string> massUnits{"gram", "kg", "ton"};
    auto volume = Group("Volume");
    VolumeValueEdit = volume.Figure("VolumeValueEdit", "Volume");
    AreaEdit = volume.Figure("AreaEdit", "Area");
    volume.Length("MaterialWidth", "Material width", &material_.thickness, {0, 10000});
    ecUnits = volume.Units("ecUnits", {"mm", "cm", "M", "inch"}, 2);

    auto mass = Group("Mass");
    MaterialDensityCB = mass.Choice("MaterialDensityCB", "Material", {}, -1);
    MaterialDensityValue =
        mass.Number("MaterialDensityValue", "Density (kg/m3)", &material_.density, {0, 1e6});
    mass.Choice("massUnit", "Units", massUnits, &massUnit_);
    MassEdit = mass.Figure("MassEdit", "Mass");
    mass.Button("Button6", "Material density editor", [this] {
      TVolumeCalculatorMaterialDensityEditorFm(ReadDensities()).Run();
      ShowMaterial();
    });

    auto price = Group("Price");
    price.Number("CostValue", "Cost", &material_.cost, {0, 1e9}, 4);
    price.Choice("CostPerCB", "Cost per", massUnits, &material_.costPer);
    PriceEdit = price.Figure("PriceEdit", "Price");

    Guarded([this] { ReadMaterialNames(); });
    On(MaterialDensityCB, [this] { TakeDensity(); });
    On(MaterialDensityValue, [this] { ShowMaterial(); });
    Action("Button2", "Update", [this] {
      ShapesArea = CalculateShapesArea().value_or(0);
      FollowValues();
    });
    Buttons(Close.Named("Button1"));
  }

  void Loaded() override {
    chosen_ = MaterialDensityCB->currentIndex();
    ShowMaterial();
  }

  void ValuesChanged() override {
    const double unit = ecUnits->Unit().millimetres;
    const double area = ShapesArea / (unit * unit);
    AreaEdit->Show(GeneralText(area, 10));
    VolumeValueEdit->Show(GeneralText(area * material_.thickness / unit, 10));
    MassEdit->Show(GeneralText(MassOf(ShapesArea, material_, massUnit_), 10));
    PriceEdit->Show(GeneralText(PriceOf(ShapesArea, material_), 8));
  }

 private:
  // No material is shown until the user chooses one: the density would not be its own.
  void ReadMaterialNames() {
    for (const MaterialDensity& material : ReadDensities())
      MaterialDensityCB->addItem(FromUtf8(material.name));
    MaterialDensityCB->setCurrentIndex(-1);
  }

  void TakeDensity() {
    chosen_ = MaterialDensityCB->currentIndex();
    MaterialDensityValue->SetValue(ChosenDensity().value_or(0));
    ShowMaterial();
  }

  std::optional<double> ChosenDensity() const {
    const std::string name = MaterialDensityCB->itemText(chosen_).toStdString();
    const std::vector<MaterialDensity> materials = ReadDensities();
    const auto chosen = std::ranges::find_if(
        materials, [&](const MaterialDensity& one) { return SameName(one.name, name); });
    return chosen == materials.end() ? std::nullopt : std::optional(chosen->density);
  }

  // The list of materials may have changed, and another density may have been typed.
  void ShowMaterial() {
    if (chosen_ < 0) return;
    const auto shown = [](double density) { return FixedText(density, 2); };
    const auto density = ChosenDensity();
    const bool itsOwn = density && shown(*density) == shown(MaterialDensityValue->Value());
    Filling([&] { MaterialDensityCB->setCurrentIndex(itsOwn ? chosen_ : -1); });
  }

  double ShapesArea;  // square millimetres
  SheetMaterial material_;
  MassUnit massUnit_ = MassUnit::kGram;
  TextLabel *VolumeValueEdit, *AreaEdit, *MassEdit, *PriceEdit;
  UnitList* ecUnits;
  QComboBox* MaterialDensityCB;
  int chosen_ = -1;  // in that list, which shows it only beside its own density
  TZelkSpinEdit* MaterialDensityValue;
};

void StartVolumeCalculator(int) {
  if (const auto area = CalculateShapesArea()) OpenAnew<TCAD2018VolumeCalculatorFm>(*area);
}

}  // namespace costing
