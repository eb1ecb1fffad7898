// Outlines at a distance around or inside an area, as few smooth cubics and straight lines.
#pragma once

#include <limits>
#include <vector>

#include "curves/Affine.h"
#include "curves/CurveData.h"

// Returns one curve for each step, the nearest first. There are fewer when the area is used up.
std::vector<CurveData> ContoursOf(const CurveData& area, VGSide side, double offset,
                                  VGCorner corner, int steps = 1);
// One step alone. The result has no path when the area is used up.
CurveData ContourOf(const CurveData& area, VGSide side, double offset, VGCorner corner);

// How long the tip of a corner may be, in widths of the line. A longer one is bevelled.
struct MitreLimit {
  double length = std::numeric_limits<double>::infinity();
  Affine look = {};  // Corners count as sharp as they are once this has stretched the line.
};
// The area that a stroke covers.
CurveData StrokeArea(const CurveData& line, double width, VGCap cap, VGJoin join,
                     const MitreLimit& limit = {});
