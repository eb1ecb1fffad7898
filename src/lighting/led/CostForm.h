// What the selected LEDs draw and cost.
#pragma once

#include "lighting/led/Catalog.h"

namespace lighting {

void ShowLEDCost(const TLedList& catalog);

}  // namespace lighting
