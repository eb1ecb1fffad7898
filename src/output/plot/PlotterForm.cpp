#include "output/plot/PlotterForm.h"

#include "host/IVGDocument.h"
#include "output/plot/Parameters.h"
#include "ui/Form.h"
#include "ui/RowTable.h"
#include "ui/Text.h"

namespace output {

namespace {

class TPlotAdvFm : public TForm {
 public:
  TPlotAdvFm(std::string plotter, const LengthUnit& unit)
      : TForm("Cut/plot", {.saveOn = SaveOn::kNever}), plotter_(std::move(plotter)) {
    // This window knows no centimetres.
    const LengthUnit& shown = unit.name == "cm" ? *FindUnit("mm") : unit;
    if (settings_.ScaleFactorLock) settings_.ScaleFactorY = settings_.ScaleFactorX;
    QTabWidget* pages = Pages("PageControl1");
    PlotterPage(Page(pages, "Plotter parameters", "PCPlotter"), shown);
    CommandsPage(Page(pages, "HPGL commands", "PCHPGL"));
    ModelsPage(Page(pages, "Manufacturers", "PCManufList"));
    Buttons(OK.Named("Button2"), Cancel.Named("Button1"));
    SetFormUnits(*this, shown, shown.name == "inch" ? 0 : 1);
  }

  bool Confirm() override {
    SavePlotter(plotter_, settings_);
    return true;
  }

 private:
  void PlotterPage(Rows page, const LengthUnit& unit) {
    page.Group("Knife options")
        .Number("KnifeOffset", "Knife offset, mm", &settings_.KnifeOffset,
                {0, kMostKnifeOffset, 0.05});

    Rows plotter = page.Group("Plotter parameters");
    MediaRows(plotter, unit);
    ScaleRows(plotter);
    plotter.Check("RotateAxis", "Rotate axis", &settings_.RotateAxis);
    QComboBox* sender = plotter.Choice("UseZELKCOM", "Use ZelkCom",
                                       {"No", "ZelkCOM 1.0 (stable, no contour-cutting)",
                                        "ZelkCOM 2.0 (new, with contour-cutting)"},
                                       &settings_.UseZELKCOM);
    plotter.Length("RollDownStep", "Roll Down step", &settings_.RollDownStep, {0, 3000});
    On({sizes_, sender}, [this] { TakePageSize(); });

    Rows laser = page.Group("Laser pointer");
    laser.Number("CarDX", "Carriage DX, mm", &settings_.CarriageDX, {-100, 100});
    laser.Number("CarDY", "Carriage DY, mm", &settings_.CarriageDY, {-100, 100});
  }

  void MediaRows(Rows& plotter, const LengthUnit& unit) {
    Rows size = plotter.Row();
    sizes_ = size.Choice("PageSizesCB", "Material size", {"Custom"});
    for (const VGPageSize& page : pageSizes_) sizes_->addItem(FromUtf8(page.name));
    size.Note(unit.name);
    plotter.Length("MediaWidth", "Width", &settings_.MediaWidth, {10, 3000});
    Rows length = plotter.Row();
    length.Length("MediaHeight", "Length", &settings_.MediaHeight, {10, 25000});
    length.Check("MediaHeightAuto", "Auto", &settings_.MediaHeightAuto);
  }

  void ScaleRows(Rows& plotter) {
    constexpr Range kPercent{kLeastScaleFactor, kMostScaleFactor, 0.1};
    Rows scale = plotter.Row("Scale compensation");
    auto* x = scale.Number("ScaleFactorX", "DX", &settings_.ScaleFactorX, kPercent);
    auto* y = scale.Number("ScaleFactorY", "DY", &settings_.ScaleFactorY, kPercent);
    auto* lock = scale.Check("ScaleFactorLock", "Lock", &settings_.ScaleFactorLock);
    const auto follow = [this](TZelkSpinEdit* follower, const TZelkSpinEdit* leader) {
      if (settings_.ScaleFactorLock) Filling([=] { follower->SetValue(leader->Value()); });
    };
    On({x, lock}, [=] { follow(y, x); });
    On(y, [=] { follow(x, y); });
  }

  void CommandsPage(Rows page) {
    Rows words = page.Group("HPGL commands");
    words.Text("HPGLIN", "Initialization", &settings_.HPGL.IN_);
    words.Text("HPGLPU", "Carriage up", &settings_.HPGL.PU);
    words.Text("HPGLPD", "Carriage down", &settings_.HPGL.PD);
    words.Text("HPGLTERM", "Terminator", &settings_.HPGL.TERM);
    words.Text("HPGLDEV", "Divider", &settings_.HPGL.DEV);
    words.Text("HPGLEND", "File end", &settings_.HPGL.END_);
    words.Check("OneComandPerCurve", "One command per curve", &settings_.OneComandPerCurve);
    words.Check("WriteEndOnRollDown", "Write \"end file\" when roll down",
                &settings_.WriteEndOnRollDown);
  }

  void ModelsPage(Rows page) {
    auto* list = page.Fill("HPGLMANUFLIST", new RowTable(*this));
    list->Show(models_, [](const std::string& model) -> TableRow { return {{model}}; });
    list->OnSelect = [this](int row) {
      ReadPlotterModel(models_[row], settings_);
      ShowVariables();
    };
  }

  void TakePageSize() {
    if (sizes_->currentIndex() < 1) return;
    const VGPageSize& page = pageSizes_[sizes_->currentIndex() - 1];
    settings_.MediaWidth = page.width;
    settings_.MediaHeight = page.height;
    ShowVariables();
  }

  std::string plotter_;
  PlotterSettings settings_ = ReadPlotter(plotter_);
  std::vector<std::string> models_ = ReadIniSections(kModelsFile);
  std::vector<VGPageSize> pageSizes_ = IVGApplication().PageSizes();
  QComboBox* sizes_ = nullptr;
};

}  // namespace

bool EditPlotter(const std::string& plotter, const LengthUnit& unit) {
  return TPlotAdvFm(plotter, unit).Run();
}

}  // namespace output
