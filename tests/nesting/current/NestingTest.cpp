#include "nesting/current/Nesting.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "nesting/Letters.h"
#include "nesting/raster/Sheets.h"
#include "nesting/raster/Spacing.h"

namespace nesting {

namespace {

TZelkShapes Boxes(std::initializer_list<TNodeSimple> sizes) {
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
  ShowOriginal(nesting);
  return nesting;
}

int PlacedCount(const Nesting& nesting) {
  return static_cast<int>(
      std::count_if(nesting.layout.Place.begin(), nesting.layout.Place.end(),
                    [](const TNestPlacedShape& place) { return place.placed; }));
}

void Apply(Nesting& nesting) {
  Progress progress;
  ApplyNesting(nesting, progress);
}

TEST(Nesting, BeginsInTheOriginsCorner) {
  for (const bool left : {true, false}) {
    Nesting nesting = StartWith(Boxes({{20, 10}}), 200, 100);
    nesting.job.NestParams.Origin_point = left;
    Apply(nesting);
    EXPECT_EQ(nesting.layout.Place[0].x, left ? 11 : 189);
    EXPECT_EQ(nesting.layout.Place[0].y, 6);
  }
}

TEST(Nesting, OpensNoSheetForShapesThatFitNone) {
  Nesting nesting = StartWith(Boxes({{300, 10}, {20, 10}, {10, 300}, {99, 99}}), 100, 100);
  Apply(nesting);
  EXPECT_EQ(PlacedCount(nesting), 1);
  EXPECT_EQ(nesting.layout.Sheets.size(), 1u);
}

TEST(Nesting, SlidesShapesTogetherExactly) {
  Nesting nesting = StartWith(Boxes({{40.3, 20.3}, {40.3, 20.3}}), 60, 100);
  nesting.job.NestParams.DistanceD = 0.5;
  nesting.job.NestParams.Distance = 2;
  Apply(nesting);
  const auto& place = nesting.layout.Place;
  EXPECT_NEAR(std::min(place[0].RealY, place[1].RealY), 10.15, 0.01);
  EXPECT_NEAR(std::abs(place[0].RealY - place[1].RealY), 20.3 + 0.5, 0.01);
  EXPECT_NEAR(place[0].RealX, 20.15, 0.01);
}

TEST(Nesting, MovesApartWhatCameTooNear) {
  Nesting nesting = StartWith(Boxes({{20, 20}, {20, 20}, {20, 20}}), 100, 100);
  Apply(nesting);
  auto& place = nesting.layout.Place;
  const auto put = [&](int shape, float x, float y) {
    place[shape].RealX = x;
    place[shape].RealY = y;
  };
  put(0, 50, 50);
  place[0].placedManually = true;
  put(1, 74.6f, 50);
  put(2, 90.4f, 74.7f);  // also over the edge
  KeepDistance(nesting.RunShapes, nesting.job, nesting.layout);
  EXPECT_EQ(place[0].RealX, 50);
  EXPECT_NEAR(place[1].RealX, 75, 0.02);
  EXPECT_EQ(place[2].RealX, 90);
  EXPECT_GE(place[2].RealY - place[1].RealY, 25);
  put(1, 69.7f, 50.5f);  // on the first one
  KeepDistance(nesting.RunShapes, nesting.job, nesting.layout);
  EXPECT_NEAR(place[1].RealX, 75, 0.02);
}

TEST(Nesting, KeepsWhatTheUserFixed) {
  Nesting nesting = StartWith(Boxes({{40, 20}, {30, 30}, {30, 30}}), 200, 100);
  BeginDrag(nesting, 0, nesting.RunShapes.Shape[0].OriginalPointerPosition);
  ASSERT_TRUE(DropShapeAt(nesting.job, nesting.layout, 0, 0, 100, 50).Found);
  EndDrag(nesting, 0);
  EXPECT_EQ(nesting.layout.Sheets.size(), 2u);  // there is always a free one
  Apply(nesting);
  EXPECT_EQ(PlacedCount(nesting), 3);
  EXPECT_EQ(nesting.layout.Place[0].x, 100);
  EXPECT_EQ(nesting.layout.Place[0].y, 50);
}

TEST(Nesting, ForgetsWhereADragBegan) {
  Nesting nesting = StartWith(Boxes({{20, 10}}), 200, 100);
  BeginDrag(nesting, 0, {-90, -60});  // held beside the shape, and dropped nowhere
  EndDrag(nesting, 0);
  Apply(nesting);
  EXPECT_EQ(nesting.layout.Place[0].x, 11);
  EXPECT_EQ(nesting.layout.Place[0].y, 6);
}

TEST(Nesting, DropsShapesWhereTheyAreFree) {
  Nesting nesting = StartWith(Boxes({{40, 40}, {10, 10}, {60, 60}}), 200, 100);
  const auto drop = [&](int shape, int x, int y) {
    return DropShapeAt(nesting.job, nesting.layout, shape, 0, x, y);
  };
  for (const int shape : {0, 1, 2})
    BeginDrag(nesting, shape, nesting.RunShapes.Shape[shape].OriginalPointerPosition);
  EXPECT_EQ(drop(0, 50, 50).Offset, 0);
  EndDrag(nesting, 0);
  const DropResult beside = drop(1, 70, 50);  // on the edge of the first
  EXPECT_TRUE(beside.Found);
  EXPECT_GT(beside.Offset, 0);
  EXPECT_FALSE(drop(2, 50, 50).Found);  // would surround the first
  EXPECT_FALSE(nesting.layout.Place[2].placed);
  nesting.layout.Sheets[0].EnableToPlace = false;
  EXPECT_FALSE(drop(1, 150, 50).Found);
}

TEST(Nesting, FillsAContainer) {
  Nesting nesting = StartWith(Boxes({{100, 50}, {20, 20}, {20, 20}, {90, 90}}), 300, 300);
  nesting.job.NestParams.Padding = 3;
  nesting.job.ShapeOptions[0].UseShapeAsContainer = true;
  BuildContainerSheets(nesting);
  ASSERT_EQ(nesting.layout.Sheets.size(), 2u);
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
  inside.RealX = 13 + 2 + 10;
  KeepDistance(nesting.RunShapes, nesting.job, nesting.layout);
  EXPECT_NEAR(inside.RealX, 13 + 3 + 10, 0.02);
}

TEST(Nesting, PutsColorsOnSheetsOfTheirOwn) {
  Nesting nesting = StartWith(Boxes({{20, 20}, {20, 20}, {20, 20}}), 100, 100);
  nesting.RunShapes.Shape[1].Color.Fill = 255;
  nesting.job.NestParams.Media_ByColor = 1;
  Apply(nesting);
  EXPECT_EQ(nesting.layout.Place[2].sheetNo, 0);
  EXPECT_EQ(nesting.layout.Place[1].sheetNo, 1);
}

// Stopped in the middle of a search, the best complete result stays.
TEST(Nesting, KeepsTheBestResultWhenItIsStopped) {
  Nesting nesting = StartWith(LetterShapes("EHILTVXODiEHILTVXODi", {40, 55, 70}), 300, 400);
  nesting.job.NestParams.G_Enable = true;
  nesting.job.NestParams.G_Time = 2000;
  Progress progress([](int percent) { return percent < 55; });  // the search begins at half
  ApplyNesting(nesting, progress);
  EXPECT_EQ(PlacedCount(nesting), 20);
}

TEST(Nesting, BrowsesResults) {
  Nesting nesting = StartWith(Boxes({{20, 20}, {20, 20}, {90, 50}}), 100, 100);
  Apply(nesting);
  nesting.job.NestParams.Media_W = 60;  // one shape too large
  Apply(nesting);
  nesting.job.NestParams.Media_W = 200;
  Apply(nesting);
  TNestingResults& results = nesting.NestingResults;
  EXPECT_EQ(results.Current, 2);
  EXPECT_EQ(NextResult(results, 1), 0);
  EXPECT_EQ(NextResult(results, -1), 1);
  EXPECT_EQ(BestResult(results), 2);
  results.Results[2].Enabled = false;
  EXPECT_EQ(BestResult(results), 0);  // not the lower one with a shape missing
  ShowResult(nesting, 0);
  EXPECT_EQ(nesting.job.NestParams.Media_W, 100);
  EXPECT_EQ(PlacedCount(nesting), 3);
  const TNestPlacedShape large = nesting.layout.Place[2];
  BeginDrag(nesting, 0, nesting.RunShapes.Shape[0].OriginalPointerPosition);
  // The sheet's cells were not kept, and yet the shape can't be dropped on the large one.
  EXPECT_FALSE(DropShapeAt(nesting.job, nesting.layout, 0, 0, large.x, large.y).Found);
  for (TOneNestingResult& result : results.Results) result.Enabled = false;
  EXPECT_EQ(NextResult(results, 1), std::nullopt);
}

TEST(Sheets, StandInTheOrderThatTheUserChose) {
  struct Case {
    int order;
    double left, bottom;
  };
  for (const Case& c : {Case{0, 110, -150}, {1, -110, -150}, {2, 0, -90}, {3, 0, -210}}) {
    NestingJob job;
    job.SelectionBox = {0, 20, 50, -90};
    TNestParameters& parameters = job.NestParams;
    parameters.Media_W = 100;
    parameters.Media_H = 50;
    parameters.Orientation_CB = c.order;
    parameters.Orientation_Dis = 10;
    Layout layout;
    for (int i = 0; i < 2; ++i) CreateSheet(job, parameters, layout);
    EXPECT_EQ(layout.Sheets[0].BoundBox, (TRectDbl{0, -100, 100, -150}));
    EXPECT_EQ(layout.Sheets[1].BoundBox.Left, c.left) << c.order;
    EXPECT_EQ(layout.Sheets[1].BoundBox.Bottom, c.bottom) << c.order;
  }
}

TEST(Sheets, AreArrangedOnThePageAndWithinTheDrawing) {
  NestingJob job;
  TNestParameters& parameters = job.NestParams;
  parameters.Media_W = 1000;
  parameters.Media_H = 500;
  parameters.Orientation_CB = 4;
  TBlock sheets(10, {parameters});
  ArrangeSheets(job, {0, 300, 200, 0}, sheets);
  TRectDbl all = TRectDbl::Empty();
  for (const TBlockSingle& sheet : sheets) all.Grow(sheet.BoundBox);
  EXPECT_EQ(all.Width(), 2100);  // two columns of five
  EXPECT_EQ(all.Height(), 2900);
  EXPECT_EQ(all.Centre(), (TNodeSimple{100, 150}));

  parameters.Orientation_CB = 0;
  sheets.assign(60, {parameters});
  ArrangeSheets(job, {}, sheets);
  for (const TBlockSingle& sheet : sheets) {
    EXPECT_LE(sheet.BoundBox.Right, 20000);
    EXPECT_GE(sheet.BoundBox.Left, -20000);
  }
  EXPECT_LT(sheets[59].BoundBox.Top, sheets[0].BoundBox.Bottom);
}

}  // namespace

}  // namespace nesting
