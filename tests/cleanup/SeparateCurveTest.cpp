#include "cleanup/SeparateCurve.h"

#include "cleanup/CleanupTest.h"

namespace cleanup {

namespace {

using SeparateCurve = CleanupTest;
using enum SeparateMethod;

TEST_F(SeparateCurve, CutsByHeightOrLength) {
  const CurveData box = CurveOf("M 0 0 L 50 0 L 50 125 L 0 125 Z");
  const std::pair<Separation, std::vector<double>> cases[] = {
      {{kBlockHeight, 50}, {50, 100, 50, 150}},
      {{kBlockHeight, 125}, {}},
      {{kCurveLength, 100}, {100, 100, 100, 50}},
      {{kCurveLength, 175}, {175, 175}},
      {{kCurveLength, 174.998}, {174.998, 175.002}},
      {{kCurveLength, 350}, {350}},
      {{kCurveLength, 400}, {}}};
  for (const auto& [separation, wanted] : cases) {
    std::vector<double> open;
    for (const CurvePath& path : SeparatedCurve(box, separation, BoxOf(box)).paths) {
      if (!path.closed) open.push_back(std::round(LengthOf(path) * 1e6) / 1e6);
    }
    EXPECT_EQ(open, wanted) << separation.blockSize;
  }
}

TEST_F(SeparateCurve, PiecesOfLettersKeepTheLengthAndFitTheirBlocks) {
  const CurveData letters = Letters();
  for (const SeparateMethod method : {kBlockHeight, kCurveLength}) {
    const CurveData pieces = SeparatedCurve(letters, {method, 7}, BoxOf(letters));
    EXPECT_NEAR(LengthOf(pieces), LengthOf(letters), 1e-5);
    for (const CurvePath& path : pieces.paths)
      EXPECT_LT(method == kBlockHeight ? BoxOf(path).Height() : LengthOf(path), 7.003);
  }
}

TEST_F(SeparateCurve, CutsACopyOfAGroup) {
  DrawRectangle("a", 0, 0, 10, 250);
  DrawRectangle("b", 20, 120, 50, 180);
  Perform("--do Group --tool 34 --set BlockLength=100 --set LeaveOriginal=1 --press OK");
  EXPECT_EQ(run.Messages(), Texts{"warning: Selection was converted to curves!"});
  const auto curves = Curves();
  ExpectNear(BoxOf(curves.at(0)), {60, 250, 110, 0});
  EXPECT_EQ(curves.at(0).paths.size(), 5u);
  EXPECT_EQ(curves.at(1).paths.size(), 2u);
}

TEST_F(SeparateCurve, CanBeTriedAgainAfterAFailure) {
  DrawRectangle("a", 0, 0, 10, 250);
  Perform("--tool 34 --set BlockLength=100 --fail ConvertToCurves --press OK");
  EXPECT_EQ(run.Messages().size(), 1u);
  Perform("--press OK");
  EXPECT_EQ(Curves().at(0).paths.size(), 4u);
}

}  // namespace

}  // namespace cleanup
