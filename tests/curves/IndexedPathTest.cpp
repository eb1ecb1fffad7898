#include "curves/IndexedPath.h"

#include <gtest/gtest.h>

#include "curves/CurveText.h"

namespace {

TEST(IndexedCurve, PlacesPointsAsThePlainCurveDoes) {
  const CurveData curve = CurveOf(
      "M 0 0 L 40 0 C 60 10 60 30 40 40 L 0 40 Z M 10 10 L 30 10 C 0 20 40 30 10 30 Z M 5 -5 L 50 "
      "45");
  const IndexedCurve indexed(curve);
  for (double x = -5; x < 60; x += 1.25) {
    for (double y = -5; y < 50; y += 1.25) {
      for (const double tolerance : {0.0, 0.7})
        ASSERT_EQ(indexed.PlaceOf({x, y}, tolerance), PlaceOf(curve, {x, y}, tolerance))
            << x << " " << y;
    }
  }
}

}  // namespace
