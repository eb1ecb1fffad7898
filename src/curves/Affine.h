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
