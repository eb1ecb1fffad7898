#include <gtest/gtest.h>

#include <chrono>

#include "base/Random.h"
#include "nesting/Letters.h"
#include "nesting/RandomJobs.h"
#include "nesting/raster/Placer.h"
#include "nesting/raster/PlainNesting.h"
#include "nesting/raster/Preparation.h"
#include "nesting/raster/RunDriver.h"
#include "nesting/raster/Sheets.h"

namespace nesting {

namespace {

struct Sample {
  explicit Sample(unsigned seed) {
    Draw draw(seed);
    job.NestParams = RandomParameters(draw);
    shapes = RandomLetters(draw, job.ShapeOptions);
    if (draw.OneIn(4)) AddContainer();
    for (int i = 0; i < shapes.ShapeCount(); ++i) {
      job.NestShapes.push_back(std::make_shared<TNShape>(
          PrepareShape(shapes.Shape[i], job.NestParams, job.ShapeOptions[i], ColorSource::kAuto)));
    }
    layout.Place.resize(shapes.ShapeCount());
    StartSheets();
  }

  void AddContainer() {
    container = shapes.ShapeCount();
    TZelkOneShape shape = Letter('O', {}, 260);
    shape.Curve.DeletePath(1);
    shape.ApproximateShape();
    shape.OriginalPointerPosition = shape.BoundBox().Centre();
    shapes.AddShape(shape);
    job.ShapeOptions.push_back({true, 0, 4, true});
  }

  void StartSheets() {
    if (container >= 0) {
      TNestParameters own = job.NestParams;
      own.Media_W = 280;
      own.Media_H = 300;
      CreateSheet(job, own, layout);
      TNestPlacedShape& place = layout.Place[container];
      place = {.x = 140,
               .y = 150,
               .placed = true,
               .placedManually = true,
               .placedDistance = 3,
               .RealX = 140,
               .RealY = 150};
      ClearSheet(job, layout, 0);
    }
    CreateSheet(job, job.NestParams, layout);
  }

  TZelkShapes shapes;
  NestingJob job;
  Layout layout;
  int container = -1;
};

TEST(Placement, PlacesLikeThePlainSearch) {
  for (unsigned seed = 0; seed < 200; ++seed) {
    Sample sample(seed);
    PlainNesting plain(sample.job, sample.layout);
    if (sample.container >= 0) plain.CreateContainerSheet(sample.container);
    const auto groups = BuildColorGroups(sample.job.NestShapes, 0, -1);
    plain.NestRun(groups);
    Progress progress;
    NestRun(sample.job, groups, sample.layout, progress);
    ASSERT_EQ(plain.DifferenceFrom(sample.layout), "") << "sample " << seed;
  }
}

// More columns and rows than the search looks at in one go, more shapes than are turned at once,
// and sheets that are full by then.
TEST(Placement, PlacesLikeThePlainSearchInALargeJob) {
  std::string letters;
  for (int i = 0; i < 32; ++i) letters += "EHILTVXODi";
  const TZelkShapes shapes = LetterShapes(letters, {20, 55, 41.3, 12, 60.5, 33, 27});
  for (const bool left : {true, false}) {
    NestingJob job;
    job.NestParams = {
        .Media_W = 330, .Media_H = left ? 900 : 250, .Rotate = 2, .Origin_point = left};
    job.ShapeOptions.resize(letters.size());
    for (const TZelkOneShape& shape : shapes.Shape)
      job.NestShapes.push_back(
          std::make_shared<TNShape>(PrepareShape(shape, job.NestParams, {}, ColorSource::kAuto)));
    Layout layout{std::vector<TNestPlacedShape>(letters.size()), {}};
    PlainNesting plain(job, layout);
    const auto groups = BuildColorGroups(job.NestShapes, 0, -1);
    plain.NestRun(groups);
    Progress progress;
    NestRun(job, groups, layout, progress);
    EXPECT_EQ(plain.DifferenceFrom(layout), "");
  }
}

TEST(Placement, FindsTheOrderThatThePlainSearchFinds) {
  for (unsigned seed = 0; seed < 12; ++seed) {
    Sample sample(seed);
    TNestParameters& parameters = sample.job.NestParams;
    parameters.G_Enable = true;
    parameters.G_Group = 4 + seed % 5;
    parameters.G_Mut = 4;
    parameters.Media_ByColor = seed % 5;
    PlainNesting plain(sample.job, sample.layout);
    const auto groups = BuildColorGroups(sample.job.NestShapes, parameters.Media_ByColor, 1);
    SeedRandom(seed);
    plain.NestRun(groups);
    SeedRandom(seed);
    Progress progress;
    NestRun(sample.job, groups, sample.layout, progress);
    ASSERT_EQ(plain.DifferenceFrom(sample.layout), "") << "sample " << seed;
  }
}

// With no time left it is the first order that counts, and no other one is begun.
TEST(Placement, EndsASearchWithTheFirstResultWhenTheTimeIsUp) {
  for (unsigned seed = 0; seed < 10; ++seed) {
    Sample sample(seed);
    TNestParameters& parameters = sample.job.NestParams;
    parameters.Media_ByColor = 2;
    const auto groups = BuildColorGroups(sample.job.NestShapes, parameters.Media_ByColor, -1);
    PlainNesting plain(sample.job, sample.layout);
    plain.NestRun(groups);
    parameters.G_Enable = true;
    parameters.G_Time = 1000;
    Progress progress;
    NestRun(sample.job, groups, sample.layout, progress,
            std::chrono::steady_clock::now() - std::chrono::seconds(2));
    ASSERT_EQ(plain.DifferenceFrom(sample.layout), "") << "sample " << seed;
  }
}

// The slanted side crosses every second row between two columns, and takes the one that is an even
// number of cells from the shape's box.
TEST(Placement, RoundsEdgesFromTheCornerOfTheShapesBox) {
  const CellPath wedge{{{0, 0}, {20, 40}, {40, 40}, {40, 0}, {0, 0}}, true};
  const Footprint area = FootprintOf({&wedge, 1}, {0, 40, 0, 40}, {}, {.cover = Cover::kShrunk});
  const auto startOfRow = [&](int row) {
    return std::ranges::find(area.rows, row, &Footprint::Run::line)->from;
  };
  EXPECT_EQ(startOfRow(21), startOfRow(20));      // 10.5 becomes 10
  EXPECT_EQ(startOfRow(23), startOfRow(22) + 1);  // 11.5 becomes 12
}

TEST(Placement, PutsNoShapeAroundAnother) {
  NestingJob job;
  job.NestParams = {.Media_W = 100, .Media_H = 100, .Rotate = 3};
  job.ShapeOptions.resize(2);
  for (const double size : {4, 60}) {
    TZelkOneShape shape;
    shape.Curve.AddPathRectangle({-size / 2, -size / 2}, {size / 2, size / 2});
    job.NestShapes.push_back(
        std::make_shared<TNShape>(PrepareShape(shape, job.NestParams, {}, ColorSource::kAuto)));
  }
  Layout layout;
  layout.Place = {{.x = 30, .y = 30, .placed = true, .placedDistance = 5}, {}};
  CreateSheet(job, job.NestParams, layout);
  const Placer placer(job);
  RasterizeShape(job, layout, 0);
  int cost = 0;
  EXPECT_TRUE(placer.PlaceShape(layout, 1, Placer::kAllAngles, cost));
  EXPECT_EQ(layout.Place[1].sheetNo, 1);
}

}  // namespace

}  // namespace nesting
