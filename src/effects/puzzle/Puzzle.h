// Draws a jigsaw puzzle: all its cut lines as one curve, or one closed curve for each piece.
#pragma once

#include "base/Progress.h"
#include "effects/puzzle/CutLines.h"

namespace effects {

// The puzzle is one undo step. When it can't be separated, the user is told and gets the cut lines.
// A stopped job leaves nothing.
void BuildPuzzle(const PuzzleSettings& puzzle, Progress& progress);

}  // namespace effects
