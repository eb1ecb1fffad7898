// Separates a puzzle: breaks its cut lines where they cross, and joins four edges to each piece.
#pragma once

#include <optional>

#include "base/Progress.h"
#include "effects/puzzle/CutLines.h"

namespace effects {

// Edge n of a line lies between its crossings with the lines n and n + 1 of the other kind.
struct PuzzleEdges {
  std::vector<std::vector<CutLine>> vertical, horizontal;
};

inline constexpr double kBreakingShare = 0.5;  // of the bar; drawing the pieces takes the rest

// There are none when two lines cross more than once, or when the work is stopped.
std::optional<PuzzleEdges> BreakAtCrossings(const CutLines& lines, Progress& progress);

// One closed path, clockwise from the lower left corner. Neighbours share their edge bit for bit.
CurveData PieceAt(const PuzzleEdges& edges, int column, int row);

}  // namespace effects
