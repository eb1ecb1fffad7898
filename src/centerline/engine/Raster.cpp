// Measures the filled outline: its box, lines of sight, and the circles that fit into it.
#include "centerline/engine/Raster.h"

#include "base/Rounding.h"

namespace centerline {

std::vector<Cell> Raster::SetCells() const {
  std::vector<Cell> set;
  // The rows come out in order, and FindForegroundBounds relies on it. Index 601 is row 2, column
  // 1.
  for (int index = 0; index < GridWidth * GridHeight; ++index) {
    if (cells_[index] != 0) set.push_back({index / GridWidth, index % GridWidth});
  }
  return set;
}

Bounds FindForegroundBounds(const Raster& raster) {
  const std::vector<Cell> cells = raster.SetCells();
  // An empty raster has no first or last cell to read, so its box stays at -1 on all sides.
  if (cells.empty()) return {};
  const auto [left, right] = std::ranges::minmax(cells, {}, &Cell::col);
  // The cells are sorted by row, so the last and the first give the row limits. Only the columns
  // need a search.
  return {cells.back().row, right.col, cells.front().row, left.col};
}

bool FilledShape::HasLineOfSight(Cell from, Cell to) const {
  const int steps = StepsBetween(from, to);
  // The two end cells are not tested themselves, only those between them.
  for (int step = 1; step < steps; ++step) {
    if (cells_[Sample(from, to, step, steps)] == 0) return false;
  }
  return true;
}

// Walks along an eighth of the circle by the midpoint rule, and looks at all eight mirror images.
bool FilledShape::CircleInside(Cell centre, double radius) const {
  // Cells beyond the raster read as 0, so a circle that crosses its edge counts as outside. This
  // also ends the search in InscribedRadius.
  const auto mirrorsInside = [&](int rows, int cols) {
    return cells_[centre + Cell{rows, cols}] && cells_[centre + Cell{rows, -cols}] &&
           cells_[centre + Cell{-rows, cols}] && cells_[centre + Cell{-rows, -cols}];
  };
  const auto square = Round(radius * radius);
  int out = static_cast<int>(Round(radius));
  int threshold = out * out - out;
  for (int aside = 0; aside <= out;) {
    if (!mirrorsInside(out, aside) || !mirrorsInside(aside, out)) return false;
    ++aside;
    if (square - 2 * aside + 1 <= threshold) {
      --out;
      threshold -= 2 * out;
    }
  }
  return true;
}

double FilledShape::InscribedRadius(Cell centre) const {
  constexpr double kSmallest = 0.1;
  if (cells_[centre] == 0) return kSmallest;
  if (radii_[centre] == 0) {
    // If 1.1 and 2.1 fit but 3.1 does not, 3 is stored and 2.1 returned. At least 1 is stored, so
    // 0 can stand for not measured.
    int tooLarge = 1;
    while (CircleInside(centre, kSmallest + tooLarge)) ++tooLarge;
    radii_.Set(centre, tooLarge);
  }
  return kSmallest + (radii_[centre] - 1);
}

double FilledShape::MinRadiusAlong(Cell from, Cell to) const {
  // A single cell gives 0 here, even where its own inscribed radius is larger.
  if (from == to) return 0;
  const int steps = StepsBetween(from, to);
  double least = InscribedRadius(from);
  for (int step = 1; step <= steps; ++step)
    least = std::min(least, InscribedRadius(Sample(from, to, step, steps)));
  return least;
}

}  // namespace centerline
