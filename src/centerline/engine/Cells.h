// Plane geometry on the cells of a raster. Distances are in cells, angles in degrees.
#pragma once

#include <compare>
#include <cstdint>
#include <cstdlib>
#include <optional>

#include "model/ZelkMath.h"

namespace centerline {

// The column is x and the row is y.
struct Cell {
  int row = 0;
  int col = 0;

  friend auto operator<=>(const Cell&, const Cell&) = default;
  friend Cell operator+(Cell a, Cell b) { return {a.row + b.row, a.col + b.col}; }
  friend Cell operator-(Cell a, Cell b) { return {a.row - b.row, a.col - b.col}; }
};

inline TNodeSimple PlaceOf(Cell cell) {
  return {static_cast<double>(cell.col), static_cast<double>(cell.row)};
}
Cell CellAt(TNodeSimple place);  // cut towards zero

inline std::int64_t DistanceSq(Cell a, Cell b) {
  const std::int64_t rows = a.row - b.row, cols = a.col - b.col;
  return rows * rows + cols * cols;
}
inline double Apart(Cell a, Cell b) { return std::sqrt(static_cast<double>(DistanceSq(a, b))); }

// How many steps lead from one cell to the other, when a step may be diagonal.
inline int StepsBetween(Cell a, Cell b) {
  return std::max(std::abs(a.row - b.row), std::abs(a.col - b.col));
}

// The cell that is reached after `step` of `steps` equal steps from `from` to `to`.
inline Cell Sample(Cell from, Cell to, std::int64_t step, std::int64_t steps) {
  if (steps == 0) return from;
  return {static_cast<int>((from.row * steps + (to.row - from.row) * step) / steps),
          static_cast<int>((from.col * steps + (to.col - from.col) * step) / steps)};
}
inline Cell Halfway(Cell a, Cell b) { return Sample(a, b, 1, 2); }

// The distance of a cell from the line through `a` and `b`, times the distance of these two. It is
// positive to the left of the way from `a` to `b`.
inline int OffLine(Cell a, Cell b, Cell cell) {
  return (cell.row - a.row) * (b.col - a.col) - (cell.col - a.col) * (b.row - a.row);
}

// From 0 to 180; 0 when the vertex lies on one of the others.
double AngleAt(Cell a, Cell vertex, Cell b);

// The endless line a * row + b * col + c = 0, where (a, b) has the length 1. A line through two
// equal cells is parallel to all others.
struct Line {
  Line(Cell from, Cell to);
  double a = 0;
  double b = 0;
  double c = 0;
};
bool Parallel(const Line& one, const Line& other);  // within half a degree
bool Coincide(const Line& one, const Line& other);  // parallel, and within a cell
std::optional<TNodeSimple> Intersection(const Line& one, const Line& other);  // none when parallel
TNodeSimple FootOn(const Line& line, TNodeSimple place);  // of the perpendicular

// Whether a place on the line through two cells lies between them.
bool StrictlyBetween(TNodeSimple place, Cell from, Cell to);

// Moves such a place to the nearer end when it lies beyond it, and tells the square of the way.
std::int64_t ClampToSegmentEnd(TNodeSimple& place, Cell from, Cell to);

}  // namespace centerline
