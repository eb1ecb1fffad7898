#include "bridge/HostState.h"
#include "cleanup/ConnectPaths.h"
#include "ui/Form.h"

namespace cleanup {

class TConnectOpenedPaths2014Fm : public TForm {
 public:
  TConnectOpenedPaths2014Fm() : TForm("Connect open paths") {
    auto parameters = Group("Parameters");
    parameters.Length("Tolerance", "Tolerance", &tolerance_, {0, 100});
    parameters.Units("ecUnits", {"mm", "M", "inch", "cm"}, 2);
    Bar("ProgressBar1");
    Buttons(OK);
  }

  bool Confirm() override {
    if (tolerance_ == 0) Refuse("The tolerance must be above 0.");
    RunBusy([this](Progress& progress) { ConnectOpenPaths(tolerance_, progress); });
    return true;
  }

 private:
  double tolerance_ = 0.01;
};

void StartConnectOpenPaths(int) {
  if (RequireSelection()) TConnectOpenedPaths2014Fm().Run();
}

}  // namespace cleanup
