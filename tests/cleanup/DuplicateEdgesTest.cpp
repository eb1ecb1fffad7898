#include "cleanup/DuplicateEdges.h"

#include "cleanup/CleanupTest.h"

namespace cleanup {

namespace {

using DuplicateEdges = CleanupTest;

TEST_F(DuplicateEdges, TakesFromTheLaterPathWhatBothHave) {
  const struct {
    const char *what, *first, *second, *left;
  } cases[] = {
      {"a shared edge", "M 0 0 L 9 0 L 9 9 L 0 9 Z", "M 20 0 L 20 9 L 9 9 L 9 0 Z",
       "M 9 0 L 20 0 L 20 9 L 9 9"},
      {"backwards", "M 0 0 L 9 0", "M 9 0 L 0 0", ""},
      {"short on long", "M 0 0 L 9 0", "M 2 0 L 5 0", ""},
      {"long on short", "M 5 0 L 2 0", "M 0 0 L 9 0", "M 5 0 L 9 0 M 0 0 L 2 0"},
      {"a common start", "M 0 0 L 2 0", "M 0 0 L 9 0", "M 2 0 L 9 0"},
      {"in part", "M 0 0 L 5 5", "M 9 9 L 3 3", "M 9 9 L 5 5"},
      {"end to end", "M 0 0 L 9.0005 0", "M 9 0 L 20 0 L 20 9 Z", "M 9 0 L 20 0 L 20 9 Z"},
      {"a cubic backwards", "M 0 0 C 1 5 8 5 9 0", "M 9 0 C 8 5 1 5 0 0", ""},
      {"other handles", "M 0 0 C 1 5 8 5 9 0", "M 0 0 C 1 5 8 6 9 0", "M 0 0 C 1 5 8 6 9 0"},
      {"a line on a cubic", "M 0 0 C 3 0 6 0 9 0", "M 0 0 L 9 0", "M 0 0 L 9 0"},
      {"back over itself", "M 0 5 L 9 5", "M 0 0 L 9 0 L 2 0", "M 0 0 L 9 0 L 2 0"}};
  for (const auto& [what, first, second, left] : cases) {
    std::vector curves{CurveOf(first), CurveOf(second)};
    ProcessDuplicatedEdges(curves, 0.001, unseen);
    EXPECT_EQ(TextOf(curves[0]), first) << what;
    EXPECT_EQ(TextOf(curves[1]), left) << what;
  }
}

TEST_F(DuplicateEdges, LosesNoStrokeAndASecondRunChangesNothing) {
  std::mt19937 random(1);
  for (int trial = 0; trial < 30; ++trial) {
    std::vector<CurveData> curves;
    CurveData before, after;
    for (int i = 0; i < 5; ++i)
      AppendCurveData(before, curves.emplace_back(Scribble(random, 2, 6, 4)));
    ProcessDuplicatedEdges(curves, 0.001, unseen);
    for (const CurveData& curve : curves) AppendCurveData(after, curve);
    EXPECT_LT(LengthOf(after), LengthOf(before));
    for (const auto& [one, other] : {std::pair(&before, &after), {&after, &before}}) {
      for (const CurvePath& path : one->paths) {
        for (double at = 0; at < LengthOf(path); at += 3.1)
          ASSERT_TRUE(HitAt(*other, PlaceAt(path, at).point, 0.001)) << trial;
      }
    }
    EXPECT_EQ(ProcessDuplicatedEdges(curves, 0.001, unseen), std::vector(5, false)) << trial;
  }
}

TEST_F(DuplicateEdges, ComesToAnEndWhereLinesAreOffByTheTolerance) {
  const std::string thirds = "M 0 -0.6666666666666667 L ";
  std::vector curves{CurveOf(thirds + "44 -0.6666666666666667 L 0 -0.6666666666666667"),
                     CurveOf(thirds + "34 0.3333333333333333")};
  ProcessDuplicatedEdges(curves, 1, unseen);
  EXPECT_TRUE(curves[1].paths.empty());
}

// Parts of many widths in rows, with the gaps that nesting leaves between them.
TEST_F(DuplicateEdges, LeavesEachCommonEdgeOfANestedSheetOnce) {
  const double gap = 0.002;
  std::vector<CurveData> parts;
  for (int row = 0; row < 6; ++row) {
    const double bottom = row * (20 + gap), width = 120.0 / (row + 1);
    for (int i = 0; i <= row; ++i) {
      const double left = i * width + row % 2 * gap;
      parts.push_back(CurveOf(BoxText(left, bottom, left + width, bottom + 20)));
    }
  }
  std::mt19937 random(1);
  for (int trial = 0; trial < 20; ++trial) {
    std::ranges::shuffle(parts, random);
    std::vector<CurveData> cut = parts;
    ProcessDuplicatedEdges(cut, EdgeRule().tolerance, unseen);
    CurveData all;
    for (const CurveData& part : cut) AppendCurveData(all, part);
    const double levels = 7 * 120, uprights = (2 + 3 + 4 + 5 + 6 + 7) * 20;
    EXPECT_NEAR(LengthOf(all), levels + uprights, 0.1) << trial;
  }
}

TEST_F(DuplicateEdges, WorksOnCopiesOrInPlaceInOneStep) {
  DrawRectangle("a", 6, 0, 16, 10);
  DrawRectangle("b", 16.01, 0, 26.01, 10);  // Rounded, 16.01 is more than 0.01 above 16.
  const Texts shapes = run.Shapes();
  Perform("--tool 35 --press Apply");
  ExpectNear(BoxOf(Curves().front()), {40.022, 10, 50.022, 0});
  EXPECT_EQ(LengthOf(Curves().front()), 30);
  EXPECT_EQ(Selected(), "ab");
  run.Undo();
  EXPECT_EQ(run.Shapes(), shapes);
  Perform("--select b,a --tool 35 --set FLeaveOriginal=0 --press Apply");
  ASSERT_EQ(Curves().size(), 2u);
  EXPECT_DOUBLE_EQ(LengthOf(Curves()[0]), 40);
  EXPECT_DOUBLE_EQ(LengthOf(Curves()[1]), 30);
}

}  // namespace

}  // namespace cleanup
