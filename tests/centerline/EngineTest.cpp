// Single steps of the engine: against their plain form, and on graphs that are made by hand.
#include <gtest/gtest.h>

#include <random>

#include "Figures.h"
#include "PlainSteps.h"

namespace centerline {

namespace {

using Engine = centerline::Run;  // Inside a test, Run names something else.

// Swaps the steps that have a plain form for that form and passes the others to CenterLineStep. A
// difference between the two runs can thus come only from a swapped step.
void PlainStep(Engine& run, Step step) {
  if (step == Step::kThin) {
    run.SkeletonRaster = plain::ThinRaster(run.ShapeRaster.Cells(), run.ForegroundBounds);
  } else if (step == Step::kLink || step == Step::kLinkAgain) {
    plain::BuildLinkTree(run);
  } else if (step == Step::kMergeJunctions) {
    plain::MergeJunctions(run);
  } else if (step == Step::kMergeStraight) {
    plain::MergeStraightSegments(run);
  } else if (step == Step::kFit) {
    plain::FitPolynomials(run);
  } else {
    CenterLineStep(run, step);
  }
}

// A polygon that crosses itself has many parts, thin and thick, which don't all see each other.
TZelkOneCurve Scribble(unsigned seed, int corners) {
  std::mt19937 random(seed);
  TNodeSimpleArr points(corners);
  // Coordinates run from 0 to 99.9 in tenths. The braces evaluate X before Y, so a seed gives the
  // same figure with any compiler.
  for (TNodeSimple& point : points) point = {random() % 1000 / 10.0, random() % 1000 / 10.0};
  return Polygon(points);
}

TEST(CenterLineEngine, GivesWhatThePlainStepsGive) {
  std::vector<TZelkOneCurve> outlines{Scribble(1, 7), Scribble(2, 9), Scribble(3, 12)};
  const std::vector<TZelkOneCurve> letters = LettersOf("DejaVu Serif");
  for (const char letter : {'B', 'K', 'X', '4', '8'})
    outlines.push_back(letters[kLetters.find(letter)]);
  for (const TZelkOneCurve& outline : outlines) {
    // The copy is taken before the first step, so both runs start from the same raster.
    Engine quick = CenterLineInit(outline), slow = quick;
    for (int i = 0; i < kStepCount; ++i) {
      SCOPED_TRACE(testing::Message() << &outline - outlines.data() << ", step " << i);
      const auto step = static_cast<Step>(i);
      ASSERT_TRUE(CenterLineStep(quick, step));
      PlainStep(slow, step);
      // Comparing after each step, and stopping at the first difference, names the step that
      // caused it instead of a later one that inherited it.
      ASSERT_TRUE(quick.SkeletonRaster == slow.SkeletonRaster);
      ASSERT_EQ(quick.TreeLinks, slow.TreeLinks);
      ASSERT_EQ(quick.GraphEdges, slow.GraphEdges);
      ASSERT_EQ(quick.Polynomials, slow.Polynomials);
    }
  }
}

TEST(CenterLineEngine, ComesToAnEndOnAnyScribble) {
  for (unsigned seed = 0; seed < 40; ++seed) {
    const TZelkOneCurve outline = Scribble(seed, 4 + static_cast<int>(seed));
    Engine run = CenterLineInit(outline);
    // The step number rises only after a successful step, so the loop ends at the first failure or
    // after the last step. Either way the output so far is checked.
    for (int step = 0; step < kStepCount && CenterLineStep(run, static_cast<Step>(step));) ++step;
    for (const std::vector<TSeg>& path : run.OutputCurve) {
      for (const TSeg& segment : path) EXPECT_TRUE(run.ForegroundBounds.Holds(segment.end)) << seed;
    }
  }
}

Raster Block(int rows, int cols) {
  Raster block;
  for (int row = 0; row < rows; ++row) {
    // The offset by kMargin leaves empty cells above and to the left of the block.
    for (int col = 0; col < cols; ++col) block.Set({kMargin + row, kMargin + col}, 1);
  }
  return block;
}

TEST(CenterLineEngine, ThinsABlockToItsMiddle) {
  const auto marks = [](int rows, int cols) {
    const Raster block = Block(rows, cols);
    const Raster skeleton = ThinRaster(block, FindForegroundBounds(block));
    std::string text;
    for (const Cell cell : skeleton.SetCells()) text += std::to_string(skeleton[cell]);
    return text;
  };
  // The text holds the marks of the remaining cells in the order of SetCells. Of 12 columns 10
  // remain, an odd square wears down to one cell, an even one to four, and a bar two cells thick
  // vanishes.
  EXPECT_EQ(marks(3, 12), "5511111155");
  EXPECT_EQ(marks(71, 71), "5");
  EXPECT_EQ(marks(70, 70), "1111");
  EXPECT_EQ(marks(2, 40), "");
}

// Chords without inner points, in a shape that fills the raster.
Engine GraphOf(std::vector<Cell> points, std::vector<Link> links) {
  Engine run;
  run.ShapeRaster = FilledShape(Block(290, 290));
  run.ForegroundBounds = FindForegroundBounds(run.ShapeRaster.Cells());
  run.SkeletonPoints = std::move(points);
  run.TreeLinks = std::move(links);
  for (const Cell cell : run.SkeletonPoints) run.SkeletonRaster.Set(cell, kVisitedBase);
  for (const Link link : run.TreeLinks) run.GraphEdges.push_back({link, {link.first, link.second}});
  return run;
}

TEST(CenterLineEngine, ClosesARingButCutsOffNoBend) {
  const auto linksAdded = [](const std::vector<Cell>& line) {
    std::vector<Link> links;
    // Joins each point to the next, so only the first and last are free ends. The lambda returns
    // how many links ConnectEndPoints added to these.
    for (int point = 1; point < std::ssize(line); ++point) links.push_back({point - 1, point});
    Engine run = GraphOf(line, links);
    ConnectEndPoints(run);
    return run.TreeLinks.size() - links.size();
  };
  // The free ends are 10 cells apart, on one column line with a gap between them. In the next
  // figure they are about 69 apart and must stay open.
  EXPECT_EQ(linksAdded({{50, 70}, {50, 50}, {90, 50}, {90, 90}, {50, 90}, {50, 80}}), 1);
  EXPECT_EQ(linksAdded({{50, 60}, {60, 50}, {80, 80}, {85, 120}}), 0);  // the hook of an "a"
}

// The junction is point 0; each stroke has a near point and a far one.
Engine JunctionOf(Cell junction, const std::vector<std::pair<Cell, Cell>>& strokes) {
  std::vector<Cell> points{junction};
  std::vector<Link> links;
  for (const auto& [near, far] : strokes) {
    // Stroke n, counted from 0, gets points 1 + 2n and 2 + 2n, and edges 2n to its near point and
    // 2n + 1 to its far one. Tests below rely on these numbers.
    const int index = static_cast<int>(points.size());
    points.insert(points.end(), {near, far});
    links.insert(links.end(), {{0, index}, {index, index + 1}});
  }
  // The graph is made in a full block first, as its cells are then filtered down to the strokes.
  // ForegroundBounds stays that of the full block.
  Engine run = GraphOf(points, links);
  Raster strokesAlone;
  for (const Cell cell : run.ShapeRaster.Cells().SetCells()) {
    const auto covers = [&](const std::pair<Cell, Cell>& stroke) {
      // Keeps cells less than 20 from the line between the junction and the far point, compared as
      // squares to avoid a root.
      return NearestTo(PlaceOf(cell), PlaceOf(junction), PlaceOf(stroke.second)).squaredDistance <
             20 * 20;
    };
    strokesAlone.Set(cell, std::ranges::any_of(strokes, covers));
  }
  run.ShapeRaster = FilledShape(strokesAlone);
  return run;
}

TEST(CenterLineEngine, MovesAForkToWhereItsStrokesMeet) {
  struct Case {
    std::string_view name;
    Cell junction;
    std::vector<std::pair<Cell, Cell>> strokes;
    Cell moved;
  };
  const std::pair<Cell, Cell> left{{150, 130}, {150, 60}}, right{{150, 170}, {150, 240}};
  const std::pair<Cell, Cell> stem{{120, 150}, {40, 150}};
  // In the T, left and right lie on row 150 and the stem on column 150, so they meet at (150,
  // 150). The slanted stem would reach row 150 at column 120, past the near point of left, and the
  // junction is expected at that near point, column 130. A junction with all its strokes to one
  // side stays put, as does one whose stem runs parallel to the others.
  const Case cases[] = {
      {"T", {143, 148}, {left, stem, right}, {150, 150}},
      {"Y", {145, 147}, {{{170, 130}, {230, 70}}, {{170, 170}, {230, 230}}, stem}, {150, 150}},
      {"slanted stem", {143, 150}, {{{120, 150}, {40, 230}}, left, right}, {150, 130}},
      {"not surrounded", {160, 150}, {left, right, stem}, {160, 150}},
      {"parallel stem", {143, 150}, {left, right, {{120, 150}, {120, 60}}}, {143, 150}}};
  for (const Case& fork : cases) {
    Engine run = JunctionOf(fork.junction, fork.strokes);
    // The return value must tell whether anything moved, so it is true exactly when the expected
    // place differs from the start.
    EXPECT_EQ(RelocateJunctions(run), fork.moved != fork.junction) << fork.name;
    EXPECT_EQ(run.At(0), fork.moved) << fork.name;
  }
}

TEST(CenterLineEngine, GivesTheStemOfAKAJunctionOfItsOwn) {
  // The first two strokes form a straight stem on row 150, and the junction lies 9 or 10 rows off
  // it. Nine is still left as one junction; ten is enough for a second.
  for (const int beside : {9, 10}) {
    Engine run = JunctionOf({150 + beside, 150}, {{{150, 120}, {150, 50}},
                                                  {{150, 180}, {150, 250}},
                                                  {{180, 130}, {240, 70}},
                                                  {{180, 170}, {240, 230}}});
    RelocateJunctions(run);
    // One junction and four strokes of two points make 9, so a new point gets index 9.
    ASSERT_EQ(run.SkeletonPoints.size(), beside == 10 ? 10 : 9);
    if (beside == 9) continue;
    EXPECT_EQ(run.At(9), (Cell{150, 150}));
    // Edges 0 and 2 led from the old junction to the near points of the stem. They must now start
    // at the new point, and the last edge ties it to point 0, which keeps the arms connected.
    EXPECT_TRUE(run.GraphEdges[0].Has(9) && run.GraphEdges[2].Has(9));
    EXPECT_EQ(Link(run.GraphEdges.back()), (Link{9, 0}));
  }
}

TEST(CenterLineEngine, MergesNoChordsThroughACrossingOrABend) {
  const auto chords = [](Cell last, Mark middle) {
    Engine run = GraphOf({{50, 50}, {50, 55}, last}, {{0, 1}, {1, 2}});
    // Replaces the mark that GraphOf gave the middle point, so the first two cases differ in
    // nothing but this mark.
    run.SkeletonRaster.Set({50, 55}, middle);
    MergeStraightSegments(run);
    return run.GraphEdges.size();
  };
  EXPECT_EQ(chords({50, 60}, kVisitedBase), 1);
  EXPECT_EQ(chords({50, 60}, kVisitedCrossing), 2);
  EXPECT_EQ(chords({55, 55}, kVisitedBase), 2);
}

TEST(CenterLineEngine, FitsNoCurveThroughPointsThatDontDetermineOne) {
  const Engine run = GraphOf({{50, 50}, {50, 60}, {50, 70}, {50, 80}}, {});
  // These are indices, so this is one place three times. Below, a single repeated point among four
  // is also refused.
  EXPECT_FALSE(FitPolynomialPiece(run, std::vector{0, 0, 0}, 3));
  EXPECT_FALSE(FitPolynomialPiece(run, std::vector{0, 1, 1, 3}, 3));
  // Three points can't determine order 3, so the order drops to 2 instead of the fit failing.
  EXPECT_EQ(FitPolynomialPiece(run, std::vector{0, 1, 2}, 3)->PolyOrder, 2);
  const Polynomial even = *FitPolynomialPiece(run, std::vector{0, 1, 2, 3}, 3);
  EXPECT_NEAR(even.err_max, 0, 1e-12);
  // On an evenly spaced straight line the inner control points of a cubic lie at its thirds:
  // columns 50 + 10 and 50 + 20.
  EXPECT_EQ(CellAt(even.cp1), (Cell{50, 60}));
  EXPECT_EQ(CellAt(even.cp2), (Cell{50, 70}));
}

}  // namespace

}  // namespace centerline
