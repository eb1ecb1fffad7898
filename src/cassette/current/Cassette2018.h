// The current cassette generator: from the parameters to the shapes of the flat pattern.
#pragma once

#include <string>

#include "cassette/current/CustomShape.h"
#include "cassette/methods/Pattern.h"

namespace cassette::current {

// What can't be made is left out and named in the pattern's refusals. When that is the blank
// itself, the pattern has no shapes. Only the custom method looks at `custom`.
Pattern BuildCassette(const CassetteParameters& parameters, CustomShape& custom);
Pattern BuildCassette(const CassetteParameters& parameters);

std::string PatternSizeCaption(const TRectDbl& box, Unit unit);  // "Shape size: 500 x 600 mm"
std::string FormatLegendNumber(double millimetres, Unit unit);

}  // namespace cassette::current
