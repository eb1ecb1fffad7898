#include "bridge/HostState.h"
#include "cad/Dimensions.h"
#include "cad/Launchers.h"
#include "ui/Form.h"
#include "ui/WaitForm.h"

namespace cad {

class TCAD2018CreateDimentionsFm : public TForm {
 public:
  TCAD2018CreateDimentionsFm() : TForm("Create dimensions") {
    auto options = Group("Options");
    options.Choice("DPosition", "Dimension position", {"Outside", "Inside"}, &settings_.side);
    options.Choice("DProcess", "Process each", {"Selection", "Group", "Shape", "Path"},
                   &settings_.scope);
    options.Choice("ecUnits", "Units", {"mm", "M", "inch"}, &settings_.unit);
    Buttons(OK.Named("Button2"), Cancel.Named("Button1"));
  }

  bool Confirm() override {
    return RunStoppable("Create dimensions",
                        [this](Progress& progress) { CreateDimensions(settings_, progress); });
  }

 private:
  DimensionSettings settings_;
};

void RunCreateDimensionsTool() {
  if (RequireSelection()) TCAD2018CreateDimentionsFm().Run();
}

}  // namespace cad
