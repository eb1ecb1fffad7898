/*
 * Checks how the curves of a job are prepared for the plotter: where closed curves start, how far
 * they are cut beyond that start, in which order they follow and where they lie on the media. The
 * tests of single steps build a PlotRun with RunOf, set the parameters that matter, call the step
 * and read PlotOrder. The layout tests compare ScaleJob and PositionJob with MediaSheet, so that
 * the preview and the cut agree.
 */
#include "output/plot/Preparation.h"

#include <gtest/gtest.h>

#include <random>

#include "Curves.h"
#include "output/plot/Bands.h"
#include "output/plot/Layout.h"

namespace output {

namespace {

Polyline Starts(const PlotRun& run) {
  Polyline starts;
  for (const TCMXOneRecord& record : run.PlotOrder) starts.push_back(record.Point[0]);
  return starts;
}

// A square starts at the corner it was built from, so the start points tell which square stands
// where in the result.
Polyline Sorted(const TNodeSimpleArr& corners, Sorting sorting) {
  TCMXRecords squares;
  for (const auto [x, y] : corners) squares.push_back(Square(x, y));
  PlotRun run = RunOf(squares);
  run.PlotParameters.SortCombo = sorting;
  SortPlotOrder(run);
  return Starts(run);
}

TEST(Preparation, StartsClosedCurvesWhereTheKnifePointsTheRightWay) {
  PlotRun run =
      RunOf({Square(0, 0), Lines({{50, 0}, {40, 0}}), Square(0, 20, 30), Square(0, 60, 0.8)});
  run.PlotParameters.ChangeFirstPointCombo = FirstPoint::kByAngle;
  ChooseStartPoints(run);
  EXPECT_EQ(run.PlotOrder[0].Point,
            Points({{10, 4.9999}, {10, 10}, {0, 10}, {0, 0}, {10, 0}, {10, 4.9999}}));
  // The line turns the knife to the left, and the top sides run that way.
  EXPECT_EQ(Starts(run), Points({{10, 4.9999}, {50, 0}, {25, 50}, {0.8, 60.8}}));
}

TEST(Preparation, StartsClosedCurvesNearestToTheLastEnd) {
  PlotRun run = RunOf({Lines({{0, 0}, {40, 40}}), Square(0, 0), Square(20, 0)});
  run.PlotParameters.ChangeFirstPointCombo = FirstPoint::kByDistance;
  ChooseStartPoints(run);
  // From the end of the line at 40, 40 the nearest corner of the first square is 10, 10. That
  // square also ends there, and 20, 10 is then the nearest corner of the second.
  EXPECT_EQ(Starts(run), Points({{0, 0}, {10, 10}, {20, 10}}));
  EXPECT_EQ(run.PlotOrder[1].Point, Points({{10, 10}, {0, 10}, {0, 0}, {10, 0}, {10, 10}}));
}

TEST(Preparation, CutsBeyondTheStartOfClosedCurves) {
  const struct {
    double side;
    int passes;
    TNodeSimpleArr added;
  } cases[] = {{100, 1, {{5, 0}}},
               {100, 2, {}},
               {3, 1, {{3, 0}, {3, 2}}},
               {4.6, 1, {{4.6, 0}}},
               {1, 1, {{1, 0}, {1, 1}, {0, 1}, {0, 0}}}};
  // The cut goes on for 5 mm: with sides of 3 that is 3 along the first and 2 along the second.
  // After 4.6 the remaining 0.4 is dropped, and a square of 1 mm is followed round just once.
  for (const auto& [side, passes, added] : cases) {
    PlotRun run = RunOf({Square(0, 0, side), Lines({{0, 0}, {9, 0}})});
    run.PlotParameters.CloseCurve = true;
    run.PlotParameters.CloseCurveVal = 5;
    run.PlotJobTransform.PassCount = passes;
    AddOvercut(run);
    const Polyline& points = run.PlotOrder[0].Point;
    EXPECT_EQ(Polyline(points.begin() + 5, points.end()), Points(added)) << side;
    EXPECT_EQ(run.PlotOrder[1].Point.size(), 2u);
  }
}

TEST(Bands, KeepTheOrderWithinABandUnlessTravelIsToBeShort) {
  // Bands are 100 mm high by default, so 99 belongs to the first and 150 to the second.
  const TNodeSimpleArr corners{{90, 150}, {0, 150}, {80, 50}, {40, 0}, {0, 99}};
  EXPECT_EQ(Sorted(corners, Sorting::kNone), Points(corners));
  EXPECT_EQ(Sorted(corners, Sorting::kBlock),
            Points({{80, 50}, {40, 0}, {0, 99}, {90, 150}, {0, 150}}));
  EXPECT_EQ(Sorted({{0, 150}, {90, 150}, {80, 0}, {40, 0}, {0, 0}}, Sorting::kOptimizedBlock),
            Points({{0, 0}, {40, 0}, {80, 0}, {0, 150}, {90, 150}}));
}

// The chain runs there and back, and would fetch the curve beside its way at the very end.
TEST(Bands, FetchACurveThatTheChainPassedBy) {
  TNodeSimpleArr corners{{40, 0}, {70, 22}, {70, 32}};
  for (int i = 0; i < 8; ++i) corners.insert(corners.end(), {{10.0 * i, 12}, {10.0 * i, 42}});
  const Polyline order = Sorted(corners, Sorting::kOptimizedBlock);
  // From 40, 12 the next curve of the row is 10 mm away but 40, 0 is 12, so always taking the
  // nearest would pass it by.
  EXPECT_EQ(Polyline(order.begin() + 4, order.begin() + 7), Points({{40, 12}, {40, 0}, {50, 12}}));
}

TEST(Bands, LoseNoCurveAndShortenTheTravel) {
  std::mt19937 random(1);
  TNodeSimpleArr corners(900);  // the first band is too large to be improved, the others are not
  for (int i = 0; i < 900; ++i) {
    corners[i] = {1.0 * (random() % 1000), 1.0 * (random() % (i < 400 ? 100 : 500))};
  }
  const Polyline plain = Sorted(corners, Sorting::kBlock);
  const Polyline optimized = Sorted(corners, Sorting::kOptimizedBlock);
  const auto travel = [](const Polyline& starts) {
    double sum = 0;
    for (std::size_t i = 1; i < starts.size(); ++i)
      sum += MillimetresBetween(starts[i - 1], starts[i]);
    return sum;
  };
  EXPECT_TRUE(std::ranges::is_permutation(optimized, plain));
  EXPECT_TRUE(std::ranges::is_sorted(optimized, {}, [](TCMXPoint p) { return p.Y / 1000000; }));
  EXPECT_LT(travel(optimized), travel(plain) / 10);
}

TEST(Layout, ShowsEveryPointWhereItIsCut) {
  const JobLayout layout{.PositionDX = 30, .PositionDY = 7, .SizeWScale = 150, .SizeHScale = 40};
  for (const bool turned : {false, true}) {
    for (const bool mirror : {false, true}) {
      const TCMXOneRecord flag = Lines({{-20, 5}, {-20, 85}, {60, 70}});
      PlotRun run = RunOf({flag});
      run.PlotParameters.RotateAxis = turned;
      run.PlotParameters.Mirror = mirror;
      run.PlotJobTransform = TransformOf(layout, {});
      // Built before ScaleJob, because Place takes the unscaled points and applies the scale of
      // the layout itself.
      const MediaSheet sheet(run.PlotParameters, layout, mirror, run.PlotJobBox);
      ScaleJob(run);
      PositionJob(run);
      for (std::size_t i = 0; i < flag.Point.size(); ++i) {
        // Takes off the 0.1 mm by which the job is shifted on the plotter, as the sheet does not
        // show it.
        const TNodeSimple cut = Millimetres(run.PlotOrder[0].Point[i]) - TNodeSimple{0.1, 0.1};
        EXPECT_LT(Distance(sheet.ToPlotter(sheet.Place(flag.Point[i])), cut), 0.001);
        EXPECT_LT(Distance(sheet.Place(flag.Point[i]), sheet.FromPlotter(cut)), 0.001);
      }
    }
  }
}

TEST(Layout, KnowsWhatSticksOutAtTheScaleOfTheJob) {
  const TCMXRect box = Square(0, 0, 800).PointRect;
  // 800 + 200 = 1000 just fits the default media, while 130 % of 800 is 1040.
  EXPECT_TRUE(MediaSheet({}, {.PositionDX = 200}, false, box).Holds(box));
  EXPECT_FALSE(MediaSheet({}, {.PositionDX = 201}, false, box).Holds(box));
  EXPECT_FALSE(MediaSheet({}, {.SizeHScale = 130}, false, box).Holds(box));
  TCMXRect hair = box;  // more or less than 800 mm
  hair.Right += 1;
  EXPECT_TRUE(MediaSheet({}, {.PositionDX = 200}, false, hair).Holds(hair));
  EXPECT_EQ(Aligned({}, Alignment::kLeftBottom, hair, {}).PositionDX, 200);
  hair.Right += kMillimetre / 10;
  // The extra tenth leaves less than 200 mm, and the position is rounded down so that nothing
  // sticks out.
  EXPECT_EQ(Aligned({}, Alignment::kLeftBottom, hair, {}).PositionDX, 199);
  PlotterSettings roll;
  roll.MediaHeightAuto = true;
  EXPECT_EQ(Aligned({}, Alignment::kCenter, Square(0, 0).PointRect, roll).PositionDY, 0);
  // 20 + 800 x 2 = 1620, and the sheet goes on for another 50 mm.
  EXPECT_EQ(MediaSheet(roll, {.PositionDY = 20, .SizeHScale = 200}, false, box).Size().Y, 1670);
}

}  // namespace

}  // namespace output
