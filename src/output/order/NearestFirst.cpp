#include "output/order/NearestFirst.h"

#include <algorithm>
#include <bit>
#include <limits>
#include <numeric>

namespace output {

namespace {

constexpr std::pair kNoScore{std::numeric_limits<double>::infinity(),
                             std::numeric_limits<int>::max()};

// Arranges the indexes so that each half of the `room` leaves holds one side of their box.
void Halve(std::span<int> indexes, std::size_t room, std::span<const TNodeSimple> points) {
  if (indexes.size() < 2) return;
  const std::size_t half = room / 2;
  if (indexes.size() <= half) return Halve(indexes, half, points);
  TRectDbl box = MakeRect(points[indexes[0]], points[indexes[0]]);
  for (const int index : indexes) box.Grow(points[index]);
  const auto axis = box.Width() >= box.Height() ? &TNodeSimple::X : &TNodeSimple::Y;
  std::nth_element(indexes.begin(), indexes.begin() + half, indexes.end(),
                   [&](int a, int b) { return points[a].*axis < points[b].*axis; });
  Halve(indexes.first(half), half, points);
  Halve(indexes.subspan(half), half, points);
}

}  // namespace

NearestFirst::NearestFirst(std::span<const TNodeSimple> points, Tie tie, TNodeSimple weights)
    : rankSign_(tie == Tie::kEarlier ? 1 : -1),
      weights_(weights),
      leaves_(std::bit_ceil(points.size())),
      nodes_(2 * leaves_),
      leaf_(points.size()) {
  std::vector<int> order(points.size());
  std::iota(order.begin(), order.end(), 0);
  Halve(order, leaves_, points);
  std::size_t leaf = leaves_;
  for (const int index : order) {
    nodes_[leaf] = {MakeRect(points[index], points[index]), index * rankSign_};
    leaf_[index] = leaf++;
  }
  for (std::size_t node = leaves_ - 1; node > 0; --node) Join(node);
}

std::optional<int> NearestFirst::Nearest(TNodeSimple from) const {
  if (!nodes_[1].rank) return std::nullopt;
  Score best = kNoScore;
  Search(1, from, best);
  return best.second * rankSign_;
}

void NearestFirst::Remove(int index) {
  nodes_[leaf_[index]] = {};
  for (std::size_t node = leaf_[index] / 2; node > 0; node /= 2) {
    const Branch before = nodes_[node];
    Join(node);
    if (nodes_[node] == before) return;  // Those above it stay, too.
  }
}

void NearestFirst::Join(std::size_t node) {
  const Branch &left = nodes_[2 * node], &right = nodes_[2 * node + 1];
  Branch& both = nodes_[node];
  both = left.rank ? left : right;
  if (!left.rank || !right.rank) return;
  both.box.Grow(right.box);
  both.rank = std::min(left.rank, right.rank);
}

NearestFirst::Score NearestFirst::BestPossible(std::size_t node, TNodeSimple from) const {
  const auto& [box, rank] = nodes_[node];
  if (!rank) return kNoScore;
  const double dx = weights_.X * (from.X - std::clamp(from.X, box.Left, box.Right));
  const double dy = weights_.Y * (from.Y - std::clamp(from.Y, box.Bottom, box.Top));
  return {dx * dx + dy * dy, *rank};
}

// The more promising half goes first: what is found there mostly rules out the other one.
void NearestFirst::Search(std::size_t node, TNodeSimple from, Score& best) const {
  if (node >= leaves_) {
    best = BestPossible(node, from);
    return;
  }
  const Score scores[] = {BestPossible(2 * node, from), BestPossible(2 * node + 1, from)};
  const int better = scores[1] < scores[0];
  for (const int half : {better, 1 - better}) {
    if (scores[half] < best) Search(2 * node + half, from, best);
  }
}

}  // namespace output
