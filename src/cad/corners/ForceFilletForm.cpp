#include "bridge/HostState.h"
#include "cad/Launchers.h"
#include "cad/corners/ForceFillet.h"
#include "ui/Form.h"
#include "ui/Text.h"

namespace cad {

class TRER2014ForceFilletFm : public TForm {
 public:
  TRER2014ForceFilletFm() : TForm("CAD tools") {
    auto parameters = Group("Parameters");
    parameters.Length("Radius", "Corner radius", &settings_.radius, {0, 100});
    parameters.Check("EachPath", "Process each path separately", &settings_.eachPath);
    parameters.Units("ecUnits", {"mm", "M", "inch", "cm"}, 2);
    const QStringList warning{
        Translated("Note: be careful when using this function!"),
        Translated("It is based on CorelDRAW contour effect, which has bugs."),
        Translated(texts::kCheckResult)};
    Add("Memo1", {}, new QLabel(warning.join('\n')));
    Bar("ProgressBar1");
    ButtonOK = AddButton(OK);
  }

  bool Confirm() override {
    return RunBusy([this](Progress& progress) { ForceFillet(settings_, progress); }, ButtonOK);
  }

 private:
  ForceFilletSettings settings_;
  QPushButton* ButtonOK;
};

void RunForceFilletTool() {
  if (RequireSelection()) TRER2014ForceFilletFm().Run();
}

}  // namespace cad
