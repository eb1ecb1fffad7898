#include <gtest/gtest.h>

#include <numbers>
#include <set>

#include "base/Random.h"
#include "curves/CurveMeasure.h"
#include "curves/ModelData.h"
#include "lighting/Sign.h"
#include "lighting/led/Methods.h"
#include "lighting/led/Patterns.h"

namespace lighting {

namespace {

const TFilterLEDs kByCentres{.LEDWidth = 4, .LEDHeight = 4, .BetweenCenters = true};
const TFilterLEDs kByEdges{.LEDWidth = 5, .LEDHeight = 5};

CurveData Square() { return CurveOf("M 0 0 L 100 0 L 100 100 L 0 100 Z"); }

TOneLEDArr Filled(const CurveData& letter, const TFilterLEDs& filter, const FillSettings& fill) {
  Progress unseen;
  return RunLEDFill({letter}, filter, fill, unseen);
}

double ToNearest(TNodeSimple point, const TOneLEDArr& leds, const TOneLED* except = nullptr) {
  double least = kNothing;
  for (const TOneLED& led : leds) {
    if (&led != except) least = std::min(least, Distance(point, led.Centre));
  }
  return least;
}

// The distances from the outline, to a hundredth of a millimetre.
std::set<double> RowsOf(const TOneLEDArr& leds, const CurveData& outline) {
  std::set<double> rows;
  for (const TOneLED& led : leds)
    rows.insert(std::round(HitAt(outline, led.Centre, 1000)->gap * 100) / 100);
  return rows;
}

TEST(LedPlacement, SpreadsEvenlyFromCornerToCorner) {
  const struct {
    std::string path;
    const TFilterLEDs& filter;
    std::size_t count;
    TNodeSimple second;
  } cases[] = {
      {"M 0 0 L 100 0", kByCentres, 10, {100 / 9.0, 0}},
      {"M 0 0 L 100 0", kByEdges, 7, {100 / 6.0, 0}},
      {"M 0 0 L 10 0", kByCentres, 1, {}},
      {"M 0 0 L 10.002 0", kByCentres, 2, {10.002, 0}},
      {"M 0 0 L 50 0 L 50 50 L 0 50 Z", kByCentres, 16, {12.5, 0}},
      {"M 0 0 L 2 0 L 2 2 Z", kByCentres, 0, {}},
      {"M 0 0 L 8 0 L 8 7", kByCentres, 2, {8, 7}},
      {"M 0 0 L 12 0 L 20 9", kByCentres, 3, {12, 0}},
  };
  for (const auto& one : cases) {
    TOneLEDArr leds;
    PlaceLEDsAlongPath(leds, ModelOf(CurveOf(one.path).paths[0]), 10, one.filter);
    ASSERT_EQ(leds.size(), one.count) << one.path;
    EXPECT_TRUE(one.count < 2 || Distance(leds[1].Centre, one.second) < 1e-9) << one.path;
  }
}

TEST(LedPlacement, KeepsTheFirstOfTwoThatOverlap) {
  const Disc discs[] = {{{0, 0}, 5}, {{8, 0}, 5}, {{16, 0}, 5}, {{26, 0}, 5}};
  EXPECT_EQ(DiscsThatStay(discs, 0), (std::vector{true, false, true, true}));
  EXPECT_EQ(DiscsThatStay(discs, 1), (std::vector{true, false, true, false}));
}

TEST(LedPlacement, LaysRowsAtTheirDistances) {
  Progress unseen;
  const CurveSettings around{.CurveMethod = CurveWay::kAroundCurve,
                             .CurveDX = 5,
                             .CurveContourSteps = 3,
                             .CurveDY = 10,
                             .CurveGap = 5};
  EXPECT_EQ(RowsOf(PlaceLEDsOnCurves({Square()}, kByCentres, around, unseen), Square()),
            (std::set{5.0, 15.0, 25.0}));
  EXPECT_EQ(RowsOf(PlaceLEDsOnCurves({Square()}, kByEdges, around, unseen), Square()),
            (std::set{5.0, 20.0, 35.0}));
  const FillSettings island{
      .FillMethod = FillWay::kIsland, .FillDX = 5, .FillDY = 10, .FillGap = 5};
  EXPECT_EQ(RowsOf(Filled(Square(), kByCentres, island), Square()),
            (std::set{5.01, 15.01, 25.01, 35.01, 45.01}));
  for (const bool reverse : {false, true}) {
    const CurveSettings beside{.CurveMethod = CurveWay::kOnOffsetCurve,
                               .CurveDX = 10,
                               .CurveOffsetSteps = 3,
                               .CurveOffsetDY = 10,
                               .CurveOffsetReverse = reverse};
    const auto leds = PlaceLEDsOnCurves({CurveOf("M 0 0 L 100 0")}, kByCentres, beside, unseen);
    ASSERT_EQ(leds.size(), 30);
    EXPECT_NEAR(leds.back().Centre.Y, reverse ? 20 : -20, 1e-9);
  }
}

TEST(LedPlacement, GoesRoundAnOpenLine) {
  Progress unseen;
  const CurveData line = CurveOf("M 0 0 L 100 0 L 100 100");
  const CurveSettings around{.CurveMethod = CurveWay::kAroundCurve,
                             .CurveDX = 5,
                             .CurveContourDirection = RowSide::kBoth,
                             .CurveContourSteps = 2,
                             .CurveDY = 10,
                             .CurveGap = 5,
                             .CurveContourCorner = RowCorner::kRound};
  std::set<double> rows;
  for (const double row : RowsOf(PlaceLEDsOnCurves({line}, kByCentres, around, unseen), line))
    rows.insert(std::round(row * 5) / 5);
  EXPECT_EQ(rows, (std::set{5.0, 15.0}));
}

TEST(LedPlacement, AnchorsTheMatrixAtTheOrigin) {
  FillSettings fill{.FillDX = 10, .FillDY = 10};
  const TOneLEDArr plain = Filled(Square(), kByCentres, fill);
  ASSERT_EQ(plain.size(), 90);
  EXPECT_LT(Distance(plain.front().Centre, {5, 10}), 1e-9);
  fill.FillAutoMatch = true;
  const TOneLEDArr matched = Filled(Square(), kByCentres, fill);
  EXPECT_LT(Distance(matched.front().Centre, {0.01, 10}), 1e-6);
  EXPECT_LT(Distance(matched.back().Centre, {99.99, 90}), 1e-6);
  fill.FillMethod = FillWay::kShiftedMatrix;
  const TOneLEDArr shifted = Filled(Square(), kByCentres, fill);
  EXPECT_LT(Distance(shifted.front().Centre, {5, std::sqrt(75)}), 1e-9);
  for (const TOneLED& led : shifted) EXPECT_NEAR(ToNearest(led.Centre, shifted, &led), 10, 1e-9);
  fill.FillDY = 5;
  EXPECT_TRUE(Filled(Square(), kByCentres, fill).empty());
}

TEST(LedPlacement, FillsLettersWithinTheGapWithoutOverlapOrDarkPatch) {
  Sign sign;
  const CurveData word = sign.Word("BEg");
  const TZelkOneCurve outline = ModelOf(word);
  constexpr double kGap = 6, kRadius = 2.5, kPitch = 9;
  const FillSettings fills[] = {
      {.FillMatrixAngle = 30},
      {.FillAutoMatch = true},
      {.FillMethod = FillWay::kShiftedMatrix},
      {.FillMethod = FillWay::kIsland},
      {.FillMethod = FillWay::kIsland, .FillIslandCorners = RowCorner::kBevel},
      {.FillMethod = FillWay::kIsland, .FillIslandCorners = RowCorner::kRound},
  };
  for (FillSettings fill : fills) {
    SCOPED_TRACE(std::to_string(static_cast<int>(fill.FillMethod)) + " " +
                 std::to_string(static_cast<int>(fill.FillIslandCorners)));
    fill.FillDX = fill.FillDY = kPitch - 2 * kRadius;
    fill.FillGap = kGap;
    const TOneLEDArr leds = Filled(word, kByEdges, fill);
    for (const TOneLED& led : leds) {
      ASSERT_TRUE(outline.IsPointInsideCurve(led.Centre));
      ASSERT_FALSE(HitAt(word, led.Centre, kGap + kRadius - 0.1));
      ASSERT_GT(ToNearest(led.Centre, leds, &led), 2 * kRadius - 1e-6);
    }
    const TRectDbl box = BoxOf(word);
    for (double x = box.Left; x < box.Right; x += 11) {
      for (double y = box.Bottom; y < box.Top; y += 11) {
        if (!outline.IsPointInsideCurve({x, y}) || HitAt(word, {x, y}, kGap + kRadius)) continue;
        ASSERT_LT(ToNearest({x, y}, leds), 1.5 * kPitch) << x << ", " << y;
      }
    }
  }
}

TEST(LedPlacement, LeavesNoDotOfALetterDark) {
  const FillSettings fill{
      .FillMethod = FillWay::kIsland, .FillDX = 60, .FillDY = 60, .FillGap = 15};
  const auto disc = [](double radius) {
    TZelkOneCurve dot;
    dot.AddPathCircle({}, radius);
    return DataOf(dot);
  };
  TFilterLEDs diode = kByEdges;
  diode.LEDWidth = diode.LEDHeight = 10;
  const TOneLEDArr leds = Filled(disc(30), diode, fill);
  ASSERT_EQ(leds.size(), 1);
  EXPECT_LT(Distance(leds[0].Centre, {}), 1e-3);
  EXPECT_EQ(Filled(disc(19), diode, fill).size(), 0);  // There is no room for it.
  // Only where its thin strokes meet is this cross wide enough, and one LED would not light it.
  const auto cross = CurveOf(
      "M -18 -18 L -18 -200 L 18 -200 L 18 -18 L 200 -18 L 200 18 L 18 18 L 18 200 L -18 200 "
      "L -18 18 L -200 18 L -200 -18 Z");
  FillSettings rounded = fill;
  rounded.FillIslandCorners = RowCorner::kRound;
  EXPECT_EQ(Filled(cross, diode, rounded).size(), 0);
}

TEST(LedPlacement, FollowsPatternsAboutTheMasterPoint) {
  FillSettings fill{.FillMethod = FillWay::kShape,
                    .FillDX = 5,
                    .FillDY = 10,
                    .FillShapeParameter = 4,
                    .MasterPoint = {30, 50},
                    .MasterShape = CurveOf("M 0 0 L 30 0 L 30 30 L 0 30 Z")};
  // Each measure is a multiple of 10 on its pattern.
  const std::function<double(TNodeSimple)> measures[] = {
      [](TNodeSimple arm) { return Distance({}, arm); },
      [](TNodeSimple arm) {
        return Distance({}, arm) - 10 * std::atan2(arm.Y, arm.X) / (2 * std::numbers::pi);
      },
      [](TNodeSimple arm) { return std::min(std::abs(arm.X), std::abs(arm.Y)); },
      [](TNodeSimple arm) { return std::max(std::abs(arm.X), std::abs(arm.Y)) - 15; }};
  for (int pattern = 0; pattern < 4; ++pattern) {
    fill.FillShapeMethod = static_cast<FillPattern>(pattern);
    const TOneLEDArr leds = Filled(Square(), kByCentres, fill);
    EXPECT_GT(leds.size(), pattern == 2 ? 30 : 150) << pattern;
    for (const TOneLED& led : leds) {
      EXPECT_NEAR(std::remainder(measures[pattern](led.Centre - fill.MasterPoint), 10), 0, 0.1);
      EXPECT_EQ(PlaceOf(Square(), led.Centre, 0.005), VGPlace::Inside);
    }
  }
}

TEST(LedPlacement, MakesOneRowOfARingThatIsCutAwayFromItsStart) {
  const CurveData rings = CurveOf("M 50 40 L 50 60 L -50 60 L -50 40 Z M 9 9 L 20 9 L 20 20 Z");
  const CurveData rows = LinesInside(rings.paths[0], Square());
  ASSERT_EQ(rows.paths.size(), 1);
  EXPECT_NEAR(LengthOf(rows.paths[0]), 120, 1e-6);
  EXPECT_TRUE(ModelOf(LinesInside(rings.paths[1], Square()).paths.at(0)).Closed());
}

TEST(LedPlacement, ScattersWithoutCrowding) {
  SeedRandom(1);
  for (const RandomWay way : {RandomWay::kPick, RandomWay::kUniform}) {
    const TOneLEDArr leds = Filled(
        Square(), kByEdges, {.FillMethod = FillWay::kRandom, .FillDX = 2, .FillRandomMethod = way});
    EXPECT_GT(leds.size(), 30);
    for (const TOneLED& led : leds) EXPECT_GT(ToNearest(led.Centre, leds, &led), 7 - 1e-6);
    EXPECT_GE(*RowsOf(leds, Square()).begin(), 2.5);
  }
}

TEST(LedPlacement, RefusesMoreThanCanBeDrawn) {
  const CurveData wall = CurveOf("M 0 0 L 90000 0 L 90000 9000 L 0 9000 Z");
  for (const FillWay way : {FillWay::kMatrix, FillWay::kIsland, FillWay::kShape}) {
    EXPECT_THROW(Filled(wall, kByCentres, {.FillMethod = way, .FillDX = 0.1, .FillDY = 0.1}),
                 std::runtime_error);
  }
}

}  // namespace

}  // namespace lighting
