// Other programs fill what a curve winds around, also where its paths overlap. Here the paths of
// one curve fill even-odd, and overlapping curves cover their union.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "curves/CurveData.h"

// Returns curves that together fill what the given one fills by winding; most often that is the
// curve itself. Only where its whole paths can't show the area, this takes the clipper, and one
// curve comes back. `work` is a budget of segments to look at. Once it is used up, the curve comes
// back unchanged.
std::vector<CurveData> FilledByWinding(CurveData curve, std::int64_t& work);

// Whether some paths of a curve cross others, and run on through what is filled by winding.
bool RunsThroughItsFill(const CurveData& curve, std::int64_t& work);

// Whether a curve fills even-odd what it fills by winding. With no `work` left, the answer is yes.
bool FillsWoundArea(const CurveData& curve, std::int64_t work);

// Whether paths of a curve lie in each other, cross themselves, or cross others that turn the same
// way: where they turn opposite ways, winding leaves the same holes. Loops that are small beside
// their segments may be missed. Once `work` is used up, the answer is yes.
bool HasHolesOrCrossings(const CurveData& curve, std::int64_t& work);

// Whether all paths are closed and turn the same way, so that winding fills the holes among them.
bool TurnAlike(const CurveData& curve);

// Tells of each path whether it is a hole when the curve is filled even-odd.
std::vector<bool> HolesOf(const CurveData& curve, std::int64_t& work);
// Reverses either these holes or, with `areHoles` off, all other paths.
void ReversePaths(CurveData& curve, const std::vector<bool>& holes, bool areHoles);

// The area that a curve fills by winding, however its paths cross. This takes the clipper.
CurveData AreaByWinding(const CurveData& curve);

// The same area, if one of the closed paths crosses itself and runs twice round a part of it.
// Nothing is returned for any other curve, or once `work` is used up.
std::optional<CurveData> WithoutSelfOverlaps(const CurveData& curve, std::int64_t& work);

// The area that a line from the centre sweeps along the segment; counter-clockwise is positive.
double AreaSweptBy(const Bezier& segment, TNodeSimple centre);
