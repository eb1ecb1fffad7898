// Closing outlines. Files often leave them open by a gap that nobody sees or means, and a line
// across it would be a side with two corners.
#pragma once

#include "curves/CurveData.h"

// Whether a path is open and its ends lie nearer than 0.2 mm. In a tiny drawing, or on a thin
// strip, so short a side may be meant, so the gap must also be small beside the path's own width.
bool IsOpenByAHair(const CurvePath& path);

// Ends that lie so near become one node. A line closes a wider gap.
void CloseOutline(CurveData& curve, int path);
