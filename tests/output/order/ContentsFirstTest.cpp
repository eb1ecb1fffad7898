#include "output/order/ContentsFirst.h"

#include <gtest/gtest.h>

#include "output/Outlines.h"

namespace output {

namespace {

using Order = std::vector<int>;

Order CutOrderOf(const TZelkShapes& shapes, const ContentRule& rule = {}) {
  Order drawn;
  for (int i = 0; i < shapes.ShapeCount(); ++i) drawn.push_back(i);
  return ContentsFirst(shapes, drawn, rule);
}

const TZelkOnePath kPlate = SquarePath(0, 0, 100), kHole = SquarePath(40, 40, 20);

TEST(ContentsFirst, WhatWouldBeCutInALoosePartComesBeforeIt) {
  // Its leads reach 5 mm out of it, into the next plate.
  const TZelkOnePath withLeads =
      PathThrough({{-5, 0}, {0, 0}, {0, 100}, {100, 100}, {100, 0}, {0, 0}, {0, -5}});
  const TZelkOnePath left = SquarePath(-103, 0, 100);
  const struct {
    std::vector<TZelkOnePath> paths;
    Order order;
  } cases[] = {
      {{kPlate, SquarePath(200, 0, 9), kHole}, {2, 0, 1}},
      {{kPlate, kPlate, kHole, SquarePath(45, 45, 9)}, {3, 2, 0, 1}},
      {{kPlate, SquarePath(-5, 30, 90), kHole}, {2, 0, 1}},
      {{kPlate, PathThrough({{50, 0}, {50, 30}})}, {1, 0}},
      {{kPlate, PathThrough({{-9, 50}, {9, 50}})}, {1, 0}},
      {{kPlate, PathThrough({{-9, 50}, {200, 50}})}, {1, 0}},
      {{kPlate, PathThrough({{50, 0}, {50, -9}}), PathThrough({{0, 0}, {0, 200}})}, {0, 1, 2}},
      {{withLeads, left, kHole}, {2, 0, 1}},
      {{left, withLeads}, {0, 1}}};
  for (const auto& [paths, order] : cases) EXPECT_EQ(CutOrderOf(ShapesOfPaths(paths)), order);
}

TEST(ContentsFirst, ARingRoundTheHoleOfAPlateIsCutBeforeThePlate) {
  TZelkShapes shapes = ShapesOfPaths({kPlate, SquarePath(30, 30, 40)});
  shapes.Shape[0].AddPath(kHole);
  EXPECT_EQ(CutOrderOf(shapes), (Order{1, 0}));
  std::swap(shapes.Shape[0], shapes.Shape[1]);
  EXPECT_EQ(CutOrderOf(shapes), (Order{0, 1}));
}

TEST(ContentsFirst, ALineThatEndsAtAPartDoesNotLieInTheWayRoundIt) {
  const TZelkShapes shapes =
      ShapesOfPaths({SquarePath(-1.5, -1.5, 103), PathThrough({{150, 50}, {100, 50}})});
  EXPECT_EQ(CutOrderOf(shapes), (Order{1, 0}));
  EXPECT_EQ(CutOrderOf(shapes, {.aside = 1.5}), (Order{0, 1}));
}

}  // namespace

}  // namespace output
