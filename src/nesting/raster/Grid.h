// Which cells of a sheet are occupied. A cell is a square millimetre, counted from the sheet's
// lower left corner.
//
// The cells are kept twice, as bits, so that a search can look at many positions at once. Row by
// row they lie as they are. Column by column every fifth row lies side by side, because the search
// looks at every fifth row: a column is five strands, row y is bit y / 5 of strand y % 5.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <vector>

namespace nesting {

struct Cell {
  int x = 0;
  int y = 0;

  friend bool operator==(const Cell&, const Cell&) = default;
};

// To the nearest whole number, halves to the even neighbour: Round for the innermost loops, where
// numbers are small. Adding and taking away a number this large leaves no room for a fraction.
inline int RoundCell(double value) {
  constexpr double kNoFraction = 6755399441055744.0;  // 1.5 * 2^52
  return static_cast<int>((value + kNoFraction) - kNoFraction);
}

// An area as runs of cells, both ways.
struct Footprint {
  struct Run {
    int line;  // the column or row
    int from;
    int to;  // the last cell
  };
  std::vector<Run> columns;
  std::vector<Run> rows;
};

// A row of bits of any length, and a place in one.
struct BitPlace {
  std::ptrdiff_t byte;
  int bit;
};
// The next bits from a place on, the first one lowest: as many as whole bytes allow from any bit.
inline constexpr int kBitsAtOnce = 56;
inline std::uint64_t BitsFrom(const std::uint8_t* bytes, BitPlace place) {
  std::uint64_t word;
  std::memcpy(&word, bytes + place.byte, sizeof word);
  return word >> place.bit;
}

class Grid {
 public:
  static constexpr int kRowStep = 5;

  Grid() = default;
  Grid(int width, int height);  // columns 0 to width, rows 0 to height, all free

  bool IsEmpty() const { return width_ < 0; }  // has no cells at all
  int Width() const { return width_; }
  int Height() const { return height_; }

  // Also tells of the rows just above the sheet: they are free.
  bool Occupied(int x, int y) const { return rows_[y * row_ + (x >> 3)] >> (x & 7) & 1; }
  void Occupy(int x, int y);
  void OccupyRun(int x, int from, int to);  // rows `from` to `to` of a column
  // Leaves the first column and row alone.
  void Occupy(const Footprint& area, int x, int y);
  bool IsFree(const Footprint& area, int x, int y) const;
  void Invert();

  // For bits along a row: seen from column 0 of row 0, or from Row(y).
  const std::uint8_t* Row(int y) const { return rows_.data() + y * row_; }
  BitPlace PlaceInRow(int x, int y) const { return {y * row_ + (x >> 3), x & 7}; }

  // For bits along a column, five rows apart: seen from row 0 of column 0, or from Column(x).
  const std::uint8_t* Column(int x) const { return columns_.data() + x * column_; }
  BitPlace PlaceInColumn(int x, int y) const {
    const int step = y / kRowStep;
    return {x * column_ + y % kRowStep * strand_ + (step >> 3), step & 7};
  }

 private:
  void OccupyInColumn(int x, int from, int to);

  int width_ = -1;
  int height_ = -1;
  std::ptrdiff_t row_ = 0;     // bytes
  std::ptrdiff_t strand_ = 0;  // bytes
  std::ptrdiff_t column_ = 0;  // bytes
  std::vector<std::uint8_t> rows_;
  std::vector<std::uint8_t> columns_;
};

}  // namespace nesting
