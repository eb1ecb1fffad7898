#include "curves/Winding.h"

#include <gtest/gtest.h>

#include "curves/CurveText.h"

namespace {

TEST(Winding, LettersLoseTheLinesWhereTheirStrokesCross) {
  const std::string ring = "M 0 0 L 9 0 L 9 9 L 0 9 Z M 2 2 L 2 7 L 7 7 L 7 2 Z";
  const struct {
    const char* what;
    std::string letter;
    std::string area;
  } cases[] = {
      {"an O", ring, ring},
      {"a Q, whose tail begins in its hole", ring + " M 5 3 L 5 -3 L 6 -3 L 6 3 Z",
       "M 0 0 L 5 0 L 5 -3 L 6 -3 L 6 0 L 9 0 L 9 9 L 0 9 Z "
       "M 2 2 L 2 7 L 7 7 L 7 2 L 6 2 L 6 3 L 5 3 L 5 2 Z"},
      {"a stroke that crosses itself",
       "M 0 2 L 9 2 L 9 9 L 4 9 L 4 0 L 6 0 L 6 7 L 7 7 L 7 4 L 0 4 Z",
       "M 0 2 L 4 2 L 4 0 L 6 0 L 6 2 L 9 2 L 9 9 L 4 9 L 4 4 L 0 4 Z M 6 4 L 6 7 L 7 7 L 7 4 Z"},
  };
  for (const auto& [what, letter, area] : cases) {
    EXPECT_EQ(TextOf(AreaByWinding(CurveOf(letter))), area) << what;
  }
}

}  // namespace
