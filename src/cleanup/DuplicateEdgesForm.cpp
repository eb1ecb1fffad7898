#include "bridge/HostState.h"
#include "cleanup/DuplicateEdges.h"
#include "ui/Form.h"

namespace cleanup {

class TRemoveDuplicatedEdges2Fm : public TForm {
 public:
  TRemoveDuplicatedEdges2Fm() : TForm("Remove duplicate edges") {
    auto parameters = Group("Parameters");
    parameters.Length("Tolerance", "Tolerance", &rule_.tolerance, {0.001, 10});
    parameters.Check("FLeaveOriginal", "Leave original", &rule_.leaveOriginal);
    parameters.Units("ecUnits", {"mm", "M", "inch", "cm"}, 3);
    Bar("ProgressBar1");
    ButtonOK = AddButton(OK.Named("ButtonOK", "Apply"));
  }

  bool Confirm() override {
    return RunBusy([this](Progress& progress) { RemoveDuplicateEdges(rule_, progress); }, ButtonOK);
  }

 private:
  EdgeRule rule_;
  QPushButton* ButtonOK;
};

void StartRemoveDuplicateEdges(int) {
  if (RequireSelection()) TRemoveDuplicatedEdges2Fm().Run();
}

}  // namespace cleanup
