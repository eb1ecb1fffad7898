#include "bridge/HostState.h"
#include "cad/Launchers.h"
#include "cad/PageCombiner.h"
#include "ui/Form.h"

namespace cad {

class TZIZ2023PageCombinerFm : public TForm {
 public:
  TZIZ2023PageCombinerFm() : TForm("Page combiner") {
    auto parameters = Group("Parameters");
    parameters.Check("GroupLayers", "Group layers", &settings_.groupLayers);
    parameters.Check("DistributeLayers", "Distribute", &settings_.distribute);
    parameters.Check("DeletePages", "Delete empty pages", &settings_.deletePages);
    Buttons(OK);
  }

  bool Confirm() override {
    CombinePages(settings_);
    return true;
  }

 private:
  PageCombinerSettings settings_;
};

void StartCombinePages() {
  if (RequireDocument()) TZIZ2023PageCombinerFm().Run();
}

}  // namespace cad
