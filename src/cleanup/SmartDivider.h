// Splits compound curves into one shape for each outer contour, which keeps its holes.
#pragma once

#include "base/Progress.h"
#include "curves/CurveData.h"

namespace cleanup {

// The narrowest contour comes first, and holes that lie in no contour last, each by itself. An open
// path counts as a contour. Stopped work returns nothing.
std::vector<CurveData> DividedCurve(const CurveData& curve, Progress& progress);

// Replaces the selected shapes by their pieces, in an undo step of its own. Without `saveColors`
// the pieces are grey.
void SplitCompoundCurves(bool saveColors, Progress& progress);

}  // namespace cleanup
