// The square raster on which the engine works, and what it asks of the filled outline.
#pragma once

#include <cstdint>
#include <vector>

#include "centerline/engine/Cells.h"

namespace centerline {

inline constexpr int GridWidth = 300;
inline constexpr int GridHeight = GridWidth;
inline constexpr int kMargin = 5;  // empty cells around the outline

// A box of cells, edges included. All four are -1 when it is empty.
struct Bounds {
  int MaxRow = -1;
  int MaxCol = -1;
  int MinRow = -1;
  int MinCol = -1;

  bool Holds(Cell cell) const {
    return MinRow <= cell.row && cell.row <= MaxRow && MinCol <= cell.col && cell.col <= MaxCol;
  }
};

// One byte a cell. Beyond its edges everything is 0 and stays so.
class Raster {
 public:
  static bool Holds(Cell cell) {
    return 0 <= cell.row && cell.row < GridHeight && 0 <= cell.col && cell.col < GridWidth;
  }
  int operator[](Cell cell) const { return Holds(cell) ? cells_[IndexOf(cell)] : 0; }
  void Set(Cell cell, int value) {
    if (Holds(cell)) cells_[IndexOf(cell)] = static_cast<std::uint8_t>(value);
  }
  std::vector<Cell> SetCells() const;  // those that are not 0, row by row

  friend bool operator==(const Raster&, const Raster&) = default;

 private:
  static int IndexOf(Cell cell) { return cell.row * GridWidth + cell.col; }
  std::vector<std::uint8_t> cells_ = std::vector<std::uint8_t>(GridWidth * GridHeight);
};

Bounds FindForegroundBounds(const Raster& raster);

// The outline as cells: 1 inside, 0 outside. It never changes, so radii are measured only once.
class FilledShape {
 public:
  FilledShape() = default;
  explicit FilledShape(Raster cells) : cells_(std::move(cells)) {}
  const Raster& Cells() const { return cells_; }

  // Whether all cells between the two are inside.
  bool HasLineOfSight(Cell from, Cell to) const;

  // The radius of the largest circle about the cell that lies inside: 0.1, 1.1, 2.1 and so on.
  double InscribedRadius(Cell centre) const;

  // The least inscribed radius on the way, ends included; 0 when there is no way to go.
  double MinRadiusAlong(Cell from, Cell to) const;

 private:
  bool CircleInside(Cell centre, double radius) const;

  Raster cells_;
  mutable Raster radii_;  // the whole part of the radius plus 1; 0 when it is not measured yet
};

}  // namespace centerline
