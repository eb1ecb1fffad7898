// The sides of a shape's outline, kept so that two shapes are compared quickly.
#pragma once

#include <vector>

#include "model/BoxTree.h"

namespace nesting {

struct Side {
  TNodeSimple from;
  TNodeSimple to;
};

// How far apart two boxes are at least, when the first one is moved.
inline double GapBetween(const TRectDbl& a, const TRectDbl& b, TNodeSimple way) {
  return std::max({b.Left - a.Right - way.X, a.Left + way.X - b.Right,  //
                   b.Bottom - a.Top - way.Y, a.Bottom + way.Y - b.Top});
}

class Sides {
 public:
  Sides() = default;
  explicit Sides(std::vector<Side> sides) : sides_(std::move(sides)) {
    std::vector<TRectDbl> boxes;
    for (const Side& side : sides_) boxes.push_back(MakeRect(side.from, side.to));
    boxes_ = BoxTree(boxes);
  }

  TRectDbl Box() const { return boxes_.Box(); }

  // The least measure(side, other side), as BoxTree::LeastOfPairs finds it.
  template <class Bound, class Measure>
  double LeastOfPairs(const Sides& other, double limit, Bound&& bound, Measure&& measure) const {
    return boxes_.LeastOfPairs(other.boxes_, limit, bound, [&](int mine, int theirs) {
      return measure(sides_[mine], other.sides_[theirs]);
    });
  }

 private:
  std::vector<Side> sides_;
  BoxTree boxes_;
};

}  // namespace nesting
