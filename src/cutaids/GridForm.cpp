#include "bridge/HostState.h"
#include "cutaids/Grid.h"
#include "ui/Form.h"

namespace cutaids {

class TGridFm : public TForm {
 public:
  TGridFm() : TForm("Create grid", {.saveOn = SaveOn::kOk}) {
    Length("GW", "Cell width", &grid_.cellWidth, {1, 10000});
    Length("GH", "Cell height", &grid_.cellHeight, {1, 10000});
    Whole("GC", "Column count", &grid_.columns, {1, 10000});
    Whole("GR", "Row count", &grid_.rows, {1, 10000});
    Length("GOverCut", "Overcut size", &grid_.overcut, {0, 1000});
    Units("egUnits", {"mm", "M", "inch", "cm"}, 2);
    Buttons(OK, Cancel);
  }

  bool Confirm() override {
    CreateGrid(grid_);
    return true;
  }

 private:
  CellGrid grid_;
};

void StartCreateGrid(int) {
  if (RequireDocument()) TGridFm().Run();
}

}  // namespace cutaids
