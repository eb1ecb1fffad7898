// Angles, lines and their crossings among the cells of a raster.
#include "centerline/engine/Cells.h"

#include "base/Rounding.h"

namespace centerline {

namespace {

double SineBetween(const Line& one, const Line& other) { return one.a * other.b - other.a * one.b; }

// 0 at `from` and 1 at `to`, measured on the axis along which they lie farther apart.
double ShareAlong(TNodeSimple place, Cell from, Cell to) {
  if (from == to) return 0;
  const Cell way = to - from;
  return std::abs(way.col) < std::abs(way.row) ? (place.Y - from.row) / way.row
                                               : (place.X - from.col) / way.col;
}

}  // namespace

Cell CellAt(TNodeSimple place) {
  constexpr double kNoise = 1e-7;  // a computed 149.99999999 is the cell 150
  constexpr double kFar = 1e8;     // leaves room to compute with the cell
  return {static_cast<int>(Trunc(std::clamp(place.Y, -kFar, kFar), kNoise)),
          static_cast<int>(Trunc(std::clamp(place.X, -kFar, kFar), kNoise))};
}

double AngleAt(Cell a, Cell vertex, Cell b) {
  constexpr double kInLine = 0.999;  // the cosine of two and a half degrees
  if (vertex == a || vertex == b) return 0;
  const double cosine =
      Dot(PlaceOf(a - vertex), PlaceOf(b - vertex)) / (Apart(a, vertex) * Apart(b, vertex));
  if (cosine > kInLine) return 0;
  if (cosine < -kInLine) return 180;
  return Degrees(std::acos(cosine));
}

Line::Line(Cell from, Cell to) {
  if (from == to) return;
  const double length = Apart(from, to);
  a = (to.col - from.col) / length;
  b = (from.row - to.row) / length;
  c = Cross(PlaceOf(from), PlaceOf(to)) / length;
}

bool Parallel(const Line& one, const Line& other) {
  constexpr double kLeastSine = 0.01;
  return std::abs(SineBetween(one, other)) < kLeastSine;
}

bool Coincide(const Line& one, const Line& other) {
  return Parallel(one, other) && std::abs(one.c * other.b - other.c * one.b) < 1 &&
         std::abs(one.c * other.a - other.c * one.a) < 1;
}

std::optional<TNodeSimple> Intersection(const Line& one, const Line& other) {
  if (Parallel(one, other)) return std::nullopt;
  const double sine = SineBetween(one, other);
  return TNodeSimple{(one.c * other.a - other.c * one.a) / sine,
                     (other.c * one.b - one.c * other.b) / sine};
}

TNodeSimple FootOn(const Line& line, TNodeSimple place) {
  const TNodeSimple normal{line.b, line.a};
  return place - normal * (Dot(normal, place) + line.c);
}

bool StrictlyBetween(TNodeSimple place, Cell from, Cell to) {
  const double share = ShareAlong(place, from, to);
  return 0 < share && share < 1;
}

std::int64_t ClampToSegmentEnd(TNodeSimple& place, Cell from, Cell to) {
  const double share = ShareAlong(place, from, to);
  if (from != to && 0 <= share && share <= 1) return 0;
  const TNodeSimple end = PlaceOf(share > 1 ? to : from);
  const double way = SquaredDistance(place, end);
  place = end;
  return Trunc(way);
}

}  // namespace centerline
