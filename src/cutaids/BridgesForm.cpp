// The window of the bridges. It stays open beside the drawing.
#include "cutaids/Bridges.h"
#include "ui/Form.h"
#include "ui/PageClicks.h"

namespace cutaids {

class TBridgeFm : public TForm {
 public:
  TBridgeFm() : TForm("Create links", {.keepsPlace = true}) {
    constexpr double kMost = 1000000;
    Rows bridge = Group("Bridge parameters");
    bridge.Length("B1", "Length", &bridges_.BridgeLength, {0.2, kMost});
    bridge.Length("B2", "Stroke length", &bridges_.StrokeLength, {0.1, kMost});
    bridge.Length("B3", "Between strokes", &bridges_.StrokeGap, {0.1, kMost});
    bridge.Check("Swap", "Swap strokes", &bridges_.SwapStrokes);

    Rows placing = Group("Automatic placing");
    placing.Length("ABLen", "Process paths with length more than", &bridges_.MinPathLength,
                   {0, kMost});
    Rows distanceRow = placing.Row();
    auto* byDistance = distanceRow.Check("Method1", "Distance between bridges", true);
    auto* distance = distanceRow.Length("ABDist", {}, &bridges_.BridgeDistance, {0.01, kMost});
    auto* distribute = placing.Check("FDistribute", "Distribute", &bridges_.DistributeBridges);
    Rows countRow = placing.Row();
    auto* byCount = countRow.Check("Method2", "Bridge count", &bridges_.ByCount);
    auto* count = countRow.Whole("ABCount", {}, &bridges_.BridgeCount, {1, kMost});
    Exclusive(byDistance, byCount);
    EnableWhen({distance, distribute}, byDistance);
    EnableWhen(count, byCount);

    Group("Options").Units("NUnits", {"mm", "inch", "cm"}, 2);
    Action("ButtonManual", "Manual", [this] {
      ShowEscapeHint("Bridges", MessageKind::kError);
      WorkOnPage(
          *this, [this] { CreateBridgesManual(bridges_); }, WindowMeanwhile::kHidden);
    });
    Action("ButtonAuto", "Auto", [this] { CreateBridgesAuto(bridges_); });
  }

 private:
  TBridgeSettings bridges_;
};

void StartBridgesPanel(int) { OpenSingle<TBridgeFm>(); }

}  // namespace cutaids
