// The geometry of the corner features. Outer contours must run clockwise and holes the other way,
// so that the material always lies on the right.
#pragma once

#include <vector>

#include "cad/corners/CornerFeatures.h"
#include "curves/CurveData.h"
#include "model/ShapesClass.h"

namespace cad {

// Adds a lead-in and a lead-out at the start of a closed path.
TZelkOnePath WithLeads(const TZelkOnePath& path, const CornerFeatureSettings& settings);

// Adds a loop at each outer corner. Open loops part the path into pieces.
std::vector<TZelkOnePath> WithLoops(const TZelkOnePath& path,
                                    const CornerFeatureSettings& settings);

// The circles or slots that are to be cut out at the inner corners.
std::vector<CurveData> CutOutsOf(const TZelkOnePath& path, const CornerFeatureSettings& settings);

// The ids of the nodes that the chosen one of the two fillet features is to round.
std::vector<std::uint32_t> NodesToFillet(const CurveData& curve,
                                         const CornerFeatureSettings& settings);

}  // namespace cad
