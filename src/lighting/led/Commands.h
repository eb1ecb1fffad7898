// Finding, thinning and counting the LEDs that stand in the drawing. They are known by their names,
// and those inside a group are not seen.
#pragma once

#include <vector>

#include "lighting/led/Catalog.h"

namespace lighting {

// Where they find no LED, these leave the selection as it is.
void SelectAllLEDs();
void SelectSameLEDs();
void SelectLEDsUnderShapes(const TLedList& catalog, bool underOutline);

// Deletes the selected LEDs that come nearer than this to an earlier one.
void FixLEDIntersections(double distance);

struct TListData {
  int ID = -1;
  int Count = 0;
  double Price = 0;
  int ItemIndex = -1;  // The catalogue may have no such entry any more.
  double Power = 0;
};

// The selected LEDs, ascending by ID.
std::vector<TListData> CollectLEDCostList(const TLedList& catalog);

struct LEDTotals {
  int count = 0;
  double power = 0;
  double cost = 0;
};
LEDTotals TotalsOf(const std::vector<TListData>& rows, double markUpPercent);

}  // namespace lighting
