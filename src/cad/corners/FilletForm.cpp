/*
 * Asks for the radius and method of a fillet and runs FilletSelection on OK. The controls are
 * bound to settings_, and Confirm adds two values from the settings file just before the run.
 */
#include "cad/Launchers.h"
#include "cad/corners/Fillet.h"
#include "ui/Form.h"
#include "ui/Settings.h"

namespace cad {

class TFillet2014Fm : public TForm {
 public:
  TFillet2014Fm() : TForm("Fillet curve", {.saveOn = SaveOn::kOk}) {
    auto fillet = Group("Fillet");
    fillet.Length("nnTubeRoundD", "Fillet radius", &settings_.radius, {0.1, 50});
    // The options must keep the order of FilletMethod.
    fillet.Choice("nnTubeRoundV", "Method",
                  {"All corners", "Inside only (Enroute)", "Outside only (Enroute)",
                   "Inside only (Zelk)", "Outside only (Zelk)"},
                  &settings_.method);
    fillet.Check("nnTubeRoundForce", "Force", &settings_.force);
    fillet.Units("efUnits", {"mm", "M", "inch", "cm"}, 2);
    Buttons(OK);
  }

  // Two settings have no control: they are changed in the file, by hand.
  bool Confirm() override {
    const std::string file = SettingsFileOf(*this);
    // Values from 166 to 180 act alike, because the fillet code takes no threshold below 0.26
    // radians, about 15°.
    settings_.threshAngle = ReadSetting(file, "Form", "nnThreshAngle", settings_.threshAngle);
    settings_.factor = ReadSetting(file, "Form", "nnTubeRoundFactor", settings_.factor);
    FilletSelection(settings_);
    return true;
  }

 private:
  FilletSettings settings_;
};

void StartFilletCurve() { TFillet2014Fm().Run(); }

}  // namespace cad
