#include "model/BoxTree.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numeric>

BoxTree::BoxTree(const std::vector<TRectDbl>& boxes)
    : count_(boxes.size()), leaves_(std::bit_ceil(count_)), nodes_(2 * leaves_, TRectDbl::Empty()) {
  std::copy(boxes.begin(), boxes.end(), nodes_.begin() + static_cast<std::ptrdiff_t>(leaves_));
  for (std::size_t node = leaves_ - 1; node > 0; --node) {
    nodes_[node] = nodes_[2 * node];
    nodes_[node].Grow(nodes_[2 * node + 1]);
  }
}

std::vector<int> NearOrder(const std::vector<TRectDbl>& boxes) {
  std::vector<int> order(boxes.size());
  std::iota(order.begin(), order.end(), 0);
  const auto box = [&](int i) -> const TRectDbl& { return boxes[static_cast<std::size_t>(i)]; };
  std::sort(order.begin(), order.end(), [&](int a, int b) { return box(a).Left < box(b).Left; });
  const auto column = static_cast<std::size_t>(std::sqrt(order.size())) + 1;
  for (std::size_t first = 0; first < order.size(); first += column) {
    const std::size_t last = std::min(first + column, order.size());
    std::sort(order.begin() + static_cast<std::ptrdiff_t>(first),
              order.begin() + static_cast<std::ptrdiff_t>(last),
              [&](int a, int b) { return box(a).Bottom < box(b).Bottom; });
  }
  return order;
}

ScatteredBoxes::ScatteredBoxes(const std::vector<TRectDbl>& boxes) : order_(NearOrder(boxes)) {
  std::vector<TRectDbl> ordered;
  ordered.reserve(boxes.size());
  for (const int i : order_) ordered.push_back(boxes[static_cast<std::size_t>(i)]);
  tree_ = BoxTree(ordered);
}
