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
