/*
 * Tests the nesting without its window, directly on a Nesting object. Helpers build simple shapes
 * and start a job with a given sheet size; a test then changes parameters or shape options, runs
 * Apply, and reads the outcome from layout.Place, where the index is that of the shape, and from
 * layout.Sheets. Dragging has a fixed order: BeginDrag, DropShapeAt, EndDrag. Changes made by hand
 * become part of the stored results through KeepInResult, and later runs are compared with those
 * results, so the order of these calls is often what a test is about.
 */
#include "nesting/current/Nesting2021.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "base/Watch.h"
#include "nesting/Letters.h"
#include "nesting/raster/Sheets.h"
#include "nesting/raster/Spacing.h"
#include "nesting/session/Result.h"

namespace nesting {

namespace {

// Lays the rectangles in a row with 10 between them, so they don't overlap at the start: widths 20
// and 30 give 0 to 20 and 30 to 60. The position in the list is the index of the shape in the
// tests.
TZelkShapes Panels(std::initializer_list<TNodeSimple> sizes) {
  TZelkShapes shapes;
  double x = 0;
  for (const TNodeSimple size : sizes) {
    shapes.AddShapeRectangle(MakeRect({x, 0}, {x + size.X, size.Y}));
    x += size.X + 10;
  }
  return shapes;
}

Nesting StartWith(TZelkShapes shapes, int width, int height) {
  Nesting nesting = StartNesting(std::move(shapes));
  nesting.job.NestParams.Media_W = width;
  nesting.job.NestParams.Media_H = height;
  nesting.job.NestParams.Rotate = 3;
  // The sheet size has to be set before this call, because some tests drop shapes on the first
  // sheet without a run before.
  ShowOriginal(nesting);
  return nesting;
}

// A shape that found no room keeps its entry in Place, so the length of the list says nothing
// about how many were placed.
int PlacedCount(const Nesting& nesting) {
  return static_cast<int>(
      std::count_if(nesting.layout.Place.begin(), nesting.layout.Place.end(),
                    [](const TNestPlacedShape& place) { return place.placed; }));
}

void Apply(Nesting& nesting) {
  // This Progress has no callback that could stop the run. Tests of stopping make their own.
  Progress progress;
  ApplyNesting(nesting, progress);
}

TEST(Nesting, BeginsInTheOriginsCorner) {
  for (const bool left : {true, false}) {
    Nesting nesting = StartWith(Panels({{20, 10}}), 200, 100);
    nesting.job.NestParams.Origin_point = left;
    Apply(nesting);
    // Places are those of the middle. Half of 20 plus one free unit at the edge gives 11, and from
    // the right 200 - 10 - 1 = 189. For the height it is 5 + 1 = 6.
    EXPECT_EQ(nesting.layout.Place[0].x, left ? 11 : 189);
    EXPECT_EQ(nesting.layout.Place[0].y, 6);
  }
}

TEST(Nesting, OpensNoSheetForShapesThatFitNone) {
  // Of these, 20 by 10 is the one that fits. Even 99 by 99 counts as too large for 100 by 100,
  // since room is needed at the edges. The misfits must not leave empty sheets behind.
  Nesting nesting = StartWith(Panels({{300, 10}, {20, 10}, {10, 300}, {99, 99}}), 100, 100);
  Apply(nesting);
  EXPECT_EQ(PlacedCount(nesting), 1);
  EXPECT_EQ(nesting.layout.Sheets.size(), 1u);
}

TEST(Nesting, SlidesShapesTogetherExactly) {
  // Two widths of 40.3 exceed 60, so the panels have to lie one above the other, and the gap shows
  // in Y.
  Nesting nesting = StartWith(Panels({{40.3, 20.3}, {40.3, 20.3}}), 60, 100);
  nesting.job.NestParams.DistanceD = 0.5;
  nesting.job.NestParams.Distance = 2;
  Apply(nesting);
  const auto& place = nesting.layout.Place;
  // The lower panel touches the edge, 20.3 / 2 = 10.15, and the other follows at exactly
  // DistanceD, not at the whole Distance of 2. Either panel may be the lower one, hence min and
  // abs.
  EXPECT_NEAR(std::min(place[0].RealY, place[1].RealY), 10.15, 0.01);
  EXPECT_NEAR(std::abs(place[0].RealY - place[1].RealY), 20.3 + 0.5, 0.01);
  EXPECT_NEAR(place[0].RealX, 20.15, 0.01);
}

TEST(Nesting, MovesApartWhatCameTooNear) {
  Nesting nesting = StartWith(Panels({{20, 20}, {20, 20}, {20, 20}}), 100, 100);
  Apply(nesting);
  auto& place = nesting.layout.Place;
  const auto put = [&](int shape, float x, float y) {
    place[shape].RealX = x;
    place[shape].RealY = y;
  };
  // The squares are 20 wide and must be 5 apart, so their centres need 25. Shape 1 at 74.6 is 0.4
  // too near to the first, and shape 2 reaches 100.4 on a sheet of 100. Shape 0 was placed by hand
  // and must not give way.
  put(0, 50, 50);
  place[0].placedManually = true;
  put(1, 74.6f, 50);
  put(2, 90.4f, 74.7f);  // also over the edge
  KeepDistance(nesting.RunShapes, nesting.job, nesting.layout);
  EXPECT_EQ(place[0].RealX, 50);
  EXPECT_NEAR(place[1].RealX, 75, 0.02);
  EXPECT_EQ(place[2].RealX, 90);
  EXPECT_GE(place[2].RealY - place[1].RealY, 25);
  // Now they overlap: the centres are 19.7 apart, less than the width of 20. The shape still has
  // to come out on the near side, at 75.
  put(1, 69.7f, 50.5f);  // on the first one
  KeepDistance(nesting.RunShapes, nesting.job, nesting.layout);
  EXPECT_NEAR(place[1].RealX, 75, 0.02);
}

TEST(Nesting, KeepsWhatTheUserFixed) {
  Nesting nesting = StartWith(Panels({{40, 20}, {30, 30}, {30, 30}}), 200, 100);
  // BeginDrag takes the shape off its place and returns what EndDrag needs to finish, so the value
  // has to be kept until the drop is done.
  const HeldShape held = BeginDrag(nesting, 0, nesting.RunShapes.Shape[0].OriginalPointerPosition);
  ASSERT_TRUE(DropShapeAt(nesting.job, nesting.layout, 0, 0, 100, 50).Found);
  EndDrag(nesting, held);
  EXPECT_EQ(nesting.layout.Sheets.size(), 2u);  // there is always a free one
  Apply(nesting);
  EXPECT_EQ(PlacedCount(nesting), 3);
  EXPECT_EQ(nesting.layout.Place[0].x, 100);
  EXPECT_EQ(nesting.layout.Place[0].y, 50);
}

// Of the two nearest shapes, which are upright squares.
double LeastGapOfSquares(const Nesting& nesting, double size) {
  // Stays the result if no two shapes share a sheet.
  double least = kNothing;
  for (const TNestPlacedShape& a : nesting.layout.Place) {
    for (const TNestPlacedShape& b : nesting.layout.Place) {
      if (&a == &b || a.sheetNo != b.sheetNo) continue;
      const double dx = std::abs(a.RealX - b.RealX) - size, dy = std::abs(a.RealY - b.RealY) - size;
      // Beside each other along one axis, the larger value is the gap, and it is negative where
      // squares overlap. Apart along both, the nearest points are corners: 3 and 4 give 5.
      least = std::min(least, dx > 0 && dy > 0 ? std::hypot(dx, dy) : std::max(dx, dy));
    }
  }
  return least;
}

void SetDistance(Nesting& nesting, double distance) {
  // Replaces the parameters as a whole, not just the distance, so anything set before, such as the
  // sheet size, is replaced too. Other settings must follow this call.
  nesting.job.NestParams = ParametersFrom({.Distance = distance, .Rotate_90 = 3}, 3);
}

void Drag(Nesting& nesting, int shape, int x, int y, int sheet = 0) {
  // A placed shape is held at its middle where it lies now. One without a movement is held where
  // it was drawn.
  const std::optional<Movement> movement = MovementOf(nesting, shape);
  const TNodeSimple middle = nesting.RunShapes.Shape[shape].BoundBox().Centre();
  const HeldShape held = BeginDrag(nesting, shape, movement ? (*movement)(middle) : middle);
  // A failed ASSERT leaves this helper, not the test that called it.
  ASSERT_TRUE(DropShapeAt(nesting.job, nesting.layout, shape, sheet, x, y).Found);
  EndDrag(nesting, held);
}

TEST(Nesting, KeepsAChangedDistanceFromWhatTheUserFixed) {
  for (const double distance : {0.5, 0.0, 50.0}) {
    Nesting nesting = StartWith(Panels({{200, 200}, {200, 200}, {200, 200}}), 1000, 1000);
    // The part is fixed at the old distance and the distance changes afterwards. The others must
    // move to the new one, neither nearer nor more than 2 farther, while the fixed part stays at
    // 102.
    Drag(nesting, 0, 102, 102);
    SetDistance(nesting, distance);
    Apply(nesting);
    EXPECT_EQ(nesting.layout.Place[0].RealX, 102);
    EXPECT_GT(LeastGapOfSquares(nesting, 200), distance - 0.01);
    EXPECT_LT(LeastGapOfSquares(nesting, 200), distance + 2);
  }
}

TEST(Nesting, DropsAtAChangedDistanceAndLeavesTheOthersAlone) {
  Nesting nesting = StartWith(Panels({{200, 200}, {200, 200}, {200, 200}}), 1000, 1000);
  Apply(nesting);
  const std::vector<TNestPlacedShape> before = nesting.layout.Place;
  SetDistance(nesting, 50);
  // At a distance of 50 the centres of squares of 200 must be 250 apart. The place asked for is
  // nearer than that to a square in the corner, so the dropped one has to give way, and the two
  // others may not move.
  Drag(nesting, 2, 101, 335);
  EXPECT_GE(nesting.layout.Place[2].RealY - before[0].RealY, 250);
  for (const int i : {0, 1}) EXPECT_EQ(nesting.layout.Place[i].RealX, before[i].RealX);
}

TEST(Nesting, LeavesAPartWhereItWasPutThoughAnEarlierResultIsBetter) {
  Nesting nesting = StartWith(Panels({{200, 200}, {200, 200}, {200, 200}}), 1000, 1000);
  Apply(nesting);
  Drag(nesting, 0, 700, 700);
  // Two runs are asked for, with a timer long enough not to end them early. The better earlier
  // result lacks the hand-placed part and must not replace this one.
  nesting.job.NestParams.G_NestCount = 2;
  nesting.job.NestParams.G_NestCountTimer = 60'000;
  Apply(nesting);
  EXPECT_EQ(nesting.layout.Place[0].RealX, 700);
}

TEST(Nesting, KeepsLinesApartAtDistanceZero) {
  // Lines have no area, so at distance 0 they could be laid on top of each other unnoticed. The
  // last way has no length at all and makes a mere point.
  for (const TNodeSimple way : {TNodeSimple{80, 0}, {0, 80}, {60, 60}, {0, 0}}) {
    TZelkShapes lines;
    for (int i = 0; i < 4; ++i) lines.AddShapeLine({i * 100.0, 0}, TNodeSimple{i * 100.0, 0} + way);
    Nesting nesting = StartNesting(lines);
    nesting.job.NestParams =
        ParametersFrom({.Media_Width = 100, .Media_Height = 100, .Distance = 0, .Rotate_90 = 3}, 4);
    Apply(nesting);
    for (const TNestPlacedShape& a : nesting.layout.Place) {
      EXPECT_TRUE(a.placed && PointInRect({a.RealX, a.RealY}, MakeRect({0, 0}, {100, 100})));
      for (const TNestPlacedShape& b : nesting.layout.Place) {
        const TNodeSimple apart{a.RealX - b.RealX, a.RealY - b.RealY};
        // Two equal lines touch when the offset of their middles lies on the stretch from -way to
        // way, so the distance to that stretch is the gap between them. For way {80, 0} an offset
        // of {0, 1} gives 1, and {80, 0}, end to end, gives 0.
        EXPECT_TRUE(&a == &b || NearestTo(apart, way * -1, way).squaredDistance > 0.49 * 0.49);
      }
    }
  }
}

TEST(Nesting, ForgetsWhereADragBegan) {
  Nesting nesting = StartWith(Panels({{20, 10}}), 200, 100);
  // After a drag without a drop, the next run has to put the shape into the corner as if it had
  // never been held, at the 11 and 6 of the first test.
  EndDrag(nesting, BeginDrag(nesting, 0, {-90, -60}));  // held beside the shape, dropped nowhere
  Apply(nesting);
  EXPECT_EQ(nesting.layout.Place[0].x, 11);
  EXPECT_EQ(nesting.layout.Place[0].y, 6);
}

TEST(Nesting, DropsShapesWhereTheyAreFree) {
  Nesting nesting = StartWith(Panels({{40, 40}, {10, 10}, {60, 60}}), 200, 100);
  const auto drop = [&](int shape, int x, int y) {
    return DropShapeAt(nesting.job, nesting.layout, shape, 0, x, y);
  };
  // Each shape has to be taken up before DropShapeAt may place it. Shape 0 comes last in the loop,
  // so held belongs to it, and EndDrag finishes its drag.
  HeldShape held;
  for (const int shape : {2, 1, 0})
    held = BeginDrag(nesting, shape, nesting.RunShapes.Shape[shape].OriginalPointerPosition);
  EXPECT_EQ(drop(0, 50, 50).Offset, 0);
  EndDrag(nesting, held);
  // Shape 0 covers 30 to 70, so the small one can't lie at 70 itself. Offset tells how far it had
  // to move aside, and was 0 for the free place above.
  const DropResult beside = drop(1, 70, 50);  // on the edge of the first
  EXPECT_TRUE(beside.Found);
  EXPECT_GT(beside.Offset, 0);
  // The large square would cover 20 to 80 and enclose the first without their outlines crossing,
  // so a test of outlines alone would miss it.
  EXPECT_FALSE(drop(2, 50, 50).Found);  // would surround the first
  EXPECT_FALSE(nesting.layout.Place[2].placed);
  nesting.layout.Sheets[0].EnableToPlace = false;
  // The place is free, but a sheet that is switched off takes no drops.
  EXPECT_FALSE(drop(1, 150, 50).Found);
}

TEST(Nesting, FillsAContainer) {
  Nesting nesting = StartWith(Panels({{100, 50}, {20, 20}, {20, 20}, {90, 90}}), 300, 300);
  nesting.job.NestParams.Padding = 3;
  nesting.job.ShapeOptions[0].UseShapeAsContainer = true;
  // Padding and the container option must be set before this call, which makes a sheet out of the
  // panel.
  BuildContainerSheets(nesting);
  ASSERT_EQ(nesting.layout.Sheets.size(), 2u);
  // The container's sheet is 13 larger on each side: 100 + 2 * 13 = 126 and 50 + 2 * 13 = 76. The
  // container lies in its middle, at 63. The second sheet is an ordinary one, for what doesn't fit
  // inside.
  EXPECT_EQ(nesting.layout.Sheets[0].NP.Media_W, 126);
  EXPECT_EQ(nesting.layout.Sheets[0].NP.Media_H, 76);
  EXPECT_EQ(nesting.layout.Place[0].x, 63);
  Apply(nesting);
  EXPECT_EQ(nesting.layout.Place[1].sheetNo, 0);
  EXPECT_EQ(nesting.layout.Place[2].sheetNo, 0);
  EXPECT_EQ(nesting.layout.Place[3].sheetNo, 1);
  TNestPlacedShape& inside = nesting.layout.Place[1];
  EXPECT_GE(inside.x - 10, 13 + 3);  // its left edge from the container's
  EXPECT_GE(inside.y - 10, 13 + 3);
  // The shape is put 2 from the container's edge, 1 less than the padding, and must be moved back
  // to 13 + 3 + 10 = 26.
  inside.RealX = 13 + 2 + 10;
  KeepDistance(nesting.RunShapes, nesting.job, nesting.layout);
  EXPECT_NEAR(inside.RealX, 13 + 3 + 10, 0.02);
}

TEST(Nesting, PutsColorsOnSheetsOfTheirOwn) {
  Nesting nesting = StartWith(Panels({{20, 20}, {20, 20}, {20, 20}}), 100, 100);
  // A single sheet has room for the three squares, so just the color can be the reason for a
  // second one.
  nesting.RunShapes.Shape[1].Color.Fill = 255;
  nesting.job.NestParams.Media_ByColor = 1;
  Apply(nesting);
  EXPECT_EQ(nesting.layout.Place[2].sheetNo, 0);
  EXPECT_EQ(nesting.layout.Place[1].sheetNo, 1);
}

TEST(Nesting, GivesTheSheetOfADraggedPartToItsColor) {
  const struct {
    int dragged, lastColor;
  } cases[] = {{1, -1}, {0, 0}, {1, 0}};  // In the last one, the sheet before it is still empty.
  for (const auto& [dragged, lastColor] : cases) {
    SCOPED_TRACE(lastColor);
    Nesting nesting = StartWith(Panels({{20, 20}, {20, 20}, {20, 20}, {20, 20}}), 100, 100);
    for (const int blue : {1, 3}) nesting.RunShapes.Shape[blue].Color.Fill = 255;
    nesting.job.NestParams.Media_ByColor = 1;
    Apply(nesting);
    // The shape's number serves as its sheet, too: shape 0 goes to sheet 0, shape 1 to sheet 1,
    // where its color lies after the first run. Whichever color is to come last, the dragged part
    // keeps that sheet for its color, so even shapes stay on 0 and odd ones on 1.
    Drag(nesting, dragged, 70, 70, dragged);
    nesting.LastColorToNest = lastColor;
    Apply(nesting);
    for (int i = 0; i < 4; ++i) EXPECT_EQ(nesting.layout.Place[i].sheetNo, i % 2);
    EXPECT_EQ(nesting.layout.Place[dragged].x, 70);
  }
}

TEST(Nesting, LeavesNoSheetEmptyBeforeThatOfADraggedPart) {
  Nesting nesting = StartWith(Panels({{40, 40}, {40, 40}, {40, 40}, {40, 40}, {40, 40}}), 100, 100);
  nesting.job.NestParams.Media_ByColor = 1;
  Apply(nesting);
  // Four squares of 40 fit a sheet and the fifth lies on the second one. Fixing it there must not
  // make the run start at sheet 1: the other four have to fill sheet 0 again.
  Drag(nesting, 4, 70, 70, 1);
  Apply(nesting);
  EXPECT_EQ(PlacedCount(nesting), 5);
  EXPECT_EQ(nesting.layout.Place[4].sheetNo, 1);
  EXPECT_EQ(nesting.layout.Sheets.size(), 2u);
}

TEST(Nesting, KeepsOtherColorsOffADraggedPartInSeveralRunsToo) {
  Nesting nesting = StartWith(Panels({{20, 20}, {20, 20}, {20, 20}, {20, 20}}), 100, 100);
  for (const int blue : {1, 3}) nesting.RunShapes.Shape[blue].Color.Fill = 255;
  nesting.job.NestParams.Media_ByColor = 1;
  nesting.job.NestParams.G_NestCount = 2;
  nesting.job.NestParams.G_NestCountTimer = 60'000;
  Apply(nesting);
  for (const int dragged : {0, 1}) {
    // Both dragged parts go to sheet 0, at heights 20 and 70, so the user has mixed two colors
    // there. Shape 2, which was not dragged, must not join them.
    Drag(nesting, dragged, 70, 20 + 50 * dragged);
    KeepInResult(nesting, true);
  }
  Apply(nesting);
  EXPECT_NE(nesting.layout.Place[2].sheetNo, 0);
}

// Stopped in the middle of a search, the best complete result stays.
TEST(Nesting, KeepsTheBestResultWhenItIsStopped) {
  Nesting nesting = StartWith(LetterShapes("EHILTVXODiEHILTVXODi", {40, 55, 70}), 300, 400);
  nesting.job.NestParams.G_Enable = true;
  nesting.job.NestParams.G_Time = 2000;
  // The callback returns false from 55 percent on, which asks the work to stop. A finished result
  // with all 20 letters has to be kept.
  Progress progress([](int percent) { return percent < 55; });  // the search begins at half
  ApplyNesting(nesting, progress);
  EXPECT_EQ(PlacedCount(nesting), 20);
}

TEST(Nesting, ShowsTheBestRunWhenALaterOneIsStoppedBeforeItPlaces) {
  Nesting nesting = StartWith(Panels({{20, 20}, {90, 50}}), 100, 100);
  Apply(nesting);
  nesting.job.NestParams.G_NestCount = 9;
  nesting.job.NestParams.G_NestCountTimer = 60'000;
  int run = 0;
  // Supplies the empty layout with which a run begins. The first run gets a full sheet, the second
  // one that can't take the wide panel, and the third is stopped before it places anything. The
  // layout left behind must be that of the first run, with both panels.
  const auto ready = [&] {
    if (++run == 3) throw WorkStopped();
    TNestParameters sheet = nesting.job.NestParams;
    if (run == 2) sheet.Media_W = 60;  // too narrow for one of them
    Layout layout{std::vector<TNestPlacedShape>(nesting.Count()), {}};
    CreateSheet(nesting.job, sheet, layout);
    return layout;
  };
  Progress progress;
  EXPECT_THROW(RunNesting(nesting, ready, progress, {}), WorkStopped);  // or OK would write it
  EXPECT_EQ(PlacedCount(nesting), 2);
}

TEST(Nesting, ComesBackToTheBestResultWithAPartThatWasLeftOutMeanwhile) {
  for (const double height : {40, 90}) {  // The high part lies below the others.
    SCOPED_TRACE(height);
    Nesting nesting = StartWith(Panels({{60, 40}, {60, 40}, {60, height}}), 100, 250);
    nesting.job.NestParams.G_NestCount = 2;
    nesting.job.NestParams.G_NestCountTimer = 60'000;
    Apply(nesting);
    const std::vector<TNestPlacedShape> best = nesting.layout.Place;
    const auto isOutdated = [&] {
      return IsOutdated(nesting, {nesting.job.NestParams, nesting.job.ShapeOptions});
    };
    for (const bool processed : {false, true}) {
      nesting.job.ShapeOptions[2].ProcessShape = processed;
      // The option and the layout are changed together. LeaveOut takes the opposite of
      // ProcessShape.
      LeaveOut(nesting, 2, !processed);
      KeepInResult(nesting, false);
      // Leaving the part out doesn't make the result outdated. Putting it back does so for the
      // high part, but not for the one of 40.
      EXPECT_EQ(isOutdated(), processed && height > 40);
      Apply(nesting);
      EXPECT_EQ(PlacedCount(nesting), processed ? 3 : 2);
      EXPECT_FALSE(isOutdated());
    }
    // With the part back, the first result is shown again with the same places, instead of a new
    // one that is merely as good.
    EXPECT_EQ(nesting.NestingResults.Current, 0);
    EXPECT_EQ(nesting.layout.Place, best);
  }
}

TEST(Nesting, KeepsTheAngleChosenForAPartThatIsLeftOut) {
  Nesting nesting = StartWith(Panels({{60, 40}, {60, 40}}), 100, 250);
  nesting.job.NestParams.G_NestCount = 2;
  nesting.job.NestParams.G_NestCountTimer = 60'000;
  Apply(nesting);
  LeaveOut(nesting, 1, true);
  KeepInResult(nesting, false);
  // Showing a stored result brings settings back with it, as BrowsesResults checks for the sheet's
  // width. An angle chosen after the part was left out must not be lost that way.
  nesting.job.ShapeOptions[1].FixAngle = kNoTurn + 1;
  Apply(nesting);
  EXPECT_EQ(nesting.job.ShapeOptions[1].FixAngle, kNoTurn + 1);
}

TEST(Nesting, ShowsNoSheetOfAFormerSizeOnceItsDraggedPartIsLeftOut) {
  Nesting nesting = StartWith(Panels({{40, 40}, {40, 40}, {40, 40}}), 100, 100);
  nesting.job.NestParams.G_NestCount = 2;
  nesting.job.NestParams.G_NestCountTimer = 60'000;
  Apply(nesting);
  Drag(nesting, 0, 70, 70);
  KeepInResult(nesting, true);
  nesting.job.NestParams.Media_W = 300;
  Apply(nesting);
  // The dragged part holds its sheet at the old width of 100, although 300 is set. Once the part
  // is left out, nothing holds the sheet, and the next run must use 300.
  EXPECT_EQ(nesting.layout.Sheets[0].NP.Media_W, 100);
  LeaveOut(nesting, 0, true);
  KeepInResult(nesting, false);
  Apply(nesting);
  EXPECT_EQ(nesting.layout.Sheets[0].NP.Media_W, 300);
}

TEST(Nesting, BrowsesResults) {
  Nesting nesting = StartWith(Panels({{20, 20}, {20, 20}, {90, 50}}), 100, 100);
  Apply(nesting);
  nesting.job.NestParams.Media_W = 60;  // one shape too large
  Apply(nesting);
  nesting.job.NestParams.Media_W = 200;
  Apply(nesting);
  TNestingResults& results = nesting.NestingResults;
  EXPECT_EQ(results.Current, 2);
  // The three runs left results 0 to 2 and the last is shown. One step forward wraps round to 0,
  // one step back gives 1.
  EXPECT_EQ(NextResult(results, 1), 0);
  EXPECT_EQ(NextResult(results, -1), 1);
  EXPECT_EQ(BestResult(results), 2);
  results.Results[2].Enabled = false;
  EXPECT_EQ(BestResult(results), 0);  // not the lower one with a shape missing
  ShowResult(nesting, 0);
  // ShowResult also puts the parameters of that result back into the job, so the width returns
  // from 200 to 100.
  EXPECT_EQ(nesting.job.NestParams.Media_W, 100);
  EXPECT_EQ(PlacedCount(nesting), 3);
  const TNestPlacedShape large = nesting.layout.Place[2];
  BeginDrag(nesting, 0, nesting.RunShapes.Shape[0].OriginalPointerPosition);
  // The sheet's cells were not kept, and yet the shape can't be dropped on the large one.
  EXPECT_FALSE(DropShapeAt(nesting.job, nesting.layout, 0, 0, large.x, large.y).Found);
  for (TOneNestingResult& result : results.Results) result.Enabled = false;
  // With no result enabled the search has to end with nothing instead of going round for ever.
  EXPECT_EQ(NextResult(results, 1), std::nullopt);
}

}  // namespace

}  // namespace nesting
