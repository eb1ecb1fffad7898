// Dividing lines of neon into tubes that can be made, and where their supports stand. Every cut is
// measured on the undivided line, so errors don't add up from tube to tube.
#pragma once

#include <vector>

#include "curves/CurveData.h"
#include "lighting/neon/Tubes.h"

namespace lighting {

// A line too short for two tubes and their gap stays whole. The tail of an open line is dropped
// when it is shorter than the minimum; the last tube of a closed line takes what is left.
CurveData DivideNeonTube(const CurveData& tube, const TNeonParameters& neon);

// The gap starts `along` the path with this index, counted from 0. Where no tube of the minimum
// length would follow it, nothing changes.
CurveData DivideNeonTube(const CurveData& tube, int path, double along,
                         const TNeonParameters& neon);

// The supports are `distance` apart, and both ends of the path overhang equally.
TNodeSimpleArr SupportsAlong(const CurvePath& path, double distance);

}  // namespace lighting
