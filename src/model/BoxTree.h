// Finds the boxes that overlap a given one, and the nearest of two sets, without looking at all.
//
// The tree halves the boxes in the order in which they were given, so a visit reports them in that
// order, and it is quick when neighbours in the list are neighbours in the plane, as the segments
// of a path are. For boxes in any order see NearOrder.
#pragma once

#include <cstddef>
#include <vector>

#include "model/ZelkMath.h"

class BoxTree {
 public:
  BoxTree() = default;
  explicit BoxTree(const std::vector<TRectDbl>& boxes);

  // Calls visit(index) for every box that overlaps the area widened by the margin.
  template <class Visitor>
  void Visit(const TRectDbl& area, double margin, Visitor&& visit) const {
    if (count_ > 0) VisitBelow(1, 0, leaves_, area, margin, visit);
  }

  void Remove(int index);  // Visits pass over it from then on.

  // Returns the least measure(index, index in the other tree) of all pairs, or `limit` when none is
  // below it. bound(box, other box) must never exceed the measure of a pair inside these two boxes.
  template <class Bound, class Measure>
  double LeastOfPairs(const BoxTree& other, double limit, Bound&& bound, Measure&& measure) const {
    if (count_ > 0 && other.count_ > 0 && bound(nodes_[1], other.nodes_[1]) < limit)
      FindLeast({1, 0, leaves_}, other, {1, 0, other.leaves_}, limit, bound, measure);
    return limit;
  }

  // The box surrounds all those in the tree.
  TRectDbl Box() const { return count_ > 0 ? nodes_[1] : TRectDbl::Empty(); }

 private:
  struct Branch {
    std::size_t node;
    std::size_t first;
    std::size_t size;
    Branch Half(int i) const { return {2 * node + i, first + i * (size / 2), size / 2}; }
  };

  // Halves the larger branch, and looks into the nearer half first: what it finds there mostly
  // rules out the other one.
  template <class Bound, class Measure>
  void FindLeast(Branch mine, const BoxTree& other, Branch theirs, double& least, Bound& bound,
                 Measure& measure) const {
    if (mine.size == 1 && theirs.size == 1) {
      const double found = measure(static_cast<int>(mine.first), static_cast<int>(theirs.first));
      least = std::min(least, found);
      return;
    }
    struct Pair {
      Branch mine;
      Branch theirs;
    };
    const auto half = [&](int i) {
      return mine.size >= theirs.size ? Pair{mine.Half(i), theirs} : Pair{mine, theirs.Half(i)};
    };
    const auto boundOf = [&](const Pair& pair) {
      return pair.mine.first < count_ && pair.theirs.first < other.count_
                 ? bound(nodes_[pair.mine.node], other.nodes_[pair.theirs.node])
                 : kNothing;
    };
    const Pair halves[] = {half(0), half(1)};
    const double bounds[] = {boundOf(halves[0]), boundOf(halves[1])};
    const int nearer = bounds[1] < bounds[0];
    for (const int i : {nearer, 1 - nearer})
      if (bounds[i] < least)
        FindLeast(halves[i].mine, other, halves[i].theirs, least, bound, measure);
  }

  template <class Visitor>
  void VisitBelow(std::size_t node, std::size_t first, std::size_t size, const TRectDbl& area,
                  double margin, Visitor& visit) const {
    if (first >= count_ || !RectsOverlap(area, nodes_[node], margin)) return;
    if (size == 1) return visit(static_cast<int>(first));
    VisitBelow(2 * node, first, size / 2, area, margin, visit);
    VisitBelow(2 * node + 1, first + size / 2, size / 2, area, margin, visit);
  }

  std::size_t count_ = 0;
  std::size_t leaves_ = 0;       // a power of two
  std::vector<TRectDbl> nodes_;  // the root is 1, the children of n are 2n and 2n + 1
};

// Sorts the indexes of the boxes so that neighbours in the list lie near each other in the plane.
std::vector<int> NearOrder(const std::vector<TRectDbl>& boxes);

// Groups the indexes of boxes that touch within the margin, directly or through others.
std::vector<std::vector<int>> Neighbourhoods(const std::vector<TRectDbl>& boxes, double margin);

// A tree over boxes that come in any order. A visit reports them in no particular order.
class ScatteredBoxes {
 public:
  explicit ScatteredBoxes(const std::vector<TRectDbl>& boxes);

  template <class Visitor>
  void Visit(const TRectDbl& area, double margin, Visitor&& visit) const {
    tree_.Visit(area, margin, [&](int place) { visit(static_cast<std::size_t>(order_[place])); });
  }

 private:
  std::vector<int> order_;
  BoxTree tree_;
};
