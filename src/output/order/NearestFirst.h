// The search behind every greedy cutting order: which of the points that are left lies nearest?
//
//   NearestFirst starts(points, NearestFirst::Tie::kEarlier);
//   while (const auto next = starts.Nearest(knife)) {
//     starts.Remove(*next);
//     knife = ends[*next];
//   }
//
// The answers are those of comparing all points, in logarithmic time.
#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "model/ZelkMath.h"

namespace output {

class NearestFirst {
 public:
  enum class Tie { kEarlier, kLater };  // which of two equally near points of the list wins

  // The steps along x and y count `weights` times their length.
  NearestFirst(std::span<const TNodeSimple> points, Tie tie, TNodeSimple weights = {1, 1});

  std::optional<int> Nearest(TNodeSimple from) const;  // none when all are removed
  void Remove(int index);

 private:
  // The points that are left below a node of the tree.
  struct Branch {
    TRectDbl box;
    std::optional<int> rank;  // of the one that wins a tie: the least; none without points
    friend bool operator==(const Branch&, const Branch&) = default;
  };
  using Score = std::pair<double, int>;  // squared distance and rank: the least wins

  void Join(std::size_t node);
  Score BestPossible(std::size_t node, TNodeSimple from) const;
  void Search(std::size_t node, TNodeSimple from, Score& best) const;

  int rankSign_;  // a point's rank is its index times this
  TNodeSimple weights_;
  std::size_t leaves_;             // a power of two
  std::vector<Branch> nodes_;      // the root is 1, the children of n are 2n and 2n + 1
  std::vector<std::size_t> leaf_;  // the node of each point
};

}  // namespace output
