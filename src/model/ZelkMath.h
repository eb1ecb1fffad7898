// Points, boxes and the small plane geometry below everything else. Millimetres, y up; angles in
// radians, counter-clockwise.
#pragma once

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
#include <vector>

struct TNodeSimple {
  double X = 0;
  double Y = 0;

  friend bool operator==(const TNodeSimple&, const TNodeSimple&) = default;
  friend TNodeSimple operator+(TNodeSimple a, TNodeSimple b) { return {a.X + b.X, a.Y + b.Y}; }
  friend TNodeSimple operator-(TNodeSimple a, TNodeSimple b) { return {a.X - b.X, a.Y - b.Y}; }
  friend TNodeSimple operator*(TNodeSimple a, double k) { return {a.X * k, a.Y * k}; }
};
using TNodeSimpleArr = std::vector<TNodeSimple>;

// This value means that nothing is there: it is the distance to an empty path, and makes the sides
// of an empty box.
inline constexpr double kNothing = 2147483647.0;

// Top is the larger y.
struct TRectDbl {
  double Left = 0;
  double Top = 0;
  double Right = 0;
  double Bottom = 0;

  static constexpr TRectDbl Empty() { return {kNothing, -kNothing, -kNothing, kNothing}; }
  bool IsEmpty() const { return Right < Left || Top < Bottom; }
  double Width() const { return Right > Left ? Right - Left : 0; }
  double Height() const { return Top > Bottom ? Top - Bottom : 0; }
  TNodeSimple Centre() const { return {(Left + Right) / 2, (Bottom + Top) / 2}; }
  void Grow(TNodeSimple point) { Grow({point.X, point.Y, point.X, point.Y}); }
  void Grow(const TRectDbl& other) {
    Left = std::min(Left, other.Left);
    Right = std::max(Right, other.Right);
    Bottom = std::min(Bottom, other.Bottom);
    Top = std::max(Top, other.Top);
  }

  friend bool operator==(const TRectDbl&, const TRectDbl&) = default;
};

inline double Dot(TNodeSimple a, TNodeSimple b) { return a.X * b.X + a.Y * b.Y; }

inline double SquaredDistance(TNodeSimple a, TNodeSimple b) {
  return (a.X - b.X) * (a.X - b.X) + (a.Y - b.Y) * (a.Y - b.Y);
}
inline double Distance(TNodeSimple a, TNodeSimple b) { return std::sqrt(SquaredDistance(a, b)); }

inline TNodeSimple Between(TNodeSimple a, TNodeSimple b, double part) { return a + (b - a) * part; }

// The product is positive when `b` points to the left of `a`.
inline double Cross(TNodeSimple a, TNodeSimple b) { return a.X * b.Y - a.Y * b.X; }

constexpr double Radians(double degrees) { return degrees * std::numbers::pi / 180; }
constexpr double Degrees(double radians) { return radians * 180 / std::numbers::pi; }

// The way of length 1 in a direction.
inline TNodeSimple Towards(double angle) { return {std::cos(angle), std::sin(angle)}; }

// The same way after a quarter turn to the left.
inline TNodeSimple LeftOf(TNodeSimple way) { return {-way.Y, way.X}; }

// Direction of the way from one point to the other, -pi to pi; -pi/2 when they are equal.
double VectorAngle(TNodeSimple from, TNodeSimple to);

// The same direction from 0 to less than 2 pi; 3 pi / 2 when the points are equal.
double DirectionAngle(TNodeSimple from, TNodeSimple to);

// The turn from one direction to another, -pi to pi, positive to the left. The directions may come
// from VectorAngle or from DirectionAngle.
double AngleTurn(double from, double to);

// The turn at `centre` from the direction of `a` to that of `b`, -pi to pi, positive to the left.
double AngleBetween(TNodeSimple a, TNodeSimple centre, TNodeSimple b);

// The distance is positive to the right of the direction from `a` to `b`.
double SignedDistanceToLine(TNodeSimple a, TNodeSimple b, TNodeSimple point);

// Where the endless lines a1-a2 and b1-b2 cross. Lines count as parallel when the cross product of
// the two pieces is below 0.001, which very short pieces reach at any angle.
std::optional<TNodeSimple> LineIntersection(TNodeSimple a1, TNodeSimple a2, TNodeSimple b1,
                                            TNodeSimple b2);

// Where two segments cross, ends included. Segments whose cross product is smaller than the
// tolerance count as parallel.
std::optional<TNodeSimple> SegmentIntersection(TNodeSimple a1, TNodeSimple a2, TNodeSimple b1,
                                               TNodeSimple b2, double tolerance);

// Where the piece from `a` to `b` comes nearest to a point.
struct NearestOnChord {
  double squaredDistance = 0;
  double fraction = 0;  // 0 at `a`, 1 at `b`
};
inline NearestOnChord NearestTo(TNodeSimple point, TNodeSimple a, TNodeSimple b) {
  const TNodeSimple way = b - a, arm = point - a;
  const double along = arm.X * way.X + arm.Y * way.Y, square = way.X * way.X + way.Y * way.Y;
  if (along <= 0 || square == 0) return {SquaredDistance(point, a), 0};
  if (along >= square) return {SquaredDistance(point, b), 1};
  const double across = arm.X * way.Y - arm.Y * way.X;
  return {across * across / square, along / square};
}

TNodeSimple RotatePoint(TNodeSimple centre, TNodeSimple point, double angle);

// Boxes that only touch overlap. `margin` widens the first on every side.
inline bool RectsOverlap(const TRectDbl& a, const TRectDbl& b, double margin = 0) {
  return b.Right >= a.Left - margin && b.Left <= a.Right + margin && b.Top >= a.Bottom - margin &&
         b.Bottom <= a.Top + margin;
}
// It is empty where the boxes lie apart.
inline TRectDbl CommonPart(const TRectDbl& a, const TRectDbl& b) {
  return {std::max(a.Left, b.Left), std::min(a.Top, b.Top), std::min(a.Right, b.Right),
          std::max(a.Bottom, b.Bottom)};
}
inline bool PointInRect(TNodeSimple point, const TRectDbl& box) {  // edges included
  return box.Left <= point.X && point.X <= box.Right && box.Bottom <= point.Y && point.Y <= box.Top;
}
inline bool RectInRect(const TRectDbl& box, const TRectDbl& outer) {  // edges included
  return PointInRect({box.Left, box.Bottom}, outer) && PointInRect({box.Right, box.Top}, outer);
}
inline TRectDbl Widened(const TRectDbl& box, double margin) {  // on every side
  return {box.Left - margin, box.Top + margin, box.Right + margin, box.Bottom - margin};
}
inline TRectDbl MakeRect(TNodeSimple corner, TNodeSimple opposite) {
  TRectDbl box{corner.X, corner.Y, corner.X, corner.Y};
  box.Grow(opposite);
  return box;
}
