// Which cells of a sheet are occupied. A cell is a square millimetre, counted from the sheet's
// lower left corner.
//
// The cells are kept twice, as bits, so that a search can look at many positions at once. Row by
// row they lie as they are. For the search, which looks at every fifth row of every fifth column,
// they are dealt out to 25 planes by x % 5 and y % 5. A word of a plane holds 64 of its rows in one
// column, and the words of neighbouring columns follow each other.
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

class Grid {
 public:
  static constexpr int kStep = 5;
  static constexpr int kBitsUp = 64;
  static constexpr int kBitsAlong = 56;  // as many as whole bytes allow from any bit
  static constexpr int kMostColumns = 16;

  Grid() = default;
  Grid(int width, int height);  // columns 0 to width, rows 0 to height, all free

  bool IsEmpty() const { return width_ < 0; }  // has no cells at all
  int Width() const { return width_; }
  int Height() const { return height_; }

  // The rows just above the sheet may be asked for too: they are free.
  bool Occupied(int x, int y) const { return rows_[y * row_ + (x >> 3)] >> (x & 7) & 1; }
  void Occupy(int x, int y);
  void OccupyRun(int x, int from, int to);  // rows `from` to `to` of a column
  // Leaves the first column and row alone.
  void Occupy(const Footprint& area, int x, int y);
  bool IsFree(const Footprint& area, int x, int y) const;
  void Invert();

  // The cells (x, y), (x + 1, y) and so on, the first one lowest.
  std::uint64_t BitsAlong(int x, int y) const {
    std::uint64_t word;
    std::memcpy(&word, rows_.data() + y * row_ + (x >> 3), sizeof word);
    return word >> (x & 7);
  }

  // Word 0 has the cells (x, y), (x, y + 5) and so on, word 1 those of column x + 5, and so on for
  // kMostColumns words.
  struct Words {
    const std::uint64_t* lower;
    const std::uint64_t* upper;
    unsigned bit;
    std::uint64_t operator[](std::size_t i) const {
      return lower[i] >> bit | upper[i] << 1 << (kBitsUp - 1 - bit);  // no shift may be by 64
    }
  };
  Words BitsUp(int x, int y) const {
    const std::uint64_t* lower = planes_.data() + WordOf(x, y);
    return {lower, lower + across_, BitOf(y)};
  }

 private:
  std::size_t WordOf(unsigned x, unsigned y) const {
    return (x % kStep * kStep + y % kStep) * plane_ + y / kStep / kBitsUp * across_ + x / kStep;
  }
  static unsigned BitOf(unsigned y) { return y / kStep % kBitsUp; }
  void OccupyInColumn(int x, int from, int to);

  int width_ = -1;
  int height_ = -1;
  std::size_t row_ = 0;     // bytes
  std::size_t across_ = 0;  // words side by side in a plane
  std::size_t plane_ = 0;   // words
  std::vector<std::uint8_t> rows_;
  std::vector<std::uint64_t> planes_;
};

}  // namespace nesting
