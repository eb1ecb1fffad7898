// The silhouette of a solid whose front is a flat area: all that the area passes over on its way to
// the solid's back. Open paths give the band that they pass over.
#pragma once

#include "curves/CurveData.h"

// The back is the front moved by `way`.
CurveData ExtrudedInParallel(const CurveData& front, TNodeSimple way);

// The back is the front shrunk towards the vanishing point, by `depth` (0 to below 1) of the way.
CurveData ExtrudedInPerspective(const CurveData& front, TNodeSimple vanishingPoint, double depth);
