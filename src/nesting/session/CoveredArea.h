// How much of its sheet a shape covers.
#pragma once

#include "model/ShapesClass.h"

namespace nesting {

// Holes count against it. Lines in another colour than the outline round them are folded or
// engraved, and so are no holes. The directions of the shape must be fixed.
double CoveredArea(const TZelkOneShape& shape);

}  // namespace nesting
