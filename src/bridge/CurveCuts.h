// Cutting a curve of the drawing at points. Points and margins are in the document's unit; a margin
// of -1 means as near as a click has to be. A point that misses the curve is passed over.
#pragma once

#include <span>

#include "host/IVGCurve.h"

// Breaks the path at each point, in the given order. A closed path opens at its first cut.
void CutAt(const IVGCurve& curve, std::span<const TNodeSimple> points, double margin);

// Takes out the whole segment under the point, from node to node. False when there is none.
bool RemoveSegmentAt(const IVGCurve& curve, TNodeSimple point, double margin);
