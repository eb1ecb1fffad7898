// Shows a placement without drawing it.
#pragma once

#include "lighting/led/Placement.h"

namespace lighting {

void ShowLEDPreview(const TOneLEDArr& placed, double diameter, const TZelkShapes& letters);

}  // namespace lighting
