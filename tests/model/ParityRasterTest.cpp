#include "model/ParityRaster.h"

#include <gtest/gtest.h>

namespace {

TEST(ParityRaster, FindsAreaAndCentreWithinACell) {
  const struct {
    double left, width, height;
  } cases[] = {{0, 40, 20}, {-7, 0.3, 0.5}, {3, 1234.5, 1}};
  for (const auto& [left, width, height] : cases) {
    TZelkShapes shapes;
    shapes.AddShapeRectangle({left, height, left + width, 0});
    const ParityRaster raster = RasterOf(shapes, 2056);
    const double cell = std::max({width, height, 1.0}) / 2056;
    EXPECT_NEAR(raster.Area, width * height, (width + height) * cell);
    EXPECT_NEAR(raster.Centre.X, left + width / 2, cell);
    EXPECT_NEAR(raster.Centre.Y, height / 2, cell);
  }
}

TEST(ParityRaster, WhatTwoShapesCoverIsOutside) {
  TZelkShapes shapes;
  shapes.AddShapeCircle({50, 50}, 50);
  shapes.AddShapeCircle({50, 50}, 30);
  EXPECT_NEAR(RasterOf(shapes, 1000).Area, 3.14159265 * (2500 - 900), 10);
}

}  // namespace
