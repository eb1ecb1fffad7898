// The window of the DXF and HPGL export.
#include "bridge/HostState.h"
#include "output/export/DxfExport.h"
#include "output/export/DxfSimulationForm.h"
#include "ui/Form.h"

namespace output {

// The controls are given pointers into settings_, except for the unit, which Confirm fetches from
// its list. Confirm runs the export and keeps the model in written_, from which Simulate works
// once the window is done.
class TDXFFm : public TForm {
 public:
  TDXFFm() : TForm("DXF export") {
    constexpr Range kTolerance{0.001, 2, 0.001};
    Choice("CMDLanguage", {.title = "Commands"}, {"DXF (R11, R12)", "HPGL Advanced "},
           &settings_.DxfFormat);
    auto options = Group("Options", "GroupBox1");
    options.Choice("Aligning", "Origin", {"As in document", "Left-Bottom"}, &settings_.DxfOrigin);
    // Both buttons share one flag, and each stands for one of its two values.
    options.Radio("VLinesOnly", "POLYLINE (Lines only)", &settings_.DxfLinesOnly, true);
    options.Radio("VLinesArcs", "POLYLINE (Lines + ARCs)", &settings_.DxfLinesOnly, false);
    options.Length("TolARC", "ARC tolerance", &settings_.DxfArcTolerance, kTolerance);
    options.Length("TolLine", "POLYLINE tolerance", &settings_.DxfLineTolerance, kTolerance);
    options.Check("Simulation", "Show simulation", &settings_.DxfShowSimulation);
    ExpUnits = options.Add("ExpUnits", "Export units", new UnitList({"mm", "inch"}, 3));
    options.Check("LayerCB", "Divide by layer", &settings_.DxfByLayer);
    options.Check("ColorsCB", "Export with colors", &settings_.DxfWithColors);
    Bar("ProgressBar1");
    Buttons(OK.Named("Button2", "Export"));
    Button1 = AddButton(Cancel.Named("Button1"));
  }

  bool Confirm() override {
    // The entries of the list must keep the order of ExportUnit: index 0 is mm, 1 is inch.
    settings_.DxfUnit = static_cast<ExportUnit>(ExpUnits->currentIndex());
    const bool hpgl = settings_.DxfFormat == ExportFormat::kHpgl;
    const auto file = AskSave(
        "SaveDialog1", {.filter = hpgl ? "PLT files (*.plt)|*.plt" : "DXF files (*.dxf)|*.dxf",
                        .anyEnding = true,
                        .ending = hpgl ? ".plt" : ".dxf"});
    if (!file) return true;
    // The lambda uses the local file name and the next statement reads written_, so this call must
    // not return before the export has ended.
    RunBusy([&](Progress& progress) { written_ = ExportSelection(*file, settings_, progress); },
            Button1);
    return written_.has_value();
  }

  // Nothing is shown when no file was chosen or the export was stopped, since written_ is then
  // empty.
  void Simulate() const {
    if (written_ && settings_.DxfShowSimulation) ShowExportSimulation(*written_);
  }

 private:
  ExportSettings settings_;
  std::optional<TData> written_;
  UnitList* ExpUnits;
  QPushButton* Button1;
};

void StartDxfExport(int) {
  if (!RequireSelection()) return;
  TDXFFm form;
  form.Run();
  form.Simulate();
}

}  // namespace output
