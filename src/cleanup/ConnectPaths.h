// Joins the loose lines of a curve to long paths, so that each is cut in one go.
#pragma once

#include "base/Progress.h"
#include "curves/CurveData.h"

namespace cleanup {

// Ends meet when they lie nearer to each other than the tolerance, which is above 0. A path whose
// own ends meet is closed.
CurveData ConnectedPaths(const CurveData& curve, double tolerance, Progress& progress);

// Within each selected curve, which gives way to a new one. In an undo step of its own.
void ConnectOpenPaths(double tolerance, Progress& progress);

}  // namespace cleanup
