#include "model/ZelkMath.h"

#include <gtest/gtest.h>

#include <numbers>

using std::numbers::pi;

TEST(ZelkMath, DirectionsAndTurns) {
  EXPECT_DOUBLE_EQ(VectorAngle({0, 0}, {0, 0}), -pi / 2);
  EXPECT_DOUBLE_EQ(VectorAngle({0, 0}, {-1, 0}), pi);
  EXPECT_DOUBLE_EQ(VectorAngle({0, 0}, {-1, -1}), -3 * pi / 4);
  EXPECT_DOUBLE_EQ(AngleBetween({1, 0}, {0, 0}, {0, 1}), pi / 2);
  EXPECT_DOUBLE_EQ(AngleBetween({-1, 1}, {0, 0}, {-1, -1}), pi / 2);  // over the negative x axis
  EXPECT_DOUBLE_EQ(AngleBetween({1, 0}, {0, 0}, {0, 0}), -pi / 2);
}

TEST(ZelkMath, DistanceToALineIsPositiveOnItsRight) {
  EXPECT_DOUBLE_EQ(SignedDistanceToLine({0, 0}, {10, 0}, {5, -2}), 2);
  EXPECT_DOUBLE_EQ(SignedDistanceToLine({0, 0}, {10, 0}, {5, 2}), -2);
  EXPECT_DOUBLE_EQ(SignedDistanceToLine({1, 1}, {1, 1}, {4, 5}), 5);
}

TEST(ZelkMath, Crossings) {
  EXPECT_EQ(SegmentIntersection({0, 0}, {10, 0}, {10, -5}, {10, 5}, 0.001), (TNodeSimple{10, 0}));
  EXPECT_EQ(SegmentIntersection({0, 0}, {10, 0}, {11, -5}, {11, 5}, 0.001), std::nullopt);
  EXPECT_EQ(SegmentIntersection({0, 0}, {10, 0}, {10, -5}, {10, 5}, 101), std::nullopt);
  EXPECT_EQ(SegmentIntersection({0, 0}, {10, 0}, {0, 0}, {10, 0}, 0), std::nullopt);
  EXPECT_EQ(LineIntersection({0, 0}, {1, 0}, {5, 1}, {5, 2}), (TNodeSimple{5, 0}));
  EXPECT_EQ(LineIntersection({0, 0}, {0.01, 0}, {5, 1}, {5, 1.01}), std::nullopt);
}

TEST(ZelkMath, FullCircleDirectionsAndTheirTurns) {
  constexpr double kPi = std::numbers::pi;
  EXPECT_DOUBLE_EQ(DirectionAngle({}, {}), 1.5 * kPi);
  EXPECT_DOUBLE_EQ(DirectionAngle({}, {1, -1}), 1.75 * kPi);
  EXPECT_LT(DirectionAngle({}, {1, -1e-30}), 2 * kPi);
  EXPECT_NEAR(AngleTurn(-0.1, 0.2), 0.3, 1e-12);
  EXPECT_NEAR(AngleTurn(0.2, 2 * kPi - 0.1), -0.3, 1e-12);
  EXPECT_EQ(AngleTurn(0, kPi), kPi);
  EXPECT_EQ(AngleTurn(kPi, 0), -kPi);
}
