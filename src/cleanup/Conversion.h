// The conversion to curves with which most clean-up tools begin, inside their own job.
#pragma once

#include "host/IVGShape.h"

namespace cleanup {

// Returns how many shapes were converted. A failure ends the work.
int ConvertSelection();

// Converts the selection, takes all its groups apart, and returns the shapes in its order.
IVGShapeRange ConvertAndUngroupSelection();

// Ends the work with the advice to convert the shapes by hand.
[[noreturn]] void RefuseUnconverted();

void WarnOfConversion(int converted);  // It says nothing for 0.

}  // namespace cleanup
