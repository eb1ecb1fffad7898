// Other programs fill what a curve winds around, also where its paths overlap. Here the paths of
// one curve fill even-odd, and overlapping curves cover their union.
#pragma once

#include <cstdint>
#include <vector>

#include "curves/CurveData.h"

// Curves that together fill what the given one fills by winding. Most often it is one, unchanged;
// always so when the work, in segments to look at, is used up.
std::vector<CurveData> FilledByWinding(CurveData curve, std::int64_t& work);

// The area that a line from the centre sweeps along the segment; counter-clockwise is positive.
double AreaSweptBy(const Bezier& segment, TNodeSimple centre);
