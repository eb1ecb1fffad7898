// The slow steps of the engine in their plain form, which looks at every cell and every pair again
// and again. Whatever is done for speed must give exactly what they give.
#pragma once

#include "centerline/engine/Run.h"

namespace centerline::plain {

Raster ThinRaster(const Raster& source, const Bounds& bounds);
void BuildLinkTree(Run& run);
void MergeJunctions(Run& run);
void MergeStraightSegments(Run& run);
void FitPolynomials(Run& run);

}  // namespace centerline::plain
