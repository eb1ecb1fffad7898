// Weeding lines where the user clicks or drags: straight across the selection, less what lies in
// its shapes.
#pragma once

#include "curves/CurveData.h"

namespace cutaids {

enum class WeedingMode {
  // One line for each click, until Escape.
  kHorizontal,
  kVertical,
  kBetween,       // only the piece under the click
  kInside,        // what lies in the shapes
  kThroughHoles,  // also in the counters of letters
  // One dragged rectangle.
  kCell,
  kHorizontalGrid,
  kVerticalGrid,
  kGrid,
};
inline bool TakesClicks(WeedingMode mode) { return mode < WeedingMode::kCell; }

struct WeedingArea {
  CurveData covered;  // by the selected shapes
  TRectDbl box;
};

// Refuses a selection that holds anything but curves.
WeedingArea AreaOfSelection(WeedingMode mode);

// All lines of one run are one undo step. Afterwards nothing is selected.
void WeedByClicks(const WeedingArea& area, WeedingMode mode);
void WeedByRectangle(const WeedingArea& area, WeedingMode mode);

}  // namespace cutaids
