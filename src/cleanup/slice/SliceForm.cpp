#include "bridge/HostState.h"
#include "cleanup/slice/Slice.h"
#include "ui/Form.h"
#include "ui/WaitForm.h"

namespace cleanup {

void StartManualSlice();  // ManualSliceForm.cpp

class TSliceFm : public TForm {
 public:
  static constexpr int kManual = 3;  // the result of the window after this button

  TSliceFm() : TForm("Slice", {.saveOn = SaveOn::kOk}) {
    auto* method = Choice("Method", {.title = "Method"}, {"Table", "Guidelines"}, &slice_.method);
    auto options = Group("Options");
    options.Length("Overlap", "Overlap", &slice_.overlap, {0, 10000});
    auto* columns = options.Whole("CCount", "Column count", &slice_.columnCount, {1, 10000});
    auto* rows = options.Whole("RCount", "Row count", &slice_.rowCount, {1, 10000});
    options.Check("RemoveEdges", "Remove edges", &slice_.removeEdges);
    options.Units("ecUnits", {"mm", "M", "inch", "cm"}, 0);
    Action("Button3", "Manual", [this] { done(kManual); });
    Buttons(OK.Named("Button2"), Cancel.Named("Button1"));
    EnableWhen({columns, rows}, method, {0});
  }

  bool Confirm() override {
    return RunStoppable("Slice", [this](Progress& progress) { SliceSelection(slice_, progress); });
  }

 private:
  SliceSettings slice_;
};

void StartSlice(int) {
  if (!RequireSelection()) return;
  TSliceFm form;
  form.Run();
  if (form.result() == TSliceFm::kManual) StartManualSlice();
}

}  // namespace cleanup
