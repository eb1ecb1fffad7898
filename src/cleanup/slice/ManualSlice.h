// Cuts closed shapes along straight lines that the user draws.
#pragma once

#include "curves/CurveData.h"
#include "model/ShapesClass.h"

namespace cleanup {

// Each piece is one outer path, which runs clockwise, followed by its holes, which run against it.
using SlicePieces = std::vector<CurveData>;

struct SliceLine {
  TNodeSimple start, end;
};

SlicePieces SeparateOuterAndHoles(const TZelkShapes& shapes);

// In both cuts, a piece gives way to its first part, and the further parts go to the end of the
// list.

// Cuts exactly along the line. Returns false, and changes nothing, when the line ends in material,
// meets nothing, or passes through a node or a place where two outlines touch.
bool CutShapesAlongLine(SlicePieces& pieces, SliceLine line);

// The band reaches as far as the overlap to each side of the line. A negative overlap takes it out
// of the pieces that it crosses; with a positive one, the parts on both sides keep it.
void CutShapesByBand(SlicePieces& pieces, SliceLine line, double overlap);
TNodeSimpleArr MakeBandAroundLine(SliceLine line, double overlap);  // its four corners

// Writes the pieces beside the selection or in its place, as an undo step of its own.
void WritePieces(const SlicePieces& pieces, bool leaveOriginal);

}  // namespace cleanup
