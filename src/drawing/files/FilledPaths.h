// Other programs fill an open path as if it were closed, and many leave the paths that they fill
// open. Tools would take those for lines.
#pragma once

#include "curves/Closing.h"
#include "curves/CurveEdit.h"

// Closes the paths of a filled curve. One with a gap that its outline shows stays open, and so does
// a single line.
inline void CloseFilledPaths(CurveData& curve, bool outlined) {
  for (int i = 0; i < std::ssize(curve.paths); ++i) {
    const CurvePath& path = curve.paths[static_cast<std::size_t>(i)];
    if (!IsOneLine(path) && (!outlined || IsOpenByAHair(path))) CloseOutline(curve, i);
  }
  // Nothing is seen of a speck, which is too small to be closed.
  std::erase_if(curve.paths, [](const CurvePath& path) {
    return !path.closed && path.nodes.front().position == path.nodes.back().position;
  });
}

// Closes the paths of a curve without a fill that end where they began.
inline void CloseOutlinesThatMeet(CurveData& curve) {
  for (int i = 0; i < std::ssize(curve.paths); ++i) {
    if (EndsWhereItBegan(curve.paths[static_cast<std::size_t>(i)])) CloseOutline(curve, i);
  }
}

// The path of a whole disc may run on from its end to its middle, and back.
inline void RemoveSlit(CurveData& disc) {
  if (disc.paths.size() != 1 || disc.paths[0].nodes.size() < 4) return;
  CurveData edge = disc;
  CurvePath& path = edge.paths[0];
  path.nodes.pop_back();
  path.closed = false;
  if (!IsOpenByAHair(path)) return;
  CloseOutline(edge, 0);
  disc = std::move(edge);
}
