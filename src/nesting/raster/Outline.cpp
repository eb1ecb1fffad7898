#include <algorithm>
#include <cstdlib>
#include <limits>
#include <numeric>

#include "nesting/raster/RasterCore.h"

namespace nesting {

namespace {

std::size_t CountOfCells(std::span<const CellPath> paths) {
  std::size_t count = 0;
  for (const CellPath& path : paths) {
    count += 2 * path.nodes.size();
    for (std::size_t i = 1; i < path.nodes.size(); ++i) {
      const Cell from = path.nodes[i - 1], to = path.nodes[i];
      count += std::max(std::abs(to.x - from.x), std::abs(to.y - from.y));
    }
  }
  return count;
}

// Each cell in turn is the one furthest from those before it, the first one from the centre. Few
// gaps between other shapes have room for cells so far apart.
void PutFarthestFirst(Outline::Few& cells) {
  constexpr std::size_t kSorted = 8;  // it seldom takes more to rule a place out
  const auto squared = [](double x, double y) { return x * x + y * y; };
  std::array<double, std::tuple_size_v<Outline::Few>> gap;
  for (std::size_t i = 0; i < cells.size(); ++i) gap[i] = squared(cells[i].x, cells[i].y);
  for (std::size_t done = 0; done < kSorted; ++done) {
    const std::size_t farthest = std::max_element(gap.begin() + done, gap.end()) - gap.begin();
    std::swap(cells[done], cells[farthest]);
    std::swap(gap[done], gap[farthest]);
    for (std::size_t i = done + 1; i < cells.size(); ++i) {
      const double toLast = squared(cells[i].x - cells[done].x, cells[i].y - cells[done].y);
      gap[i] = done == 0 ? toLast : std::min(gap[i], toLast);
    }
  }
}

}  // namespace

TNestRectInt BoundsOf(std::span<const CellPath> paths) {
  constexpr int kFar = std::numeric_limits<int>::max();
  TNestRectInt box{kFar, -kFar, kFar, -kFar};
  for (const CellPath& path : paths) {
    for (const Cell node : path.nodes) {
      box.Left = std::min(box.Left, node.x);
      box.Right = std::max(box.Right, node.x);
      box.Bottom = std::min(box.Bottom, node.y);
      box.Top = std::max(box.Top, node.y);
    }
  }
  return box;
}

Outline::Outline(std::span<const CellPath> paths, std::span<const Cell> probes, bool linked) {
  constexpr int kFar = std::numeric_limits<std::int16_t>::max();
  const TNestRectInt box = BoundsOf(paths);
  if (std::max({-box.Left, box.Right, -box.Bottom, box.Top}) > kFar) return;
  items_.reserve(probes.size() + CountOfCells(paths));
  const auto add = [&](Cell node) {
    items_.push_back({static_cast<std::int16_t>(node.x), static_cast<std::int16_t>(node.y)});
  };
  std::ranges::for_each(probes, add);
  for (const CellPath& path : paths) std::ranges::for_each(path.nodes, add);
  const CellPath* before = paths.data();
  for (const CellPath& path : paths) {
    for (std::size_t i = 1; i < path.nodes.size(); ++i) AddEdge(path.nodes[i - 1], path.nodes[i]);
    if (!path.closed) continue;
    AddEdge(path.nodes.back(), (linked ? *before : path).nodes.front());
    before = &path;
  }
  if (!items_.empty()) TakeSamples();
}

// Steps by the golden ratio lead to all items, each far from those before.
void Outline::TakeSamples() {
  const std::size_t count = items_.size();
  auto stride = static_cast<std::size_t>(count * 0.618);
  while (std::gcd(stride, count) > 1) --stride;
  std::size_t at = 0;
  for (Cell& sample : samples_) {
    do {
      at = at + stride < count ? at + stride : at + stride - count;
    } while (!items_[at].IsFixed());  // a node is fixed, so there is one
    sample = {items_[at].x, items_[at].y};
  }
  PutFarthestFirst(samples_);
}

// Walks along the longer side, from its lower end; the other side follows in whole steps.
void Outline::AddEdge(Cell from, Cell to) {
  const bool upwards = std::abs(to.x - from.x) < std::abs(to.y - from.y);
  if (upwards ? to.y < from.y : to.x < from.x) std::swap(from, to);
  const int length = upwards ? to.y - from.y : to.x - from.x;
  const int rise = upwards ? to.x - from.x : to.y - from.y;
  int aside = 0;
  int rest = length;  // the line's remainder beyond `aside`, in units of 1 / (2 * length) cells
  for (int k = 0; k <= length; ++k) {
    // At an exact half the cell lies between `aside - 1` and `aside`.
    const bool half = rest == 0 && length > 0;
    const int along = aside - (half ? 1 : 0);
    items_.push_back({static_cast<std::int16_t>(from.x + (upwards ? along : k)),
                      static_cast<std::int16_t>(from.y + (upwards ? k : along)), half && upwards,
                      half && !upwards});
    if (half) between_.push_back(items_.back());
    rest += 2 * rise;
    if (rest >= 2 * length && length > 0) rest -= 2 * length, ++aside;
    if (rest < 0) rest += 2 * length, --aside;
  }
}

const Outline::Item* Outline::FirstHit(const Grid& grid, int x, int y) const {
  for (const Item& item : items_) {
    const Cell cell = item.At(x, y);
    if (grid.Occupied(cell.x, cell.y)) return &item;
  }
  return nullptr;
}

}  // namespace nesting
