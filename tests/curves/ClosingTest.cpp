#include "curves/Closing.h"

#include <gtest/gtest.h>

#include "curves/CurveText.h"

namespace {

TEST(Closing, OnlyAHairBecomesOneNode) {
  const struct {
    const char* what;
    const char* open;
    const char* closed;
  } cases[] = {
      {"an upright side and a level one", "M 0 0 L 9 0 L 9 9 L 0.125 9 L 0.125 0.0625",
       "M 0.125 0 L 9 0 L 9 9 L 0.125 9 Z"},
      {"a bend gives way to a side", "M 0 0 C 0 -9 9 -9 9 0 L 9 9 L 0 9 L 0.125 0.125",
       "M 0.125 0.125 C 0.125 -8.875 9 -9 9 0 L 9 9 L 0 9 Z"},
      {"a bend alone", "M 0 0 C 9 9 -9 9 0 0.0625",
       "M 0 0 C 4.5 4.5 2.25 6.734375 0 6.7265625 C -2.25 6.71875 -4.5 4.46875 0 0 Z"},
      {"an eight", "M 0 0 L 9 9 L 9 0 L 0 9 L 0 0.0625", "M 0 0 L 9 9 L 9 0 L 0 9 Z"},
      {"slanted sides", "M 0.0625 0.0625 L 9 9 L 0 18 L -9 9 L -0.125 0.125",
       "M 0 0 L 9 9 L 0 18 L -9 9 Z"},
      {"a wider gap", "M 0 0 L 9 0 L 0 9 L 0 0.25", "M 0 0 L 9 0 L 0 9 L 0 0.25 Z"},
      {"a tiny triangle", "M 0 0 L 0.125 0 L 0 0.125", "M 0 0 L 0.125 0 L 0 0.125 Z"},
      {"a short side of a closed path", "M 0 0 L 9 0 L 0 9 L 0 0.125 Z",
       "M 0 0 L 9 0 L 0 9 L 0 0.125 Z"},
      {"the end of a thin strip", "M 0 0 L 99 0 L 99 0.125 L 0 0.125",
       "M 0 0 L 99 0 L 99 0.125 L 0 0.125 Z"},
  };
  for (const auto& [what, open, closed] : cases) {
    CurveData curve = CurveOf(open);
    CloseOutline(curve, 0);
    EXPECT_EQ(TextOf(curve), closed) << what;
  }
}

}  // namespace
