#include "nesting/raster/Grid.h"

#include <algorithm>
#include <bit>
#include <functional>

namespace nesting {

static_assert(std::endian::native == std::endian::little, "BitsAlong reads bytes as a word");

namespace {

constexpr int kSpare = sizeof(std::uint64_t);  // bytes that are read beyond the last bit

void SetBits(std::uint8_t* bytes, int from, int end) {
  for (; from < end; from += Grid::kBitsAlong) {
    const int count = std::min(end - from, Grid::kBitsAlong);
    std::uint64_t word;
    std::memcpy(&word, bytes + (from >> 3), sizeof word);
    word |= ((std::uint64_t{1} << count) - 1) << (from & 7);
    std::memcpy(bytes + (from >> 3), &word, sizeof word);
  }
}

}  // namespace

Grid::Grid(int width, int height)
    : width_(width),
      height_(height),
      row_(width / 8 + 1 + kSpare),
      across_(width / kStep + kMostColumns),
      plane_(across_ * (height / kStep / kBitsUp + 2)),  // with a free word above the highest
      rows_(row_ * (height + 1 + kStep)),
      planes_(plane_ * kStep * kStep) {}

void Grid::Occupy(int x, int y) { OccupyRun(x, y, y); }

void Grid::OccupyRun(int x, int from, int to) {
  OccupyInColumn(x, from, to);
  for (int y = from; y <= to; ++y) rows_[y * row_ + (x >> 3)] |= 1 << (x & 7);
}

void Grid::Occupy(const Footprint& area, int x, int y) {
  for (const Footprint::Run& run : area.columns)
    if (const int column = x + run.line; column >= 1 && column <= width_)
      OccupyInColumn(column, std::max(1, y + run.from), std::min(height_, y + run.to));
  for (const Footprint::Run& run : area.rows)
    if (const int row = y + run.line; row >= 1 && row <= height_)
      SetBits(rows_.data() + row * row_, std::max(1, x + run.from),
              std::min(width_, x + run.to) + 1);
}

bool Grid::IsFree(const Footprint& area, int x, int y) const {
  for (const Footprint::Run& run : area.rows) {
    for (int from = run.from; from <= run.to; from += kBitsAlong) {
      const int count = std::min(run.to + 1 - from, kBitsAlong);
      const std::uint64_t bits = BitsAlong(x + from, y + run.line);
      if ((bits & ((std::uint64_t{1} << count) - 1)) != 0) return false;
    }
  }
  return true;
}

void Grid::OccupyInColumn(int x, int from, int to) {
  for (int first = from; first <= std::min(to, from + kStep - 1); ++first) {
    for (int y = first; y <= to;) {
      const int count = std::min<int>((to - y) / kStep + 1, kBitsUp - BitOf(y));
      planes_[WordOf(x, y)] |= ~std::uint64_t{0} >> (kBitsUp - count) << BitOf(y);
      y += count * kStep;
    }
  }
}

void Grid::Invert() {
  Grid all(width_, height_);
  for (int x = 0; x <= width_; ++x) all.OccupyInColumn(x, 0, height_);
  for (int y = 0; y <= height_; ++y) SetBits(all.rows_.data() + y * row_, 0, width_ + 1);
  const auto invert = [](auto& bits, const auto& cells) {
    std::transform(bits.begin(), bits.end(), cells.begin(), bits.begin(), std::bit_xor<>());
  };
  invert(rows_, all.rows_);
  invert(planes_, all.planes_);
}

}  // namespace nesting
