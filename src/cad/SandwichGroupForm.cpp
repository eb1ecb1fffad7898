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
    bool stopped = false;
    RunInWaitForm({.title = "Sandwich group", .bar = true, .stop = "Stop"},
                  [&](Progress& progress) {
                    SandwichGroup(settings_, progress);
                    stopped = progress.Stopped();
                  });
    return !stopped;
  }

 private:
  SandwichSettings settings_;
};

void RunSandwichGroup() {
  if (RequireSelection()) TCAD2018SandwichGroupFm().Run();
}

}  // namespace cad
