// Cuts the selection into tiles, by a table of equal cells or along the guidelines.
#pragma once

#include "base/Progress.h"
#include "curves/IndexedPath.h"

namespace cleanup {

inline constexpr std::string_view kNoPictures = "A picture can't be cut.";

enum class SliceMethod { kTable, kGuidelines };

struct SliceSettings {
  SliceMethod method = SliceMethod::kTable;
  double overlap = 50;  // of two neighbours
  int columnCount = 1;
  int rowCount = 1;
  bool removeEdges = false;  // Straight segments on the edges of a cell are left out.
};

CurveData PartInCell(const IndexedCurve& curve, const TRectDbl& cell, bool removeEdges);

// Each cell that holds something gives one shape or group. The work is an undo step of its own.
void SliceSelection(const SliceSettings& settings, Progress& progress);

}  // namespace cleanup
