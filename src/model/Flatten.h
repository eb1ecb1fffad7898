// Turns a cubic Bezier curve into points on it. The curve is halved until its pieces look flat, and
// each piece gives its middle. Where a chord between two of these still leaves the curve, as at the
// tip of a hairpin, more points follow. All tools share this, but each has its own FlatRule. A
// change to a rule changes the lengths and prices that the tool reports.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <type_traits>

#include "base/Rounding.h"
#include "model/ZelkMath.h"

// A point in whole units of 0.0001 mm. Midpoints are rounded towards zero.
struct GridNode {
  std::int64_t X = 0;
  std::int64_t Y = 0;
  friend bool operator==(GridNode, GridNode) = default;

  static constexpr double kUnits = 10000;  // in a millimetre
  static GridNode At(TNodeSimple point) { return {Whole(point.X), Whole(point.Y)}; }

 private:
  static std::int64_t Whole(double millimetres) {
    constexpr double kFar = 1e18;  // The sum of two such values still fits 64 bits.
    const double units = millimetres * kUnits;
    if (std::abs(units) < kFar) return static_cast<std::int64_t>(units);
    return Trunc(std::clamp(units, -kFar, kFar));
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
  // The square of the distance that no chord exceeds from its curve. A piece looks flat when the
  // squared distance of its handles from its chord is at most this. Without a tolerance the depth
  // alone decides, and a chord may lie anywhere.
  double tolerance = 0;
  // When set, the distances of both handles are added; otherwise one near handle is enough.
  bool bothHandles = true;
  // A piece whose handles lie on its chord is flat when the squared distance between its middle and
  // the chord's middle is at most this, in the units of the points.
  double evenTolerance = tolerance;
};

// Tells whether a chord stays near a curve.
template <class Point>
class ChordTest {
 public:
  ChordTest(Point p0, Point p1, Point p2, Point p3, double tolerance)
      : start_(Exactly(p0)),
        linear_((Exactly(p1) - start_) * 3),
        square_((start_ - Exactly(p1) * 2 + Exactly(p2)) * 3),
        cube_(Exactly(p3) - start_ + (Exactly(p1) - Exactly(p2)) * 3),
        tolerance_(tolerance * kUnits * kUnits) {
    // A chord lies off its curve by at most an eighth of the second derivative times the square of
    // the parameter's span. That derivative is greatest at one end.
    const TNodeSimple end = square_ + cube_ * 3;
    bend_ = std::max(Dot(square_, square_), Dot(end, end)) / 16;
  }

  Point PointAt(double t) const {
    const TNodeSimple point = At(t);
    return {static_cast<decltype(Point::X)>(point.X), static_cast<decltype(Point::Y)>(point.Y)};
  }

  // The chord from a to b stands for the curve between two parameters.
  bool Holds(Point a, double from, Point b, double to) const {
    constexpr double kShortest = 1e-4;  // A curve of kilometres must not fill the memory.
    const double span = to - from, square = span * span;
    return !(square * square * bend_ > tolerance_) || span < kShortest ||
           IsNear(Exactly(a), Exactly(b), from, to, 0);
  }

 private:
  static constexpr double kUnits = std::is_same_v<Point, GridNode> ? GridNode::kUnits : 1;
  static TNodeSimple Exactly(Point point) {
    return {static_cast<double>(point.X), static_cast<double>(point.Y)};
  }
  TNodeSimple At(double t) const { return start_ + (linear_ + (square_ + cube_ * t) * t) * t; }

  // The curve lies within the hull of its nodes and handles, so when these are near, it is too.
  bool IsNear(TNodeSimple a, TNodeSimple b, double from, double to, int level) const {
    constexpr int kDeepest = 5;
    const auto near = [&](TNodeSimple point) {
      return NearestTo(point, a, b).squaredDistance <= tolerance_;
    };
    const auto handle = [&](double t) {
      return (linear_ + (square_ * 2 + cube_ * (3 * t)) * t) * ((to - from) / 3);
    };
    const TNodeSimple start = At(from), end = At(to);
    if (!near(start) || !near(end)) return false;
    if (near(start + handle(from)) && near(end - handle(to))) return true;
    const double middle = (from + to) / 2;
    return level < kDeepest && near(At(middle)) && IsNear(a, b, from, middle, level + 1) &&
           IsNear(a, b, middle, to, level + 1);
  }

  TNodeSimple start_, linear_, square_, cube_;  // the curve as a polynomial
  double tolerance_;                            // squared, in the units of the points
  double bend_;                                 // squared
};

// Calls add(middle, parameter) for every piece that looks flat. The curve begins at parameter
// `from` and spans twice `half`.
template <class Point, class Add>
void HalveCubic(Point p0, Point p1, Point p2, Point p3, const FlatRule& rule, Add&& add,
                double from = 0, double half = 0.5, int level = 0) {
  const Point p01 = Midpoint(p0, p1), p12 = Midpoint(p1, p2), p23 = Midpoint(p2, p3);
  const Point p012 = Midpoint(p01, p12), p123 = Midpoint(p12, p23);
  const Point middle = Midpoint(p012, p123);
  if (level > rule.depth) return add(middle, from + half);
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
      if (flat) return add(middle, from + half);
    } else {
      if (level > 5) return;
      const double dx = static_cast<double>(middle.X) - static_cast<double>(p0.X + p3.X) / 2;
      const double dy = static_cast<double>(middle.Y) - static_cast<double>(p0.Y + p3.Y) / 2;
      if (dx * dx + dy * dy <= rule.evenTolerance) return add(middle, from + half);
    }
  }
  HalveCubic(p0, p01, p012, middle, rule, add, from, half / 2, level + 1);
  HalveCubic(middle, p123, p23, p3, rule, add, from + half, half / 2, level + 1);
}

// Calls add(point) for the points that the chord from a to b lacks.
template <class Point, class Add>
void MendChord(const ChordTest<Point>& test, Point a, double from, Point b, double to, Add&& add) {
  if (test.Holds(a, from, b, to)) return;
  const double half = (from + to) / 2;
  const Point middle = test.PointAt(half);
  MendChord(test, a, from, middle, half, add);
  add(middle);
  MendChord(test, middle, half, b, to, add);
}

// Calls add(point) for every inner point, in order along the curve; the ends are the caller's.
template <class Point, class Add>
void SubdivideCubic(Point p0, Point p1, Point p2, Point p3, const FlatRule& rule, Add&& add) {
  if (!(rule.tolerance > 0)) {
    return HalveCubic(p0, p1, p2, p3, rule, [&](Point middle, double) { add(middle); });
  }
  const ChordTest test(p0, p1, p2, p3, rule.tolerance);
  Point last = p0;
  double reached = 0;
  const auto reach = [&](Point next, double parameter) {
    MendChord(test, last, reached, next, parameter, add);
    last = next;
    reached = parameter;
  };
  HalveCubic(p0, p1, p2, p3, rule, [&](Point middle, double parameter) {
    reach(middle, parameter);
    add(middle);
  });
  reach(p3, 1);
}
