#include "bridge/HostState.h"
#include "cleanup/DuplicateCurves.h"
#include "ui/Form.h"

namespace cleanup {

class TCurveDuplicates2018Fm : public TForm {
 public:
  TCurveDuplicates2018Fm() : TForm("Find duplicates") {
    auto options = Group("Options");
    options.Length("Tolerance", "Tolerance", &rule_.tolerance, {0.001, 1000});
    options.Check("Recursive", "Process each path separately", &rule_.eachPath);
    options.Units("ecUnits", {"mm", "inch", "cm"}, 3);
    Bar("ProgressBar1");
    ButtonOK = AddButton(OK);
    Buttons(Cancel);
  }

  bool Confirm() override {
    return RunBusy([this](Progress& progress) { FindDuplicates(rule_, progress); }, ButtonOK);
  }

 private:
  DuplicateRule rule_;
  QPushButton* ButtonOK;
};

void StartFindDuplicates(int) {
  if (!RequireSelection()) return;
  Guarded([] {
    CheckCurvesToCompare();
    TCurveDuplicates2018Fm().Run();
  });
}

}  // namespace cleanup
