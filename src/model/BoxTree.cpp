#include "model/BoxTree.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numeric>

#include "base/Watch.h"

BoxTree::BoxTree(const std::vector<TRectDbl>& boxes)
    : count_(boxes.size()), leaves_(std::bit_ceil(count_)), nodes_(2 * leaves_, TRectDbl::Empty()) {
  std::copy(boxes.begin(), boxes.end(), nodes_.begin() + static_cast<std::ptrdiff_t>(leaves_));
  for (std::size_t node = leaves_ - 1; node > 0; --node) {
    nodes_[node] = nodes_[2 * node];
    nodes_[node].Grow(nodes_[2 * node + 1]);
  }
}

void BoxTree::Remove(int index) {
  std::size_t node = leaves_ + static_cast<std::size_t>(index);
  nodes_[node] = TRectDbl::Empty();
  while ((node /= 2) > 0) {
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

std::vector<std::vector<int>> Neighbourhoods(const std::vector<TRectDbl>& boxes, double margin) {
  const std::vector<int> order = NearOrder(boxes);
  std::vector<TRectDbl> ordered;
  for (const int i : order) ordered.push_back(boxes[static_cast<std::size_t>(i)]);
  BoxTree tree(ordered);

  std::vector<std::vector<int>> neighbourhoods;
  std::vector<bool> taken(boxes.size());
  for (std::size_t first = 0; first < boxes.size(); ++first) {
    if (taken[first]) continue;
    taken[first] = true;
    std::vector<int> near{static_cast<int>(first)};
    for (std::size_t i = 0; i < near.size(); ++i) {
      GoOn();
      tree.Visit(boxes[static_cast<std::size_t>(near[i])], margin, [&](int place) {
        const int other = order[static_cast<std::size_t>(place)];
        if (!taken[static_cast<std::size_t>(other)]) near.push_back(other);
        taken[static_cast<std::size_t>(other)] = true;
        tree.Remove(place);
      });
    }
    std::ranges::sort(near);
    neighbourhoods.push_back(std::move(near));
  }
  return neighbourhoods;
}

ScatteredBoxes::ScatteredBoxes(const std::vector<TRectDbl>& boxes) : order_(NearOrder(boxes)) {
  std::vector<TRectDbl> ordered;
  ordered.reserve(boxes.size());
  for (const int i : order_) ordered.push_back(boxes[static_cast<std::size_t>(i)]);
  tree_ = BoxTree(ordered);
}
