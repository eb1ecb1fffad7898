// Closing outlines. Files often leave them open by a gap that nobody sees or means, and a line
// across it would be a side with two corners.
#pragma once

#include "curves/IndexedPath.h"

// Returns the diameter of a circle, the side of a square, twice the width of a long strip.
double WidthOf(const CurvePath& path);

// Whether an open path is a single straight line, which encloses nothing when it is closed.
bool IsOneLine(const CurvePath& path);

// Whether a path is open and its ends lie nearer than 0.2 mm. In a tiny drawing, or on a thin
// strip, so short a side may be meant, so the gap must also be small beside the path's own width.
bool IsOpenByAHair(const CurvePath& path);

// Whether a path is open though it ends where it began, as CAD programs write outlines. Rounded
// numbers leave a gap of some hundredths of a millimetre, which no cut is narrow enough to spare.
bool EndsWhereItBegan(const CurvePath& path);

// Whether the path only runs there and back, so that it is a line even when it is closed. Between
// the two ways there may be a hair.
bool EnclosesNothing(const IndexedPath& path, double hair = 0.0001);

// Ends that lie so near become one node. A line closes a wider gap.
void CloseOutline(CurveData& curve, int path);
