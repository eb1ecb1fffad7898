// The side walls of letters as strips of thick material: rectangles to cut, bend zones to mill, and
// on every piece a picture of its letter.
#pragma once

#include "base/Progress.h"
#include "letters/strips/EdgeRoll.h"
#include "letters/strips/StripRuns.h"

namespace letters {

// Each path gets a row below the letters, the first one the lowest. With `splitAtBends` every bend
// ends a strip. When it is stopped it throws WorkStopped.
EdgeRollResult RunEdgeRollWithThickness(const TZelkShapes& shapes,
                                        const TEdgeRollThicknessParameters& parameters,
                                        bool splitAtBends = false, Progress progress = {});

}  // namespace letters
