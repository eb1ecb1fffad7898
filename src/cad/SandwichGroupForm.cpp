#include "bridge/HostState.h"
#include "cad/Launchers.h"
#include "cad/SandwichGroup.h"
#include "ui/Form.h"
#include "ui/WaitForm.h"

namespace cad {

class TCAD2018SandwichGroupFm : public TForm {
 public:
  TCAD2018SandwichGroupFm() : TForm("Sandwich group", {.saveOn = SaveOn::kOk}) {
    auto parameters = Group("Parameters");
    parameters.Choice("Qual", "Approximation", {"High", "Draft (boxes)"}, &settings_.quality);
    parameters.Choice("GroupGB", "Method", {"Group", "Combine"}, &settings_.method);
    Buttons(OK);
  }

  bool Confirm() override {
    return RunStoppable("Sandwich group",
                        [this](Progress& progress) { SandwichGroup(settings_, progress); });
  }

 private:
  SandwichSettings settings_;
};

void RunSandwichGroup() {
  if (RequireSelection()) TCAD2018SandwichGroupFm().Run();
}

}  // namespace cad
