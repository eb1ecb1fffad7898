// Finds the boxes that overlap a given one without looking at all of them.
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

 private:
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

// An order of the boxes in which neighbours lie near each other.
std::vector<int> NearOrder(const std::vector<TRectDbl>& boxes);
