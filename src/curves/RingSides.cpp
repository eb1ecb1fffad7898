#include "curves/RingSides.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>
#include <functional>
#include <map>
#include <utility>
#include <vector>

#include "model/BoxTree.h"

using ClipperLib::cInt;
using ClipperLib::IntPoint;
using ClipperLib::Path;
using ClipperLib::Paths;

namespace {

struct RingEdge {
  IntPoint from, to;

  bool Passes(double y) const {
    return (static_cast<double>(from.Y) > y) != (static_cast<double>(to.Y) > y);
  }
  double At(double y) const {
    const double part = (y - static_cast<double>(from.Y)) / static_cast<double>(to.Y - from.Y);
    return static_cast<double>(from.X) + part * static_cast<double>(to.X - from.X);
  }
  cInt Height() const { return std::abs(to.Y - from.Y); }
  TRectDbl Box() const {
    const auto point = [](IntPoint place) {
      return TNodeSimple{static_cast<double>(place.X), static_cast<double>(place.Y)};
    };
    return MakeRect(point(from), point(to));
  }
};

std::vector<RingEdge> EdgesOf(const Path& ring) {
  std::vector<RingEdge> edges;
  for (std::size_t i = 0; i < ring.size(); ++i)
    edges.push_back({ring[i], ring[(i + 1) % ring.size()]});
  return edges;
}

// The rings bound an area that fills even-odd.
class EvenOdd {
 public:
  explicit EvenOdd(const Paths& rings) {
    std::vector<TRectDbl> boxes;
    for (const Path& ring : rings) {
      for (const RingEdge& edge : EdgesOf(ring)) {
        edges_.push_back(edge);
        boxes.push_back(edge.Box());
      }
    }
    tree_ = BoxTree(boxes);
  }

  // Tells whether the area lies to the left of a ring, or of a loop that is part of one. The
  // tallest edge that no other touches tells it best.
  bool IsLeftOf(const Path& loop) const {
    std::vector<RingEdge> edges = EdgesOf(loop);
    std::ranges::sort(edges, std::greater(), &RingEdge::Height);
    for (const RingEdge& edge : edges) {
      constexpr double kTouch = 3;                                                // grid units
      const double y = static_cast<double>((edge.from.Y + edge.to.Y) / 2) + 0.5;  // beside nodes
      if (!edge.Passes(y)) continue;
      const double x = edge.At(y);
      int near = 0, beyond = 0;
      tree_.Visit({x - kTouch, y, tree_.Box().Right, y}, 0, [&](int i) {
        if (!edges_[i].Passes(y)) return;
        const double gap = edges_[i].At(y) - x;
        near += std::abs(gap) <= kTouch;
        beyond += gap > kTouch;
      });
      if (near == 1) return (beyond % 2 == 0) == (edge.to.Y > edge.from.Y);
    }
    return true;
  }

 private:
  std::vector<RingEdge> edges_;
  BoxTree tree_;
};

// Divides a ring where it comes back to one of its points.
Paths LoopsOf(const Path& ring) {
  const auto place = [](const IntPoint& point) { return std::pair(point.X, point.Y); };
  Path sorted = ring;
  std::ranges::sort(sorted, {}, place);
  if (std::ranges::adjacent_find(sorted, {}, place) == sorted.end()) return {ring};
  Paths loops;
  Path open;
  std::map<std::pair<cInt, cInt>, std::size_t> places;  // in the open part
  for (const IntPoint& point : ring) {
    if (const auto known = places.find(place(point)); known != places.end()) {
      const auto start = open.begin() + static_cast<std::ptrdiff_t>(known->second);
      loops.emplace_back(start, open.end());
      for (const IntPoint& passed : loops.back()) places.erase(place(passed));
      open.erase(start, open.end());
    }
    places[place(point)] = open.size();
    open.push_back(point);
  }
  loops.push_back(std::move(open));
  return loops;
}

// Tells whether two corners of rings lie on one point.
bool AnyTouch(const Paths& rings) {
  constexpr cInt kBeyond = cInt{1} << 31;  // the clipper's grid is smaller
  std::size_t count = 0;
  for (const Path& ring : rings) count += ring.size();
  std::vector<std::uint64_t> seen(std::bit_ceil(2 * count + 1));  // a hash table
  for (const Path& ring : rings) {
    for (const IntPoint& point : ring) {
      const std::uint64_t place = static_cast<std::uint64_t>(point.X + kBeyond) << 32 |
                                  static_cast<std::uint64_t>(point.Y + kBeyond);
      std::size_t slot = place * 0x9E3779B97F4A7C15u >> 32;
      while (seen[slot &= seen.size() - 1] != 0 && seen[slot] != place) ++slot;
      if (seen[slot] == place) return true;
      seen[slot] = place;
    }
  }
  return false;
}

}  // namespace

Paths WithAreaOnLeft(Paths rings) {
  if (!AnyTouch(rings)) return rings;
  const EvenOdd area(rings);
  Paths result;
  for (Path& ring : rings) {
    Paths loops = LoopsOf(ring);
    std::size_t wrong = 0;
    for (Path& loop : loops) {
      if (area.IsLeftOf(loop)) continue;
      std::ranges::reverse(loop);
      ++wrong;
    }
    if (wrong == loops.size()) std::ranges::reverse(ring);
    if (wrong == 0 || wrong == loops.size()) {
      result.push_back(std::move(ring));
    } else {
      std::ranges::move(loops, std::back_inserter(result));
    }
  }
  return result;
}
