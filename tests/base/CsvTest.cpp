// A cell stays one cell, whatever it holds.
#include "base/Csv.h"

#include <gtest/gtest.h>

TEST(Csv, QuotesOnlyWhatWouldBreakTheTable) {
  const std::string cells[] = {"1,5", "", "a;b", "3\" pipe", "two\nlines"};
  EXPECT_EQ(CsvLine(cells), "1,5;;\"a;b\";\"3\"\" pipe\";\"two\nlines\";");
}
