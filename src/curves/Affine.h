// Maps of the plane that keep lines straight: how files and shapes place their content.
#pragma once

#include <cmath>

#include "model/ZelkMath.h"

// x' = a x + c y + e, y' = b x + d y + f
struct Affine {
  double a = 1, b = 0, c = 0, d = 1, e = 0, f = 0;

  TNodeSimple operator()(TNodeSimple p) const {
    return {a * p.X + c * p.Y + e, b * p.X + d * p.Y + f};
  }
  friend bool operator==(const Affine&, const Affine&) = default;
};

inline Affine operator*(const Affine& second, const Affine& first) {  // first, then second
  const TNodeSimple origin = second({first.e, first.f});
  return {second.a * first.a + second.c * first.b,
          second.b * first.a + second.d * first.b,
          second.a * first.c + second.c * first.d,
          second.b * first.c + second.d * first.d,
          origin.X,
          origin.Y};
}
inline double Determinant(const Affine& map) { return map.a * map.d - map.b * map.c; }
inline double ScaleOf(const Affine& map) { return std::sqrt(std::abs(Determinant(map))); }
// How long a line of length 1 can become.
inline double LargestScaleOf(const Affine& map) {
  return (std::hypot(map.a + map.d, map.b - map.c) + std::hypot(map.a - map.d, map.b + map.c)) / 2;
}
inline Affine Inverse(const Affine& map) {  // whose determinant isn't 0
  const double whole = Determinant(map);
  const Affine turned{map.d / whole, -map.b / whole, -map.c / whole, map.a / whole};
  const TNodeSimple origin = turned({-map.e, -map.f});
  return {turned.a, turned.b, turned.c, turned.d, origin.X, origin.Y};
}
