// The face of a letter whose side wall is bent with a radius.
#pragma once

#include "letters/strips/StripRuns.h"

namespace letters {

enum class FaceRule {
  kMarkedNodes,  // Bend nodes are rounded, and the contour has square corners.
  kEveryCorner   // All that turns by more than THAngle is rounded, and so is the contour.
};

// Draws every closed outline with its bends rounded, and a red contour along the inner side of the
// strip, in one undo step. The contours of each shape form a group, and these groups another one.
void CreateEdgeRollFace(const TZelkShapes& shapes, const TEdgeRollThicknessParameters& parameters,
                        FaceRule rule);

}  // namespace letters
