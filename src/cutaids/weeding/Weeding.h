// Weeding lines are cuts through the waste of a film, so that it comes away in pieces. However they
// were made, they are red and bear one name.
#pragma once

#include "host/IVGShape.h"

namespace cutaids {

inline constexpr int kWeedingTool = 6;

void MarkAsWeedingLine(const IVGShape& shape);

// Leaves only the weeding lines selected. A selection without any stays as it is.
void SelectWeedingLines();

}  // namespace cutaids
