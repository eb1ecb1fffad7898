// The cut lines of a jigsaw puzzle whose lower left corner lies at (0, 0).
#pragma once

#include <vector>

#include "curves/CurveData.h"

namespace effects {

struct PuzzleSettings {
  double width = 100;
  double height = 100;
  int columns = 5;
  int rows = 5;
  int wave = 5;   // how far the lines wander, in thousandths of a cell
  int leaf = 20;  // the size of a tab, in hundredths of a cell's smaller side
  bool separate = false;
};

// An inner line has these segments for each cell: a run to the tab, and four round it. A last run
// leads to the frame. A line of the frame is one straight segment.
using CutLine = std::vector<Bezier>;
inline constexpr int kSegmentsPerCell = 5;

// The first and the last line of each kind are those of the frame.
struct CutLines {
  std::vector<CutLine> vertical;    // from left to right; each runs upwards
  std::vector<CutLine> horizontal;  // from bottom to top; each runs to the right
};

CutLines RandomCutLines(const PuzzleSettings& puzzle);

// Adds the segments as one path, which is closed when they end where they start.
void AppendCutLine(CurveData& curve, const CutLine& line);

}  // namespace effects
