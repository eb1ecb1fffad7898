// Cutting areas and lines with areas. Segments that were not cut come back bit for bit; new nodes
// on a straight edge lie exactly on it. Inside one curve the paths fill even-odd; several curves
// cover their union. An empty result is a curve without paths.
#pragma once

#include <span>

#include "curves/CurveData.h"

CurveData Trimmed(const CurveData& subject, std::span<const CurveData* const> cutters);
CurveData Intersected(const CurveData& subject, std::span<const CurveData* const> areas);
CurveData Welded(std::span<const CurveData* const> areas);
