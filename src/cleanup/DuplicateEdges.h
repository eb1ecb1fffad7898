// Takes out the edges that run over other edges, so that the machine cuts nothing twice.
#pragma once

#include "base/Progress.h"
#include "curves/CurveData.h"

namespace cleanup {

struct EdgeRule {
  double tolerance = 0.01;  // above the gaps that nesting without a distance leaves
  bool leaveOriginal = true;
};

// Of two paths, the later one loses what both have. Lines may overlap in part; a cubic goes only
// when it repeats another one whole. Returns for each curve whether it has changed; it may then be
// left without a path.
std::vector<bool> ProcessDuplicatedEdges(std::vector<CurveData>& curves, double tolerance,
                                         Progress& progress);

// The shape selected first keeps its edges. The work is an undo step of its own.
void RemoveDuplicateEdges(const EdgeRule& rule, Progress& progress);

}  // namespace cleanup
