#include "curves/ReduceNodes.h"

#include <gtest/gtest.h>

#include <numbers>

#include "curves/CurveMeasure.h"
#include "curves/CurveText.h"

namespace {

// Both curves lie within this distance of each other.
bool AreWithin(const CurveData& a, const CurveData& b, double distance) {
  for (const auto& [from, to] : {std::pair(&a, &b), {&b, &a}}) {
    for (const CurvePath& path : from->paths) {
      const int steps = std::max(4, 4000 / path.SegmentCount());
      for (int i = 0; i < path.SegmentCount() * steps; ++i) {
        const TNodeSimple point = PointOf(SegmentOf(path, i / steps), 1.0 * (i % steps) / steps);
        if (!HitAt(*to, point, distance)) return false;
      }
    }
  }
  return true;
}

// A flower of 720 chords; without petals it is a circle.
CurveData Flower(double petals) {
  constexpr int kChords = 720;
  CurveData curve;
  AddSubPath(curve, {50 + petals, 0});
  for (int i = 1; i < kChords; ++i) {
    const double angle = 2 * std::numbers::pi * i / kChords;
    AppendLine(curve, 0, RotatePoint({}, {50 + petals * std::cos(5 * angle), 0}, angle));
  }
  SetClosed(curve, 0, true);
  return curve;
}

TEST(ReduceNodesTest, KeepsCornersAndEnds) {
  for (const auto& [given, tolerance, reduced] : {
           std::tuple("M 0 0 L 0 5 L 0 10 L 5 10 L 10 10 L 10 0 L 5 0 Z", 0.0,
                      "M 0 0 L 0 10 L 10 10 L 10 0 Z"),
           {"M 0 0 L 50 0.005 L 100 0 L 100 0.5", 1, "M 0 0 L 100 0 L 100 0.5"},
           {"M 0 0 L 50 1 L 100 0", 0.01, "M 0 0 L 50 1 L 100 0"},
           {"M 0 0 L 10 0 L 5 0", 1, "M 0 0 L 10 0 L 5 0"},
           {"M 0 0 L 5 0.1 L 10 0 L 5 -0.1 Z", 1, "M 0 0 L 5 0.1 L 10 0 L 5 -0.1 Z"},
       }) {
    CurveData curve = CurveOf(given);
    ReduceNodes(curve, tolerance);
    EXPECT_EQ(TextOf(curve), reduced);
  }
}

TEST(ReduceNodesTest, FitsFewCubicsWithinTheTolerance) {
  CurveData split = CurveOf("M 0 0 C 30 80 70 -40 100 20");
  for (const double at : {0.7, 0.5, 0.3}) InsertNode(split, 0, 0, at);
  for (const auto& [given, tolerance, most] : {std::tuple(Flower(0), 0.01, 8u),
                                               {Flower(10), 0.01, 40u},
                                               {Flower(10), 1, 12u},
                                               {split, 0.01, 2u}}) {
    CurveData curve = given;
    ReduceNodes(curve, tolerance);
    EXPECT_LE(curve.paths[0].nodes.size(), most);
    EXPECT_EQ(curve.paths[0].nodes[0].id, given.paths[0].nodes[0].id);
    EXPECT_TRUE(AreWithin(curve, given, tolerance)) << tolerance;
  }
}

}  // namespace
