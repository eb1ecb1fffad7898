#include "bridge/HostState.h"
#include "cad/CenterOfMass.h"
#include "cad/Launchers.h"
#include "ui/Form.h"

namespace cad {

class TZIZ2023CenterOfMassFm : public TForm {
 public:
  TZIZ2023CenterOfMassFm() : TForm("Center of mass") {
    auto options = Group("Options");
    options.Choice("Approximation_CB", "Tolerance", {"High", "Middle", "Low", "Bitmap"},
                   &settings_.method);
    options.Check("CenterOfSelectionCB", "Center of mass of selected shapes", &settings_.together);
    auto marker = options.Row("Shape");
    marker.Choice("MarkerCB", "", {"Circle", "Cross"}, &settings_.marker);
    marker.Length("MarkerSize", {}, &settings_.markerSize, {0.1, 1000});
    marker.Units("ecUnits", {"mm", "M", "inch", "cm"}, 2);
    Bar("ProgressBar1");
    AddButton(OK.Named("Button3"));
    cancel_ = AddButton(Cancel.Named("Button1"));
  }

  bool Confirm() override {
    bool done = false;
    const auto work = [&](Progress& progress) { done = MarkCenterOfMass(settings_, progress); };
    return RunBusy(work, cancel_) && done;
  }

 private:
  CenterOfMassSettings settings_;
  QPushButton* cancel_;
};

void StartCenterOfMass() {
  if (RequireSelection()) TZIZ2023CenterOfMassFm().Run();
}

}  // namespace cad
