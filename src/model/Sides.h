// The straight sides of flattened outlines, kept so that an outline is quickly compared with
// another one, or with a point.
#pragma once

#include <cmath>
#include <optional>
#include <span>
#include <vector>

#include "model/BoxTree.h"
#include "model/ShapesClass.h"

struct Side {
  TNodeSimple from;
  TNodeSimple to;
};

// How far apart two boxes are at least, when the first one is moved.
inline double GapBetween(const TRectDbl& a, const TRectDbl& b, TNodeSimple way = {}) {
  return std::max({b.Left - a.Right - way.X, a.Left + way.X - b.Right,  //
                   b.Bottom - a.Top - way.Y, a.Bottom + way.Y - b.Top});
}

inline double GapBetween(const Side& a, const Side& b) {
  if (SegmentIntersection(a.from, a.to, b.from, b.to, 0)) return 0;
  return std::sqrt(std::min({NearestTo(a.from, b.from, b.to).squaredDistance,
                             NearestTo(a.to, b.from, b.to).squaredDistance,
                             NearestTo(b.from, a.from, a.to).squaredDistance,
                             NearestTo(b.to, a.from, a.to).squaredDistance}));
}

inline TNodeSimple DirectionOf(const Side& side) {
  return (side.to - side.from) * (1 / Distance(side.from, side.to));
}

// Whether a flattened path crosses itself, or comes back to one of its own points.
bool MeetsItself(const TNodeSimpleArr& nodes);

// Lengths along a line, from its start.
struct Stretch {
  double from = kNothing;
  double to = -kNothing;
};

// The part of an endless line that comes nearer to a side than `reach`.
Stretch PartNear(TNodeSimple start, TNodeSimple way, const Side& side, double reach);

class Sides {
 public:
  Sides() = default;
  explicit Sides(std::vector<Side> sides);
  explicit Sides(std::span<const TZelkOnePath> paths);  // as they are flattened
  explicit Sides(const TZelkOnePath& path) : Sides(std::span(&path, 1)) {}

  const Side& operator[](int side) const { return sides_[side]; }
  int Count() const { return static_cast<int>(sides_.size()); }
  TRectDbl Box() const { return boxes_.Box(); }

  struct Place {
    int side = 0;
    NearestOnChord nearest;
  };
  std::optional<Place> NearestPlace(TNodeSimple point, double nearerThan) const;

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
