/*
 * Checks the older cassette generator on its own and side by side with the current one. BuiltOld
 * reads the typed parameters and hands the result to the old builder, while Built gives the same
 * typed parameters to the current generator, so one literal can drive both. The outlines must
 * agree in their first path, but the rules for refusing differ in some cases. The last test feeds
 * extreme sizes to both and asks, through ExpectSoundCut, only for finite and closed paths.
 */
#include <numbers>
#include <random>

#include "cassette/Measuring.h"
#include "cassette/older/Cassette2.h"

namespace cassette::older {
namespace {

using enum Method;

OldCassette BuiltOld(const CassetteParameters& typed) {
  return BuildOldCassette(ReadCassetteParameters(typed));
}

TEST(OldCassette, HasTheBlanksOfTheCurrentGenerator) {
  for (int method = 0; method <= static_cast<int>(kLastMethod); ++method) {
    const CassetteParameters typed{.MethodIndex = static_cast<Method>(method), .PL = 60, .ZT = 30};
    EXPECT_EQ(PointsOf(BuiltOld(typed).outline.Curve.Path.front()),
              PointsOf(OutlineOf(Built(typed))))
        << kMethodNames[method];
  }
}

TEST(OldCassette, TrimsMountsOutOfTheOutline) {
  const OldCassette screwed =
      BuiltOld({.MethodIndex = kOverlap2, .NMethod = FacadeMounts::kScrewHoles});
  // Screw holes are separate paths in the outline's curve, so one contour plus eight holes is
  // expected. Notches, below, become part of the contour and leave a single path.
  EXPECT_EQ(screwed.outline.Curve.PathCount(), 1 + 8);

  // The near side of the slot, not its axis, lies 20 mm from the fold at x = 50.
  const OldCassette notched =
      BuiltOld({.MethodIndex = kMounts2, .NMethod = FacadeMounts::kRoundNotches});
  ASSERT_EQ(notched.outline.Curve.PathCount(), 1);
  for (const TNodeSimple point :
       {TNodeSimple{30, 190}, {25, 205}, {20, 195}, {5, 185}, {5, 145}, {1075, 405}}) {
    EXPECT_TRUE(Passes(notched.outline.Curve.Path, point)) << point.X << ", " << point.Y;
  }
  EXPECT_FALSE(Passes(notched.outline.Curve.Path, {30, 145}));  // The corner is rounded.
}

TEST(OldCassette, SlotsInTheTopFlangeHaveRoundEnds) {
  const OldCassette cassette = BuiltOld({.MethodIndex = kMounts2, .NTM = true});
  ASSERT_EQ(cassette.holes->Curve.PathCount(), 2);
  for (const TZelkOnePath& slot : cassette.holes->Curve.Path) {
    // A square of 5 by 5 and two half circles of radius 2.5 give 25 + 19.63 = 44.63. Square ends
    // on the same length of 10 would give 50. The absolute value makes the direction of the path
    // irrelevant.
    EXPECT_NEAR(std::abs(slot.Area()), 5 * 5 + std::numbers::pi * 2.5 * 2.5, 0.2);
  }
}

TEST(OldCassette, RefusesByItsOwnRules) {
  const auto two = WallMounts::kTwo;
  const auto notches = FacadeMounts::kRoundNotches;
  const struct {
    CassetteParameters typed;
    bool byOld, byCurrent;
  } cases[] = {{{.WMethod = two, .WD = 10}, true, false},
               {{.WMethod = two, .WH = 8}, true, true},
               {{.MethodIndex = kClassic, .PH = 350, .WMethod = two}, false, true},
               {{.MethodIndex = kClassic, .PH = 300, .WMethod = two}, true, true},
               {{.MethodIndex = kMounts2, .PH = 300, .NMethod = notches}, true, true},
               {{.MethodIndex = kMounts, .NMethod = notches}, false, true},
               {{.MethodIndex = kMounts, .NMethod = notches, .NRY1 = 80}, false, true},
               {{.MethodIndex = kMounts,  // A rivet hole would lie in the entry of a notch.
                 .PL = 80,
                 .PT = 80,
                 .PR = 80,
                 .PB = 80,
                 .DOE = Holes::kOne,
                 .NMethod = notches},
                true,
                true},
               {{.MethodIndex = kMounts2, .PL = 30, .NMethod = notches}, true, false},
               {{.MethodIndex = kHoleOnEdge, .PW = 99, .ZT = 20, .ZB = 20}, false, true}};
  for (const auto& one : cases) {
    // An empty list of refusals means that the cassette was accepted. The pointer difference
    // prints the index of the failing row.
    EXPECT_EQ(!BuiltOld(one.typed).refusals.empty(), one.byOld) << &one - cases;
    EXPECT_EQ(!Built(one.typed).Refusals.empty(), one.byCurrent) << &one - cases;
  }
  const CassetteParameters both{.MethodIndex = kClassic, .PT = 51, .ZB = 10, .DOE = Holes::kOne};
  // Only the first refusal is compared, so the order of the rules matters here. With no refusal at
  // all, at(0) throws and the test fails.
  EXPECT_TRUE(BuiltOld(both).refusals.at(0).ends_with("(for 1st pass)."));
  EXPECT_TRUE(Built(both).Refusals.at(0).ends_with("parameters."));
}

void ExpectSoundCut(const TZelkOneShape& shape) {
  // A shape without paths passes, so this doesn't show that anything was drawn.
  for (const TZelkOnePath& path : shape.Curve.Path) {
    EXPECT_TRUE(std::isfinite(path.Length()));
    EXPECT_TRUE(path.Closed());
  }
}

TEST(BothGenerators, TheEndsOfAllRangesGiveClosedCuts) {
  // The fixed seed makes every run repeatable. Adding or moving a draw changes the parameters of
  // all later runs.
  std::mt19937 random(4);
  const auto oneOf = [&](std::vector<double> values) { return values[random() % values.size()]; };
  for (int run = 0; run < 800; ++run) {
    SCOPED_TRACE(run);
    CassetteParameters p{.MethodIndex = static_cast<Method>(run % std::size(kMethodNames))};
    for (double* size : {&p.PW, &p.PH, &p.PW2}) *size = oneOf({1, 100, 1000, 10000});
    for (double* size : {&p.WD, &p.WW, &p.WH, &p.NSR, &p.NSX, &p.NTW, &p.NTD, &p.NSCT, &p.NIY}) {
      *size = oneOf({1, 10, *size});
    }
    // The present value stands three times among six, so about half of these widths keep it and
    // the extremes are mixed with ordinary sizes.
    for (double* width : {&p.PL, &p.PT, &p.PR, &p.PB, &p.PV, &p.ZL, &p.ZT, &p.ZR, &p.ZB, &p.ZV,
                          &p.DOD, &p.NTY, &p.NLY2, &p.PWTL, &p.CustomThirdPass}) {
      *width = oneOf({0, 0.01, 10000, *width, *width, *width});
    }
    p.DOE = static_cast<Holes>(random() % 3);
    p.WMethod = static_cast<WallMounts>(random() % 3);
    p.NMethod = static_cast<FacadeMounts>(random() % 3);
    // Methods past kLastMethod go to the current generator only. The ticks and the angle are set
    // after this call, so the old generator sees their defaults.
    if (p.MethodIndex <= kLastMethod) ExpectSoundCut(BuiltOld(p).outline);
    for (bool* tick : {&p.D1Locks, &p.D2Locks, &p.NSCE, &p.N2PE, &p.PassAngleLeftCB}) {
      *tick = random() % 2 == 0;
    }
    p.PassAngleLeft = oneOf({15, 90, 165});
    const Pattern pattern = Built(p);
    for (const TZelkOneShape& shape : pattern.CassetteShapes.Shape) {
      if (shape.Color.Outline == kCutColor) ExpectSoundCut(shape);
    }
  }
}

}  // namespace
}  // namespace cassette::older
