#include "bridge/HostState.h"
#include "cad/CurveDirection.h"
#include "cad/Launchers.h"
#include "ui/Form.h"

namespace cad {

class TCAD2019SetCurveDirectionFm : public TForm {
 public:
  TCAD2019SetCurveDirectionFm() : TForm("Change curve direction") {
    auto options = Group("Options");
    options.Choice(
        "OpenCurveMethod", "Open curve",
        {"do not change", "Left -> Right", "Right -> Left", "Top -> Bottom", "Bottom -> Top"},
        &settings_.open);
    options.Choice("ClosedCurveMethod", "Closed curve",
                   {"do not change", "clockwise", "counterclockwise"}, &settings_.closed);
    Buttons(OK.Named("Button2"), Cancel.Named("Button1"));
  }

  bool Confirm() override {
    SetCurveDirection(settings_);
    return true;
  }

 private:
  DirectionSettings settings_;
};

void RunSetCurveDirectionTool() {
  if (RequireSelection()) TCAD2019SetCurveDirectionFm().Run();
}

}  // namespace cad
