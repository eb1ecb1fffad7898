#include "nesting/older/Nesting2014.h"

#include <gtest/gtest.h>

#include <numbers>
#include <thread>

#include "base/Random.h"
#include "base/Watch.h"
#include "nesting/Letters.h"
#include "nesting/RandomJobs.h"
#include "nesting/older/PlainNesting2014.h"
#include "nesting/older/Preparation2014.h"
#include "nesting/raster/Spacing.h"

namespace nesting::older {

namespace {

void Apply(Nesting2014& nesting) {
  Progress progress;
  ApplyNesting2014(nesting, progress);
}

Nesting2014 RandomNesting(Draw& draw) {
  const TNestParameters parameters = RandomParameters(draw);
  UserClickArr options;
  TZelkShapes shapes = RandomLetters(draw, options);
  if (draw.OneIn(3)) {  // a container with a hole, or a shape that is too large
    shapes.AddShape(Letter('D', {}, 400));
    options.push_back({.UseShapeAsContainer = draw.OneIn(2)});
  }
  Nesting2014 nesting = LoadNestRecords2014(shapes);
  nesting.UserAttr = options;
  nesting.job.NestParams = parameters;
  nesting.job.NestParams.Media_ByColor = draw.Below(5);
  return nesting;
}

// Runs both, and tells the first difference.
std::string DifferenceFromPlain(Nesting2014& nesting, std::vector<int>& looksLike, unsigned seed) {
  SeedRandom(seed);
  Apply(nesting);
  const NestingJob& job = nesting.job;
  PlainNesting2014 plain(job, looksLike);
  SeedRandom(seed);
  plain.NestRun2014(BuildColorGroups(job.NestShapes, job.NestParams.Media_ByColor, -1));
  looksLike = plain.LooksLike();
  Layout spaced{plain.places, nesting.layout.Sheets};
  for (const TNestPlacedShape& place : plain.places)
    if (place.placed && place.sheetNo >= std::ssize(spaced.Sheets)) return "a sheet is missing";
  KeepDistance(nesting.RunShapes, job, spaced);
  plain.places = spaced.Place;
  return plain.DifferenceFrom(nesting.layout);
}

TEST(Nesting2014, PlacesLikeThePlainSearchRunAfterRun) {
  for (unsigned seed = 0; seed < 100; ++seed) {
    Draw draw(seed);
    Nesting2014 nesting = RandomNesting(draw);
    std::vector<int> looksLike(nesting.Count());
    ASSERT_EQ(DifferenceFromPlain(nesting, looksLike, seed), "") << "sample " << seed;
    if (seed % 2 != 0) continue;
    nesting.job.NestParams.Rotate = draw.Below(4);  // sorts otherwise, so that old twins stay
    nesting.job.NestParams.G_Enable = seed % 10 == 0;
    nesting.job.NestParams.G_Group = 4 + draw.Below(5);
    nesting.job.NestParams.G_Mut = 3;
    ASSERT_EQ(DifferenceFromPlain(nesting, looksLike, seed), "") << "second run " << seed;
  }
}

bool StopsInItsPreparation(Nesting2014& nesting) {
  const Watch watch([] { return false; });
  std::this_thread::sleep_for(std::chrono::milliseconds(60));  // until the watcher is asked
  try {
    Apply(nesting);
    return false;
  } catch (const WorkStopped&) {
    return true;
  }
}

TEST(Nesting2014, StoppedInItsPreparationItRecognisesTwinsAsBefore) {
  Nesting2014 nesting;
  int tries = 0;
  do {  // On a busy machine the other threads may be done before this one asks.
    ASSERT_LT(++tries, 100);
    nesting = LoadNestRecords2014(LetterShapes(std::string(500, 'B'), {50}));
  } while (!StopsInItsPreparation(nesting));
  EXPECT_TRUE(std::ranges::all_of(nesting.carried, [](Carried each) { return each.Scale == 0; }));
}

TZelkShapes Rectangles(std::initializer_list<TRectDbl> boxes) {
  TZelkShapes shapes;
  for (const TRectDbl& box : boxes) shapes.AddShapeRectangle(box);
  return shapes;
}

TEST(Nesting2014, PutsItsSheetsBesideTheSelection) {
  const TNodeSimple first[] = {{-90, 20}, {-90, 20}, {200, 20}, {-90, 20}};
  const TNodeSimple way[] = {{110, 0}, {-110, 0}, {0, 70}, {0, -70}};
  for (int order = 0; order < 4; ++order) {
    Nesting2014 nesting = LoadNestRecords2014(Rectangles({{10, 70, 100, 20}, {110, 70, 200, 20}}));
    nesting.job.NestParams = ParametersFrom({.Media_Width = 100,
                                             .Media_Height = 60,
                                             .Orientation_CB = order,
                                             .Orientation_distance = 10},
                                            2);
    Apply(nesting);
    ASSERT_EQ(nesting.layout.Sheets.size(), 2u);
    for (const int i : {0, 1}) {
      const TNodeSimple corner = first[order] + way[order] * i;
      EXPECT_EQ(nesting.layout.Sheets[i].BoundBox, MakeRect(corner, corner + TNodeSimple{100, 60}));
    }
    EXPECT_EQ(SheetText(nesting, 1), "  51 mm (2 inch)  75.00 %");
  }
}

TEST(Nesting2014, MakesTheContainerItsFirstShapeAndOnlySheet) {
  Nesting2014 nesting =
      LoadNestRecords2014(Rectangles({{0, 20, 40, 0}, {0, 90, 90, 0}, {0, 50, 100, 0}}));
  nesting.job.NestParams = ParametersFrom({.Padding = 30, .Media_OutLine = true}, 3);
  Apply(nesting);
  for (const int shape : {1, 2}) {
    nesting.UserAttr[shape].UseShapeAsContainer = true;
    KeepOneContainer(nesting, shape);
  }
  Apply(nesting);
  EXPECT_EQ(nesting.NestingResults.Results.size(), 1u);
  EXPECT_EQ(nesting.selectedLast, 2);
  ASSERT_EQ(nesting.layout.Sheets.size(), 1u);
  EXPECT_EQ(nesting.layout.Sheets[0].BoundBox, (TRectDbl{-120, 70, 0, 0}));
  EXPECT_FALSE(nesting.job.NestParams.Media_Outline);
  EXPECT_FALSE(nesting.layout.Place[1].placed);
  EXPECT_EQ(nesting.layout.Place[2].x - 20, 1 + 5 + 1);  // beside the band along its outline
  EXPECT_TRUE(SheetText(nesting, 0).ends_with("  16.00 %"));
}

TNShape Prepare(TZelkOneShape shape, const TNestParameters& parameters = {},
                const UserClick& options = {}) {
  shape.ApproximateShape();
  HoldInMiddle(shape);
  return PrepareShape2014(shape, parameters, options, ColorSource::kAuto);
}

TEST(Preparation2014, ListsTheAnglesWorthTrying) {
  const TZelkShapes shapes = Rectangles({{0, 40, 50, 0}, {0, 100, 10, 0}});
  const TZelkOneShape &stout = shapes.Shape[0], &upright = shapes.Shape[1];
  EXPECT_EQ(Prepare(stout).AnglesSRR.size(), 24u);
  EXPECT_EQ(Prepare(stout, {.G_Enable = true, .G_Time = 1000}).AnglesSRR.size(), 36u);
  EXPECT_EQ(Prepare(upright).AnglesSRR.size(), 4u);
  EXPECT_EQ(Prepare(upright, {}, {.FixAngle = 1}).AnglesSRR.size(), 36u);
  EXPECT_EQ(Prepare(upright).OptimalAngle, std::numbers::pi / 2);
  EXPECT_EQ(Prepare(upright, {}, {.UseShapeAsContainer = true}).OptimalAngle, 0);
}

TEST(Preparation2014, LinksFirstNodesAndProbesTheMiddlesOfTheSides) {
  TZelkOneShape shape;
  const TNodeSimple diamond[] = {{0, -30}, {-40, 0}, {0, 30}, {40, 0}, {0, -30}};
  shape.Curve.AddPathRectangle({-5, -5}, {5, 5});
  shape.Curve.AddPolyLineFromNodesArray(diamond);
  shape.Curve.AddPathLine({10, 0}, {12, 0});
  const TNShape prepared = Prepare(shape);
  std::vector<std::vector<int>> links, probes;
  for (const TOneEdge& edge : prepared.Edge)
    links.push_back({edge.startPath, edge.startNode, edge.endPath, edge.endNode});
  for (const NodeNumber probe : prepared.CPS) probes.push_back({probe.path, probe.node});
  EXPECT_EQ(links, (std::vector<std::vector<int>>{{0, 0, 1, 0}, {1, 0, 2, 0}}));
  EXPECT_EQ(probes, (std::vector<std::vector<int>>{{1, 2}, {1, 0}, {1, 1}, {1, 3}}));
  EXPECT_NEAR(prepared.Area, 2400 - 100, 1e-6);
  EXPECT_NEAR(Prepare(shape, {.Approximation = 3}).Area, 80 * 60, 1e-6);
}

TEST(Preparation2014, CountsBoxesByThePathsOfTheirNumbers) {
  const auto word = [](std::string_view letters) {
    TZelkOneShape shape;
    for (std::size_t i = 0; i < letters.size(); ++i)
      for (TZelkOnePath& path : Letter(letters[i], {i * 20.0, 0}, 12).Curve.Path)
        shape.AddPath(std::move(path));
    shape.ApproximateShape();
    return shape;
  };
  EXPECT_EQ(LooksLikeText2014(word("EHILTV")), 1);
  EXPECT_EQ(LooksLikeText2014(word("EHILTVO")), 2);
  EXPECT_EQ(LooksLikeText2014(word("OEHILTV")), 1);  // the second path is a hole
}

}  // namespace

}  // namespace nesting::older
