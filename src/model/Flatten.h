// Turns a cubic Bezier curve into points on it, by halving it until the pieces are flat. All tools
// share this recursion, but each has its own FlatRule. A change to a rule changes the lengths and
// prices that the tool reports.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "base/Rounding.h"
#include "model/ZelkMath.h"

// A point in whole units of 0.0001 mm. Midpoints are rounded towards zero.
struct GridNode {
  std::int64_t X = 0;
  std::int64_t Y = 0;
  friend bool operator==(GridNode, GridNode) = default;

  static constexpr double kUnits = 10000;  // in a millimetre
  static GridNode At(TNodeSimple point) {
    constexpr double kFar = 1e18;  // The sum of two such values still fits 64 bits.
    return {Trunc(std::clamp(point.X * kUnits, -kFar, kFar)),
            Trunc(std::clamp(point.Y * kUnits, -kFar, kFar))};
  }
};
inline GridNode Midpoint(GridNode a, GridNode b) { return {(a.X + b.X) / 2, (a.Y + b.Y) / 2}; }
inline TNodeSimple Millimetres(GridNode point) {
  return {static_cast<double>(point.X) / GridNode::kUnits,
          static_cast<double>(point.Y) / GridNode::kUnits};
}
inline TNodeSimple Midpoint(TNodeSimple a, TNodeSimple b) { return (a + b) * 0.5; }
inline TNodeSimple Millimetres(TNodeSimple point) { return point; }

struct FlatRule {
  int depth = 4;  // A piece that was halved more often than this counts as flat.
  // A piece is flat when the squared distance of its handles from its chord is at most this. With a
  // negative value no piece is flat before the depth is reached.
  double tolerance = 0;
  // When set, the distances of both handles are added; otherwise one near handle is enough.
  bool bothHandles = true;
  // A piece whose handles lie on its chord is flat when the squared distance between its middle and
  // the chord's middle is at most this, in the units of the points.
  double evenTolerance = tolerance;
};

// Calls add(point) for every inner point, in order along the curve; the ends are the caller's.
template <class Point, class Add>
void SubdivideCubic(Point p0, Point p1, Point p2, Point p3, const FlatRule& rule, Add&& add,
                    int level = 0) {
  const Point p01 = Midpoint(p0, p1), p12 = Midpoint(p1, p2), p23 = Midpoint(p2, p3);
  const Point p012 = Midpoint(p01, p12), p123 = Midpoint(p12, p23);
  const Point middle = Midpoint(p012, p123);
  if (level > rule.depth) return add(middle);
  if (level > 0) {
    constexpr double kOnLine = 1e-20;
    const TNodeSimple end = Millimetres(p3), chord = end - Millimetres(p0);
    const TNodeSimple arm1 = Millimetres(p1) - end, arm2 = Millimetres(p2) - end;
    const double off1 = std::abs(arm1.X * chord.Y - arm1.Y * chord.X);
    const double off2 = std::abs(arm2.X * chord.Y - arm2.Y * chord.X);
    const double limit = rule.tolerance * (chord.X * chord.X + chord.Y * chord.Y);
    const bool bent1 = off1 > kOnLine, bent2 = off2 > kOnLine;
    if (bent1 || bent2) {
      const double both = (bent1 ? off1 : 0) + (bent2 ? off2 : 0);
      const bool flat = rule.bothHandles
                            ? both * both <= limit
                            : (bent1 && off1 * off1 <= limit) || (bent2 && off2 * off2 <= limit);
      if (flat) return add(middle);
    } else {
      if (level > 5) return;
      const double dx = static_cast<double>(middle.X) - static_cast<double>(p0.X + p3.X) / 2;
      const double dy = static_cast<double>(middle.Y) - static_cast<double>(p0.Y + p3.Y) / 2;
      if (dx * dx + dy * dy <= rule.evenTolerance) return add(middle);
    }
  }
  SubdivideCubic(p0, p01, p012, middle, rule, add, level + 1);
  SubdivideCubic(middle, p123, p23, p3, rule, add, level + 1);
}
