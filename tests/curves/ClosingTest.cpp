/*
 * Tests how an open path is closed and how a path that merely looks closed is recognised.
 * CloseOutline changes a curve in place, and the outcome is compared as text: either the two ends
 * merge into one node or a closing side bridges them. EndsWhereItBegan only judges a path, by its
 * gap and its form.
 */
#include "curves/Closing.h"

#include <gtest/gtest.h>

#include "curves/CurveText.h"

namespace {

TEST(Closing, OnlyAHairBecomesOneNode) {
  // Where two straight sides meet, the new node is the point where their lines cross: a level side
  // at y = 0 and an upright one at x = 0.125 give 0.125 0. A bend follows the side instead, and
  // its control moves along, from 0 -9 to 0.125 -8.875. Tiny shapes and thin strips keep both
  // nodes, since merging them would spoil the form.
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

TEST(Closing, OutlinesEndWhereTheyBeganAndLinesDoNot) {
  // The plate may miss its start by 0.02 in both directions, while a gap of 0.05 counts as open. A
  // line that returns on itself encloses nothing, so it is no outline even when its ends meet
  // exactly.
  const struct {
    const char* what;
    const char* path;
    bool ends;
  } cases[] = {
      {"a plate", "M 0 0 L 9 0 L 9 9 L 0 9 L 0 0", true},
      {"rounded numbers that add up", "M 0 0 L 9 0 L 9 9 L 0 9 L 0.02 0.02", true},
      {"a gap that may hold a part", "M 3 3 L 6 0 L 9 3 L 9 9 L 3 9 L 3 3.05", false},
      {"a loop of one bend", "M 0 0 C 9 9 -9 9 0 0", true},
      {"a stroke that bends back", "M 0 0 C 9 9 -9 9 0 0.03", false},
      {"a line there and back", "M 0 0 L 5 5 L 9 0 L 5 5 L 0 0", false},
      {"the same, rounded", "M 0 0 L 5 5 L 9 0 L 5.01 5 L 0.01 0", false},
      {"short steps round a hole",
       "M 0.1 0 L 0.07 0.07 L 0 0.1 L -0.07 0.07 L -0.1 0 L -0.07 -0.07 L 0 -0.1 L 0.07 -0.07 "
       "L 0.1 0",
       true},
  };
  for (const auto& [what, path, ends] : cases)
    EXPECT_EQ(EndsWhereItBegan(CurveOf(path).paths[0]), ends) << what;
}

}  // namespace
