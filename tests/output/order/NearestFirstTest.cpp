#include "output/order/NearestFirst.h"

#include <gtest/gtest.h>

#include <numeric>
#include <random>

namespace output {

namespace {

using Tie = NearestFirst::Tie;

// Points on a small grid are often equally far away, or lie on each other.
void ExpectTheOrderOfAPlainSearch(int count, Tie tie, TNodeSimple weights) {
  std::mt19937 random(count);
  const auto anywhere = [&] { return TNodeSimple{1.0 * (random() % 12), 1.0 * (random() % 12)}; };
  TNodeSimpleArr points(count);
  std::ranges::generate(points, anywhere);
  std::vector<int> left(count);
  std::iota(left.begin(), left.end(), 0);
  if (tie == Tie::kLater) std::ranges::reverse(left);

  NearestFirst search(points, tie, weights);
  while (!left.empty()) {
    const TNodeSimple from = anywhere();
    const auto nearest = std::ranges::min_element(left, {}, [&](int index) {
      const TNodeSimple way = points[index] - from;
      return SquaredDistance({}, {way.X * weights.X, way.Y * weights.Y});
    });
    ASSERT_EQ(search.Nearest(from), *nearest) << left.size() << " of " << count << " are left";
    search.Remove(*nearest);
    left.erase(nearest);
  }
  EXPECT_FALSE(search.Nearest({}));
}

TEST(NearestFirst, FindsWhatComparingAllFinds) {
  for (const int count : {0, 1, 2, 5, 64, 300}) {
    ExpectTheOrderOfAPlainSearch(count, Tie::kLater, {1, 1});
    ExpectTheOrderOfAPlainSearch(count, Tie::kEarlier, {1, 3});
  }
}

}  // namespace

}  // namespace output
