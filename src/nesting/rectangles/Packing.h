// Packs upright boxes on equal sheets, in four ways. Lengths are whole micrometres, and boxes and
// sheets are already grown by the distance between the boxes.
#pragma once

#include <cstdint>
#include <vector>

#include "base/Parallel.h"

namespace nesting {

inline constexpr int RectNestScale = 1000;  // units in a millimetre

struct TSingleShapeData {
  int W = 0;
  int H = 0;
};

struct PackingJob {
  int SheetWidthUnits = 0;
  int SheetHeightUnits = 0;
  std::vector<TSingleShapeData> NestBoxes = {};  // no side is 0
  int Genetics_BinCount = 0;                     // trials of each random search
  bool BinFixAngle = false;
};

// The lower left corner of a box on its sheet.
struct TPosition {
  bool Placed = false;
  int Sheet = 0;
  int X = 0;
  int Y = 0;
  bool Rotated = false;

  friend bool operator==(const TPosition&, const TPosition&) = default;
};

// Of two packings the one with the smaller measure is better.
struct UsedLength {
  int unplaced = 0;
  std::int64_t top = 0;  // of the highest box, counted through all sheets

  auto operator<=>(const UsedLength&) const = default;
};

struct TNestResult {
  std::vector<TPosition> Position;  // one for each box
  UsedLength Length;
};

// A box that fits on no empty sheet gets no place. A search that is stopped returns its best so
// far.

// Places the largest boxes first, then tries to swap two of the order.
TNestResult PackBySwapSearch(const PackingJob& job, Progress& progress, BarStretch stretch = {});
// Gives the lowest gap to the box that uses most of its width.
TNestResult PackByGapFill(const PackingJob& job);
// Stands the longest box at the left edge and fills the shelf beside it. Boxes that are longer than
// the sheet is high may be left over.
TNestResult PackByShelves(const PackingJob& job);
// Places the largest boxes first, then tries random orders.
TNestResult PackByShuffleSearch(const PackingJob& job, Progress& progress, BarStretch stretch = {});

// Packs in all four ways and returns the best result.
TNestResult BestPacking(const PackingJob& job, Progress& progress);

}  // namespace nesting
