// Breaks a path at many places in one pass.
#pragma once

#include "curves/CurveMeasure.h"

namespace cleanup {

// Returns the open pieces in the order of the path; the piece of a closed path that runs through
// its first node comes last. Places nearer than kSameNode to a node, or to each other, are one.
// Without a place the path comes back as it is.
CurveData BrokenAt(const CurvePath& path, std::vector<PathPlace> places);

// Continues the curve's last path, which ends where the other one starts, along all its segments.
void ContinueAlong(CurveData& curve, const CurvePath& other);

}  // namespace cleanup
