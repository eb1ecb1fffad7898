/*
 * Checks that flattened cubics stay within the tolerance of their rule. Random curves of seven
 * kinds are subdivided on the grid and compared, in both directions, with a dense sampling of the
 * same curve.
 */
#include "model/Flatten.h"

#include <gtest/gtest.h>

#include <vector>

#include "base/Random.h"

namespace {

using Cubic = std::array<TNodeSimple, 4>;

// Curves of 0.1 mm to 3 m: any, loops, needles, hairpins and such with handles on their nodes.
Cubic AnyCubic(int kind) {
  // With a random number from 0 to 1 the exponent runs from -1 to 3.5, which spreads the sizes
  // evenly over the powers of ten.
  const double size = std::pow(10, Random() * 4.5 - 1);
  Cubic curve;
  for (TNodeSimple& node : curve) node = {Random() * size, Random() * size};
  auto& [start, out, in, end] = curve;
  // Taken before the end is moved, because kind 6 still needs the old chord after its end falls on
  // the start.
  const TNodeSimple chord = end - start;
  if (kind == 1) end = start;
  if (kind == 2) end = start + TNodeSimple{0.01, 0};
  if (kind == 3) out = start;
  if (kind == 4) in = end;
  // Both handles lie on the line through the nodes, from two chords before the start to three
  // after it, so the curve can double back on itself.
  if (kind == 5) out = start + chord * (Random() * 5 - 2), in = start + chord * (Random() * 5 - 2);
  if (kind == 6) out = start + chord * 9, in = out + TNodeSimple{0.01, 0}, end = start;
  return curve;
}

TNodeSimpleArr DenseSamples(const Cubic& curve) {
  constexpr int kSamples = 1500;
  TNodeSimpleArr samples;
  for (int i = 0; i <= kSamples; ++i) {
    const double t = 1.0 * i / kSamples, s = 1 - t;
    samples.push_back(curve[0] * (s * s * s) + curve[1] * (3 * s * s * t) +
                      curve[2] * (3 * s * t * t) + curve[3] * (t * t * t));
  }
  return samples;
}

// How far the farthest corner or middle of a side lies from the other line.
double Stray(const TNodeSimpleArr& line, const TNodeSimpleArr& other) {
  double farthest = 0;
  for (std::size_t i = 1; i < line.size(); ++i) {
    for (const TNodeSimple point : {line[i], Midpoint(line[i - 1], line[i])}) {
      double nearest = kNothing;
      for (std::size_t k = 1; k < other.size(); ++k)
        nearest = std::min(nearest, NearestTo(point, other[k - 1], other[k]).squaredDistance);
      farthest = std::max(farthest, nearest);
    }
  }
  return std::sqrt(farthest);
}

}  // namespace

TEST(Flattening, NeverLeavesTheCurveByMoreThanItsTolerance) {
  constexpr double kGrid = 0.0005;
  constexpr FlatRule kRules[] = {{.depth = 4, .tolerance = 0.001, .bothHandles = false},
                                 {.depth = 15, .tolerance = 0.01, .evenTolerance = 1e6},
                                 {.depth = 4, .tolerance = 1}};
  for (int i = 0; i < 210; ++i) {
    // Seven kinds and three rules share no factor, so 210 rounds try each of the 21 pairs ten
    // times.
    const Cubic curve = AnyCubic(i % 7);
    const FlatRule& rule = kRules[i % std::size(kRules)];
    // The subdivision hands over only the nodes in between; both ends are added here, unrounded.
    TNodeSimpleArr flat{curve[0]};
    SubdivideCubic(GridNode::At(curve[0]), GridNode::At(curve[1]), GridNode::At(curve[2]),
                   GridNode::At(curve[3]), rule,
                   [&](GridNode node) { flat.push_back(Millimetres(node)); });
    flat.push_back(curve[3]);
    const TNodeSimpleArr samples = DenseSamples(curve);
    // The tolerance is a squared distance: 0.01 allows 0.1 mm, to which the rounding to the grid
    // is added.
    const double allowed = std::sqrt(rule.tolerance) + kGrid;
    // This direction finds parts of the curve that were cut off, the next one finds corners that
    // stick out from it.
    ASSERT_LE(Stray(samples, flat), allowed) << "curve " << i;
    ASSERT_LE(Stray(flat, samples), allowed) << "curve " << i;
  }
}
