// Outlines at a distance around or inside an area, as few smooth cubics and straight lines.
#pragma once

#include <vector>

#include "curves/CurveData.h"

// Returns one curve for each step, the nearest first. There are fewer when the area is used up.
std::vector<CurveData> ContoursOf(const CurveData& area, VGSide side, double offset,
                                  VGCorner corner, int steps = 1);
// One step alone. The result has no path when the area is used up.
CurveData ContourOf(const CurveData& area, VGSide side, double offset, VGCorner corner);

// The area that a stroke covers.
CurveData StrokeArea(const CurveData& line, double width, VGCap cap, VGJoin join);
