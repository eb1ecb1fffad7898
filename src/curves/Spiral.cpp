#include "curves/Spiral.h"

#include <numbers>

#include "curves/CurveEdit.h"

// Each cubic has the spiral's own points and directions at its ends, and handles as long as those
// of a circular arc.
CurveData SpiralOutline(double radius, int turns) {
  constexpr int kPiecesPerTurn = 8;
  constexpr double kStep = 2 * std::numbers::pi / kPiecesPerTurn;
  const int pieces = turns * kPiecesPerTurn;
  const double handle = 4.0 / 3 * std::tan(kStep / 4);
  const double growth = radius / (pieces * kStep);  // per radian
  CurveData curve;
  AddSubPath(curve, {});
  TNodeSimple control{growth * handle, 0};
  for (int i = 1; i <= pieces; ++i) {
    const double angle = i % kPiecesPerTurn * kStep, distance = radius * i / pieces;
    const TNodeSimple outward = Towards(angle);
    const TNodeSimple point = outward * distance;
    const TNodeSimple velocity = outward * growth + LeftOf(point);
    AppendCurve(curve, 0, point, control, point - velocity * handle);
    control = point + velocity * handle;
  }
  FindSmoothNodes(curve.paths[0]);
  return curve;
}
