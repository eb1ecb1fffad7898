// The buttons that start the ways of weeding. The window stays open beside the drawing.
#include "bridge/HostState.h"
#include "cutaids/weeding/AutoWeedingForm.h"
#include "cutaids/weeding/ClickWeeding.h"
#include "cutaids/weeding/Weeding.h"
#include "ui/Form.h"
#include "ui/PageClicks.h"
#include "ui/ToolIcon.h"
#include "ui/WaitForm.h"

namespace cutaids {

namespace {

struct ModeButton {
  const char* name;
  const char* caption;
  WeedingMode mode;
  const char* lines;  // of its picture, around a ring
};
// The rows make the buttons in this order. Two share the caption "Horizontal click": Button2
// leaves out the counters of letters, Button6 also draws in them.
constexpr ModeButton kModeButtons[] = {
    {"Button2", "Horizontal click", WeedingMode::kHorizontal, "M1 16h5M26 16h5"},
    {"Button3", "Vertical click", WeedingMode::kVertical, "M16 1v5M16 26v5"},
    {"Button4", "Between click", WeedingMode::kBetween, "M26 16h5"},
    {"Button5", "Inside click", WeedingMode::kInside, "M7 16h4M21 16h4"},
    {"Button6", "Horizontal click", WeedingMode::kThroughHoles, "M1 16h5M12 16h8M26 16h5"},
    {"Button7", "Cell click", WeedingMode::kCell, "M1 3h30M1 29h30M3 1v30M29 1v30"},
    {"Button8", "Horiz. grid click", WeedingMode::kHorizontalGrid,
     "M1 3h30M1 16h5M26 16h5M1 29h30"},
    {"Button9", "Vert. grid click", WeedingMode::kVerticalGrid, "M3 1v30M16 1v5M16 26v5M29 1v30"},
    {"Button10", "Grid click", WeedingMode::kGrid,
     "M1 3h30M1 16h5M26 16h5M1 29h30M3 1v30M16 1v5M16 26v5M29 1v30"},
};

// The quote that ends the path data is added before `more`, so `more` can bring further attributes
// and has to start with a space.
QIcon RingWith(const std::string& lines, const std::string& more = {}) {
  return Sketch(
      "<circle cx='16' cy='16' r='10'/><circle cx='16' cy='16' r='5'/><path class='new' d='" +
      lines + "'" + more + "/>");
}

}  // namespace

class TCleanMainFm : public TForm {
 public:
  TCleanMainFm() : TForm("Weeding lines", {.saveOn = SaveOn::kNever}) {
    Rows rows = Group("Search shapes");
    rows.Button("Button1", "Automatic weeding lines", ToolIcon(kWeedingTool), StartAutoWeeding);
    rows.Separator();
    for (const ModeButton& button : kModeButtons) {
      rows.Button(button.name, button.caption, RingWith(button.lines),
                  [=, this] { Weed(button.mode); });
    }
    rows.Separator();
    rows.Button("Button11", "Select weeding lines",
                RingWith("M2 2h28v28H2z", " stroke-dasharray='2 4'"), SelectWeedingLines);
    Buttons(Close);
  }

 private:
  void Weed(WeedingMode mode) {
    // Click modes run until Escape, so they get the hint; a rectangle ends by itself after one
    // good drag.
    if (TakesClicks(mode)) ShowEscapeHint();
    if (!RequireSelection()) return;
    WeedingArea area;
    // The area is worked out once, before the pointer is followed, with the mode that decides
    // about holes. The function fills a local by reference, so it has to be done when
    // RunInWaitForm returns.
    RunInWaitForm({}, [&](Progress&) { area = AreaOfSelection(mode); });
    WorkOnPage(*this,
               [&] { TakesClicks(mode) ? WeedByClicks(area, mode) : WeedByRectangle(area, mode); });
  }
};

// Tool number 6 in Tools.cpp. The sub-index has no use here, as the ways of weeding are buttons in
// the one window.
void StartWeedingLines(int) { OpenKept<TCleanMainFm>(); }

}  // namespace cutaids
