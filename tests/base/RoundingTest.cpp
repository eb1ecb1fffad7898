/*
 * Tests rounding where plain arithmetic would be wrong by a hair: at halves, just short of a whole
 * number, and where a step divides a length almost exactly.
 */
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

TEST(Rounding, AWrittenSizeIsCutButNotForWhatNoDrawingTells) {
  // The measure is divided by the unit and then cut: 99.9 / 1000 = 0.0999 shows as 0.09, but
  // 119.99999 counts as 120.
  const struct {
    double measure;
    int decimals;
    double unit, shown;
  } cases[] = {{123.456, 2, 1, 123.45},   {119.99999, 2, 1, 120}, {119.998, 2, 1, 119.99},
               {119.9989, 3, 1, 119.998}, {99.99, 0, 1, 99},      {-119.99999, 2, 1, -120},
               {290, 2, 1000, 0.29},      {99.9, 2, 1000, 0.09},  {50.79999, 2, 25.4, 2}};
  for (const auto& [measure, decimals, unit, shown] : cases)
    EXPECT_EQ(CutToDecimals(measure, decimals, unit), shown) << measure;
}

TEST(Rounding, WhatFitsExactlyFits) {
  // Here times is how many whole steps fit and pieces how many cover the length. The slack is for
  // the total: 200 steps of 5.00002 overshoot 1000 by 0.004 and still fit, 100 steps of 10.0001
  // overshoot by 0.01 and don't.
  const struct {
    double length, step;
    int times, pieces;
  } cases[] = {{1000, 250, 4, 4},        {999.99999, 250, 4, 4},
               {1000, 250.00001, 4, 4},  {1000.00001, 250, 4, 4},
               {999.99, 250, 3, 4},      {1000.01, 250, 4, 5},
               {66, 1.1, 60, 60},        {1000, 5.00002, 200, 200},
               {1000, 10.0001, 99, 100}, {1000, 100.00015, 10, 10},
               {0, 250, 0, 0},           {-300, 250, 0, 0}};
  for (const auto& [length, step, times, pieces] : cases) {
    EXPECT_EQ(TimesIn(length, step), times) << length << " by " << step;
    EXPECT_EQ(PiecesOf(length, step), pieces) << length << " by " << step;
  }
  EXPECT_TRUE(Fits(250.00001, 250));
  EXPECT_FALSE(Fits(250.01, 250));
}
