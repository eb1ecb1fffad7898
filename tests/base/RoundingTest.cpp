#include "base/Rounding.h"

#include <gtest/gtest.h>

TEST(Rounding, HalvesGoToTheEvenNeighbour) {
  EXPECT_EQ(Round(2.5), 2);
  EXPECT_EQ(Round(3.5), 4);
  EXPECT_EQ(Round(-2.5), -2);
}

TEST(Rounding, TruncForgivesTheSlack) {
  EXPECT_EQ(Trunc(0.7 * 1000 - 1e-10), 699);
  EXPECT_EQ(Trunc(0.7 * 1000 - 1e-10, 1e-6), 700);
  EXPECT_EQ(Trunc(-3.9), -3);
}

TEST(Rounding, WhatFitsExactlyFits) {
  const struct {
    double length, step;
    int times, pieces;
  } cases[] = {{1000, 250, 4, 4},       {999.99999, 250, 4, 4}, {1000, 250.00001, 4, 4},
               {1000.00001, 250, 4, 4}, {999.99, 250, 3, 4},    {1000.01, 250, 4, 5},
               {66, 1.1, 60, 60},       {0, 250, 0, 0},         {-300, 250, 0, 0}};
  for (const auto& [length, step, times, pieces] : cases) {
    EXPECT_EQ(TimesIn(length, step), times) << length << " by " << step;
    EXPECT_EQ(PiecesOf(length, step), pieces) << length << " by " << step;
  }
  EXPECT_TRUE(Fits(250.00001, 250));
  EXPECT_FALSE(Fits(250.01, 250));
}
