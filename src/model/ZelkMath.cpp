/*
 * Works out directions, turns, signed distances, crossings and rotations in the plane.
 * DirectionAngle and AngleBetween build on VectorAngle and take over its answer for equal points,
 * while the two crossing functions solve for fractions along the lines and give nothing when these
 * are parallel.
 */
#include "model/ZelkMath.h"

#include <numbers>

using std::numbers::pi;

double VectorAngle(TNodeSimple from, TNodeSimple to) {
  const double dx = to.X - from.X, dy = to.Y - from.Y;
  // Equal points end here as well, with -pi / 2, where atan2 would give 0.
  if (dx == 0) return dy > 0 ? pi / 2 : -pi / 2;
  if (dy == 0) return dx > 0 ? 0 : pi;
  return std::atan2(dy, dx);
}

double DirectionAngle(TNodeSimple from, TNodeSimple to) {
  const double angle = VectorAngle(from, to);
  // A tiny negative angle would be rounded up to a whole turn.
  return angle < 0 ? std::min(angle + 2 * pi, std::nextafter(2 * pi, 0.0)) : angle;
}

double AngleTurn(double from, double to) {
  // With both directions brought to 0 to 2 pi, one correction by a whole turn is enough: from 350
  // to 10 degrees gives -340 first, then 20.
  const double turn = (to < 0 ? to + 2 * pi : to) - (from < 0 ? from + 2 * pi : from);
  if (turn > pi) return turn - 2 * pi;
  return turn < -pi ? turn + 2 * pi : turn;
}

double AngleBetween(TNodeSimple a, TNodeSimple centre, TNodeSimple b) {
  if (b == centre) return -pi / 2;
  return std::remainder(VectorAngle(centre, b) - VectorAngle(centre, a), 2 * pi);
}

double SignedDistanceToLine(TNodeSimple a, TNodeSimple b, TNodeSimple point) {
  const double square = SquaredDistance(a, b);
  if (square == 0) return Distance(b, point);
  return ((point.X - b.X) * (b.Y - a.Y) - (point.Y - b.Y) * (b.X - a.X)) / std::sqrt(square);
}

std::optional<TNodeSimple> LineIntersection(TNodeSimple a1, TNodeSimple a2, TNodeSimple b1,
                                            TNodeSimple b2) {
  const TNodeSimple a = a2 - a1, b = b2 - b1;
  const double determinant = b.Y * a.X - b.X * a.Y;
  if (std::abs(determinant) < 0.001) return std::nullopt;
  return a1 + a * ((b.X * (a1.Y - b1.Y) - b.Y * (a1.X - b1.X)) / determinant);
}

std::optional<TNodeSimple> SegmentIntersection(TNodeSimple a1, TNodeSimple a2, TNodeSimple b1,
                                               TNodeSimple b2, double tolerance) {
  const TNodeSimple a = a2 - a1, b = b2 - b1, gap = a1 - b1;
  const double determinant = a.Y * b.X - a.X * b.Y;
  // The test for 0 is needed when the tolerance is 0, as GapBetween passes it. Parallel segments
  // give no crossing even where they lie on each other.
  if (determinant == 0 || tolerance > std::abs(determinant)) return std::nullopt;
  const double onA = (gap.X * b.Y - gap.Y * b.X) / determinant;
  const double onB = (gap.X * a.Y - gap.Y * a.X) / determinant;
  // Written as a negation so that a fraction that is not a number gives no crossing either.
  if (!(onA >= 0 && onA <= 1 && onB >= 0 && onB <= 1)) return std::nullopt;
  return a1 + a * onA;
}

TNodeSimple RotatePoint(TNodeSimple centre, TNodeSimple point, double angle) {
  const double cosine = std::cos(angle), sine = std::sin(angle);
  const TNodeSimple arm = point - centre;
  return centre + TNodeSimple{arm.X * cosine - arm.Y * sine, arm.X * sine + arm.Y * cosine};
}
