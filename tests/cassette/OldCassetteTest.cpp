#include <numbers>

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
               {{.MethodIndex = kClassic, .PH = 300, .WMethod = two}, false, true},
               {{.MethodIndex = kMounts, .NMethod = notches}, false, true},
               {{.MethodIndex = kMounts2, .PL = 30, .NMethod = notches}, true, false},
               {{.MethodIndex = kHoleOnEdge, .PW = 99}, false, true}};
  for (const auto& one : cases) {
    EXPECT_EQ(!BuiltOld(one.typed).refusals.empty(), one.byOld) << &one - cases;
    EXPECT_EQ(!Built(one.typed).Refusals.empty(), one.byCurrent) << &one - cases;
  }
  const CassetteParameters both{.MethodIndex = kClassic, .PT = 51, .ZB = 10, .DOE = Holes::kOne};
  EXPECT_TRUE(BuiltOld(both).refusals.at(0).ends_with("(for 1st pass)."));
  EXPECT_TRUE(Built(both).Refusals.at(0).ends_with("parameters."));
}

}  // namespace
}  // namespace cassette::older
