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

TEST(Winding, FillsWhatPathsRunRoundHoweverTheyLie) {
  const std::string plate = "M 0 0 L 9 0 L 9 9 L 0 9 Z", hole = "M 2 2 L 2 7 L 7 7 L 7 2 Z";
  const std::string across = "M 6 3 L 12 3 L 12 6 L 6 6 Z", beside = "M 9 0 L 9 9 L 12 9 L 12 0 Z";
  const std::string shown = plate + " " + hole;
  const struct {
    const char* what;
    std::string paths;
    std::vector<std::string> curves;
  } cases[] = {
      {"a plate with its hole", shown, {shown}},
      {"two that overlap", plate + " " + across, {plate, across}},
      {"all drawn twice", shown + " " + shown, {shown}},
      {"a bar across the edge of the hole",
       shown + " M 4 4 L 8 4 L 8 5 L 4 5 Z",
       {plate + " M 2 2 L 2 7 L 7 7 L 7 5 L 4 5 L 4 4 L 7 4 L 7 2 Z"}},
      {"holes that cross beyond the plate",
       plate + " M 6 1 L 6 5 L 12 5 L 12 1 Z M 7 3 L 7 8 L 11 8 L 11 3 Z",
       {"M 0 0 L 9 0 L 9 1 L 6 1 L 6 5 L 7 5 L 7 3 L 9 3 L 9 1 L 12 1 L 12 5 L 11 5 L 11 8 L 9 8 "
        "L 9 9 L 0 9 Z M 9 5 L 9 8 L 7 8 L 7 5 Z"}},
      {"neighbours that turn apart, and a hole that begins on an edge",
       plate + " " + beside + " M 0 4 L 4 6 L 4 2 Z",
       {plate + " " + beside + " M 0 4 L 4 6 L 4 2 Z"}},
  };
  for (const auto& [what, paths, expected] : cases) {
    std::int64_t work = 1'000'000;
    std::vector<std::string> curves;
    for (const CurveData& curve : FilledByWinding(CurveOf(paths), work))
      curves.push_back(TextOf(curve));
    EXPECT_EQ(curves, expected) << what;
  }
}

// Programs that fill by winding are told of these.
TEST(Winding, KnowsCurvesWithHolesOrCrossings) {
  const auto comb = [](double tipInTheMiddle) {
    std::string teeth = "M 0 0";
    for (int x = 0; x < 900; x += 2)
      teeth += " L " + std::to_string(x + (x == 450 ? tipInTheMiddle : 1)) + " 9 L " +
               std::to_string(x + 2) + " 0";
    return teeth + " L 900 -1 L 0 -1 Z";
  };
  const std::string plate = "M 0 0 L 9 0 L 9 9 L 0 9 Z";
  const struct {
    const char* what;
    std::string paths;
    bool has;
  } cases[] = {
      {"a plate", plate, false},
      {"a plate with its hole", plate + " M 2 2 L 2 7 L 7 7 L 7 2 Z", true},
      {"two beside each other", plate + " M 20 0 L 29 0 L 29 9 Z", false},
      {"two that overlap", plate + " M 6 3 L 12 3 L 12 6 L 6 6 Z", true},
      {"a comb", comb(1), false},
      {"a comb with a tooth across the next one", comb(4), true},
  };
  for (const auto& [what, paths, has] : cases) {
    std::int64_t work = 1'000'000;
    EXPECT_EQ(HasHolesOrCrossings(CurveOf(paths), work), has) << what;
  }
}

}  // namespace
