// Other programs fill an open path as if it were closed, and many leave the paths that they fill
// open. Tools would take those for lines.
#pragma once

#include "curves/CurveEdit.h"

// Closes the paths of a filled curve. One with a gap that its outline shows stays open, and so does
// a single line.
inline void CloseFilledPaths(CurveData& curve, bool outlined) {
  for (int i = 0; i < std::ssize(curve.paths); ++i) {
    const std::vector<CurveNode>& nodes = curve.paths[static_cast<std::size_t>(i)].nodes;
    const bool isOneLine = nodes.size() == 2 && nodes.front().segment == VGSegmentType::Line;
    const bool meet = Distance(nodes.front().position, nodes.back().position) < kSameNode;
    if (!isOneLine && (meet || !outlined)) SetClosed(curve, i, true);
  }
  DropEmptyPaths(curve);  // Of a speck that was closed a single node is left.
}
