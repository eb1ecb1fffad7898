// The commands of the CAD window that have no window of their own. Each tells the user what is
// missing in the selection, and makes one undo step.
#pragma once

namespace cad {

// Division.cpp cuts the selected path by a length or a count that the user types.
void CadCutFromCurve();
void CadBreakToEqualParts();

// Extraction.cpp takes from the selected curve what the user clicks.
void CadDeleteSegment();
void CadExtractSegment();
void CadDuplicatePath();
void CadDeletePath();
void CadExtractPath();

// Paths.cpp works on all paths of the selected curves.
void CadShowHoles();
void CadChangeDirection();
void CadBreakApart();
void MakeFirstPoint();

// Constructions.cpp draws a helping line at the selected nodes.
void CadMakeTangent();
void CadMakePerpendicular();
void CadMakeBisector();
void CadConnectTwoNodes();

// Transforms.cpp turns, mirrors and projects the selection as a whole.
void CadRotateByPickedAngle();
void CadMirror();
void IsometricLeft();
void IsometricTop();
void IsometricRight();

}  // namespace cad
