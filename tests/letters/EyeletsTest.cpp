/*
 * Checks where eyelets, bands, wind holes and the label go round a banner, first by calling the
 * geometry directly and then through the tool window. Box banners go to EyeletsRoundBox, whose
 * places ExpectEven measures, and the older rules are held to the same measure. Outlines given as
 * curves go to FinishCurve, whose shapes are counted or measured. The window tests share a fixture
 * that selects a rectangle of 1000 by 500 before the tool opens, so their counts match those of
 * the direct calls.
 */
#include "letters/eyelets/Eyelets.h"

#include <gtest/gtest.h>

#include "base/IniFile.h"
#include "desk/Steps.h"
#include "desk/ToolRun.h"
#include "host/IVGDocument.h"
#include "letters/eyelets/Eyelets2014.h"
#include "letters/eyelets/LabelPlace.h"
#include "ui/Settings.h"

namespace letters {

namespace {

const TRectDbl kBanner = MakeRect({0.1, 7}, {1000.1, 507});

// Points equal to `place` are passed over, so a place that stands twice does not show up as a
// distance of 0. ExpectEven therefore counts doubles separately. With no other point the result is
// kNothing.
double DistanceToNearest(TNodeSimple place, const TNodeSimpleArr& all) {
  double nearest = kNothing;
  for (const TNodeSimple& other : all) {
    if (other != place) nearest = std::min(nearest, Distance(place, other));
  }
  return nearest;
}

// Each place stands once, `pitch` from its neighbour in the bottom row, and `aside` from an edge.
void ExpectEven(const TNodeSimpleArr& places, double pitch, double aside) {
  TRectDbl box = TRectDbl::Empty();
  for (const TNodeSimple place : places) box.Grow(place);
  EXPECT_NEAR(kBanner.Bottom - box.Bottom, aside, 1e-9);
  EXPECT_NEAR(box.Right - kBanner.Right, aside, 1e-9);
  TNodeSimpleArr row;
  std::ranges::copy_if(places, std::back_inserter(row),
                       [&](TNodeSimple place) { return place.Y == box.Bottom; });
  for (const TNodeSimple place : row) EXPECT_NEAR(DistanceToNearest(place, row), pitch, 1e-9);
  for (const TNodeSimple place : places) EXPECT_EQ(std::ranges::count(places, place), 1);
}

TEST(Eyelets, StandEvenlyRoundABox) {
  // By default the eyelets stand 50 outside, on a box of 1100 by 600, so 100 apart there are 2 *
  // (11 + 6) = 34. A gap of 50.5 leaves 1099 by 599, where 10 and 5 whole steps fit and the longer
  // ones become 109.9. In the last case the rows do not share corners: 2 * 5 + 2 * 3 = 16, and
  // five columns over 900 stand 225 apart.
  const struct {
    EyeletParameters parameters;
    std::size_t count;
    double pitch, aside;
  } cases[] = {
      {{}, 34, 100, 50},
      {{.gap = 50.5}, 30, 109.9, 49.5},
      {{.direction = BandDirection::kInside}, 26, 100, -50},
      {{.band = 60, .gap = 30, .gapFromImage = true, .distance = {500, 50}, .sameDistance = true},
       6,
       530,
       30},
      {{.mode = EyeletMode::kCornersOnly}, 4, 1100, 50},
      {{.direction = BandDirection::kRollOver, .useDistance = false, .columns = 5, .rows = 3},
       16,
       225,
       50},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(&one - cases);
    const TNodeSimpleArr places = EyeletsRoundBox(kBanner, one.parameters);
    EXPECT_EQ(places.size(), one.count);
    EXPECT_EQ(CountRoundBox(kBanner, one.parameters), one.count);
    ExpectEven(places, one.pitch, one.aside);
  }
  // With 50 added at both ends a side is 999.99999, a hair under two steps of 500. It must still
  // count as two, which gives 2 * (2 + 2) = 8 and not 4.
  const TRectDbl saved = MakeRect({0, 0}, {899.99999, 899.99999});
  EXPECT_EQ(EyeletsRoundBox(saved, {.distance = {500, 500}}).size(), 8u);
  // These columns include the corners, so the pitch is 1100 / 4 = 275. A rolled-over hem keeps its
  // rows clear of the corners: three columns cover 700 of the 900 between the side rows.
  ExpectEven(older::EyeletPlaces(kBanner, {.columns = 5, .rows = 4}), 275, 50);
  ExpectEven(older::EyeletPlaces(
                 kBanner, {.method = older::HemMethod::kRollOver, .inside = true, .columns = 3}),
             350, -50);
}

TEST(Eyelets, StandOnceWhereTwoRowsMeet) {
  // In a strip 100 high, 50 in from the top and 50 in from the bottom is the same line, so 10
  // places must come back and not 20.
  const TRectDbl strip = MakeRect({0.1, 7}, {1000.1, 107});
  EXPECT_EQ(EyeletsRoundBox(strip, {.direction = BandDirection::kInside}).size(), 10u);
  EXPECT_EQ(older::EyeletPlaces(strip, {.inside = true, .columns = 5}).size(), 5u);
}

TEST(Eyelets, TheBandOfACurveHidesNoPrint) {
  for (const int outline : {-1, 255}) {
    TZelkOneShape banner;
    banner.Curve.AddPathRectangle({0, 0}, {1000, 500});
    banner.ColorSet(65280, outline, 3);
    const TShapeColor line = FinishCurve(banner, {}).Shape.front().Color;
    EXPECT_EQ(line.Fill, -1);
    EXPECT_EQ(line.Outline, std::max(outline, 0));
  }
}

TEST(Eyelets, FollowACurveAtTheAskedDistanceOnEitherSide) {
  TZelkOneShape disc;
  disc.Curve.AddPathCircle({}, 400);
  for (const double gap : {50, 100, 130}) {
    // The gap counts from the outer edge of the band, 500 from the centre. So 50 puts the ring at
    // 450, 100 puts it on the edge of the disc, and 130 puts it inside at 370.
    const TZelkShapes result = FinishCurve(disc, {.bandLines = BandLines::kNone, .gap = gap});
    TNodeSimpleArr places;
    for (const TZelkOneShape& eyelet : result.Shape) places.push_back(eyelet.BoundBox().Centre());
    ASSERT_GT(places.size(), 20u);
    const double pitch = DistanceToNearest(places[0], places);
    // At 450 the ring is about 2827 long. 29 steps make 97.5 each, while 28 would make 101 and
    // exceed the 100 asked for.
    EXPECT_TRUE(pitch > 95 && pitch < 100) << pitch;
    for (const TNodeSimple place : places) {
      EXPECT_NEAR(Distance(place, {}), 500 - gap, 0.6);
      EXPECT_NEAR(DistanceToNearest(place, places), pitch, 0.2);
    }
  }
  EXPECT_THROW(FinishCurve(disc, {.direction = BandDirection::kInside, .band = 500}),
               std::runtime_error);

  TZelkOneShape square;
  square.Curve.AddPathRectangle({0, 0}, {199.99999, 199.99999});
  // A side a hair under 200 must give the same four eyelets as a full one. The 2 shapes besides
  // the eyelets remain with corners only.
  EXPECT_EQ(FinishCurve(square, {}).ShapeCount(), 2 + 4 * 4);
  EXPECT_EQ(FinishCurve(square, {.mode = EyeletMode::kCornersOnly}).ShapeCount(), 2 + 4);

  TZelkOneShape fromMiddle;  // The start of this square is no corner.
  fromMiddle.Curve.AddPolyLineFromNodesArray(
      TNodeSimpleArr{{10, 0}, {150, 0}, {150, 150}, {0, 150}, {0, 0}, {10, 0}});
  // A gap of 100 puts the ring on the edge itself, where a side of 150 takes two. Taking the start
  // for a corner would split its side into 10 and 140 and upset the count.
  EXPECT_EQ(FinishCurve(fromMiddle, {.gap = 100}).ShapeCount(), 2 + 4 * 2);
}

TEST(Eyelets, AreLeftOutWhereTheyWouldOverlapAnEarlierOne) {
  TZelkOneShape notched;  // One side is only 10 mm long.
  notched.Curve.AddPolyLineFromNodesArray(
      TNodeSimpleArr{{0, 0}, {0, 1000}, {1000, 1000}, {1000, 500}, {1010, 500}, {1010, 0}, {0, 0}});
  for (const double height : {12, 40}) {
    for (const auto shape : {EyeletShape::kEyelet, EyeletShape::kRectangle}) {
      EyeletParameters parameters{.bandLines = BandLines::kNone,
                                  .curveDistance = 300,
                                  .rotateAlong = true,
                                  .mark = {.shape = shape, .height = height}};
      const TZelkShapes eyelets = FinishCurve(notched, parameters);
      EXPECT_GT(eyelets.ShapeCount(), 12);
      for (const TZelkOneShape& one : eyelets.Shape) {
        for (const TZelkOneShape& other : eyelets.Shape) {
          const TZelkOnePath& outline = one.Curve.Path[0];
          EXPECT_TRUE(&one == &other || outline.GetIntersections(other.Curve.Path[0], 0).empty());
        }
      }
    }
  }
  // Opposite rows of a narrow banner.
  const TRectDbl strip = MakeRect({0, 0}, {1000, 105});
  // The rows would stand at 50 and 55, too near for both, so a single row of 10 is left.
  EXPECT_EQ(EyeletsRoundBox(strip, {.direction = BandDirection::kInside}).size(), 10u);
  EXPECT_EQ(older::EyeletPlaces(strip, {.inside = true, .columns = 5}).size(), 5u);
}

TEST(Eyelets, WindHolesLieOnAGridAndWhollyInTheArtwork) {
  const WindHoles wind{.add = true,
                       .type = WindHoleType::kCircle,
                       .size = 40,
                       .pitch = {110, 110},
                       .chessOrder = true};
  const TZelkOneCurve band =
      FinishBox(kBanner, {.bandLines = BandLines::kSingle, .wind = wind}).Shape[0].Curve;
  // Path 0 is the band. Nine holes of 40, 110 apart, take 920 of the 1000, and a tenth would need
  // 1030. The shifted rows between them hold eight.
  EXPECT_EQ(band.PathCount(), 1 + 3 * 9 + 2 * 8);
  for (const TZelkOnePath& flap : std::span(band.Path).subspan(1)) {
    EXPECT_TRUE(PointInRect(flap.Segment[0].StartNode, kBanner));
    EXPECT_TRUE(PointInRect(flap.Segment[1].EndNode, kBanner));
    EXPECT_NEAR(flap.Height(), 20, 1e-3);
  }
}

TEST(Eyelets, AWindHoleMayTouchTheEdgeButMeetsNoOpening) {
  TZelkOneShape sail;
  sail.Curve.AddPathRectangle({0, 0}, {400, 199.99999});
  EyeletParameters parameters{.bandLines = BandLines::kSingle,
                              .mode = EyeletMode::kNone,
                              .wind = {.add = true, .size = 100, .pitch = {100, 50}}};
  // Both `sail` and `parameters` are captured by reference, so the changes below take effect at
  // the next call.
  const auto cuts = [&] { return FinishCurve(sail, parameters).Shape[0].Curve.PathCount() - 1; };
  EXPECT_EQ(cuts(), 2 * 3 * 3);
  parameters.direction = BandDirection::kInside;
  parameters.band = 50;  // Only the middle row has room between the hems.
  EXPECT_EQ(cuts(), 2 * 3);
  parameters.direction = BandDirection::kOutside;
  // The circle reaches from 105 to 115 in the middle column. It meets the holes from 50 to 150 and
  // from 100 to 200, but not the one that ends at 100.
  sail.Curve.AddPathCircle({200, 110}, 5);  // It lies in two of the flaps.
  EXPECT_EQ(cuts(), 2 * (3 * 3 - 2));
}

TEST(Eyelets, LeaveTheLabelInSightWhereverThereIsRoom) {
  const EyeletParameters cases[] = {
      {},
      {.useDistance = false, .columns = 3},
      {.direction = BandDirection::kRollOver, .band = 30, .gap = 15},
      {.direction = BandDirection::kInside, .band = 30, .gap = 33},  // They stand below the banner.
  };
  for (const EyeletParameters& p : cases) {
    SCOPED_TRACE(&p - cases);
    for (double width = 60; width < 2000; width += 45.7) {
      const TRectDbl banner = MakeRect({0, 0}, {width, 400});
      std::vector<TRectDbl> eyelets;
      for (const TNodeSimple place : EyeletsRoundBox(banner, p))
        eyelets.push_back(Widened(MakeRect(place, place), p.mark.size / 2));
      for (const double length : {20, 80, 300}) {
        const TRectDbl label = PlaceOfLabel(MakeRect({5, 5}, {5 + length, 9}), banner, p, eyelets);
        EXPECT_NEAR(label.Width(), length, 1e-9);
        // The label must lie below the banner, whose lower edge is at 0, and end within the band.
        // With an inside hem no band hangs there, so the lower limit is dropped.
        EXPECT_TRUE(label.Top <= 0 &&
                    (p.direction == BandDirection::kInside || label.Bottom >= -p.band));
        for (const TRectDbl& eyelet : eyelets) EXPECT_FALSE(RectsOverlap(label, eyelet, -1e-9));
      }
    }
  }
}

// `run` is built before the constructor body, which needs it to draw the rectangle. The rectangle
// stays selected for the tool to work on.
class EyeletsWindow : public testing::Test {
 protected:
  EyeletsWindow() {
    run.Do(
        [] { ActiveDocument().ActiveLayer().CreateRectangle(0, 0, 1000, 500).AddToSelection(); });
  }
  ToolRun run;
};

TEST_F(EyeletsWindow, EveryApplyReplacesTheLastAndOnlyOkKeepsThePreset) {
  run.Tool(37);
  EXPECT_EQ(run.Get("BBCC"), "34");
  PerformSteps(run, "--press Apply --set EyeletsCB=#2 --press Apply --press Close");
  EXPECT_EQ(run.Shapes().size(), 1 + 1 + 2 + 4 + 1u);  // banner, group, band, eyelets, label
  run.Do([] {
    EXPECT_LT(Distance(ActiveDocument().ActiveLayer().Shapes().Shape(1).Box().Centre(), {500, -50}),
              1e-9);
  });
  PerformSteps(run, "--undo 1 --tool 37");
  // Close has dropped the choice of #2 although it was applied.
  EXPECT_EQ(run.Get("EyeletsCB"), "Regular");
  PerformSteps(run, "--set ecUnits=M --set Method=#2 --press OK --tool 37");
  EXPECT_EQ(run.Messages(), std::vector<std::string>{"error: Select one simple path."});
  EXPECT_EQ(run.Get("BandSize"), "0.100");
  EXPECT_EQ(run.Get("MethodPage"), "Complex shape");
  run.Press("Close");
}

TEST_F(EyeletsWindow, TheTotalCountsTheEyeletsOfEveryBanner) {
  run.Do([] {  // Opposite rows of the second one overlap.
    ActiveDocument().ActiveLayer().CreateRectangle(2000, 0, 2400, 105).AddToSelection();
  });
  PerformSteps(run, "--tool 37 --set DirCB=Inside --set ProcessEach=Shape");
  // The first banner has 26 and the second 4, because its two rows shrink to one.
  EXPECT_EQ(run.Get("BBCC"), "30");
  run.Press("Close");
}

TEST_F(EyeletsWindow, TheOlderOneKeepsDistancesAndCountsInStepAndCancelLeavesNothing) {
  IniWriteInteger(CommonSettings, "Main", "FunctionsSet", 6);
  const std::vector<std::string> before = run.Shapes();
  run.Tool(37);
  EXPECT_EQ(run.Get("PlCC") + ' ' + run.Get("PlRC") + ' ' + run.Get("PlTC"), "7 4 18");
  run.Set("PlDX", "300");
  // 1100 / 300 is 3.67, which becomes four steps and five columns, and the typed 300 stays. Typing
  // 6 columns sets the distance instead: 1100 / 5 = 220, with 2 * (6 + 4) - 4 = 16 eyelets.
  EXPECT_EQ(run.Get("PlDX") + ' ' + run.Get("PlCC"), "300 5");
  run.Set("PlCC", "6");
  EXPECT_EQ(run.Get("PlDX") + ' ' + run.Get("PlTC"), "220 16");
  PerformSteps(run, "--press Apply --set Method=#2 --set BandCB=#2 --press Apply");
  run.Do([] {
    EXPECT_EQ(ActiveDocument().Selection().Box(), MakeRect({-100, -100}, {1100, 600}));
  });
  run.Press("Cancel");
  // Two Applies have drawn by now, and Cancel has to take both back.
  EXPECT_EQ(run.Shapes(), before);
}

}  // namespace

}  // namespace letters
