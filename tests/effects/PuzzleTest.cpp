/*
 * Checks the puzzle at two levels. The first tests call the geometry directly: random cut lines
 * are broken where they cross, pieces are put together from the edges, and area, overlap and tab
 * shape are measured. The later ones drive the window through Scene and look at the curves on the
 * layer. Tabs are random, so tests that depend on their shape seed the generator first or compare
 * with a drawing already made.
 */
#include <gtest/gtest.h>

#include <QApplication>

#include "base/Random.h"
#include "curves/CurveMeasure.h"
#include "effects/Scene.h"
#include "effects/puzzle/Pieces.h"

namespace effects {

namespace {

// Compares each pair of segments once. Neighbours meet at their shared node, so a meeting within
// kSameNode of an end of the first segment does not count as a crossing.
bool CrossesItself(const CurvePath& path) {
  for (int i = 0; i < path.SegmentCount(); ++i) {
    for (int k = 0; k < i; ++k) {
      const Bezier a = SegmentOf(path, i), b = SegmentOf(path, k);
      for (const TNodeSimple point : CrossingsOf(a, b)) {
        if (std::min(Distance(point, a.start), Distance(point, a.end)) > kSameNode) return true;
      }
    }
  }
  return false;
}

TEST(Puzzle, ThePiecesCoverItsAreaExactlyOnce) {
  const PuzzleSettings puzzles[] = {{100, 100, 2, 2, 0, 20},
                                    {300, 200, 6, 4, 150, 22},
                                    {1000, 60, 3, 6, 100, 20},  // The cells are 33 times as wide.
                                    {10, 10, 20, 12, 5, 25}};
  SeedRandom(1);
  Progress unseen;
  for (const PuzzleSettings& puzzle : puzzles) {
    SCOPED_TRACE(puzzle.width);
    const auto edges = BreakAtCrossings(RandomCutLines(puzzle), unseen);
    ASSERT_TRUE(edges);
    std::vector<CurveData> pieces;
    double area = 0;
    for (int i = 0; i < puzzle.columns * puzzle.rows; ++i) {
      // Pieces are numbered column by column: with 4 rows, i = 5 is column 1, row 1.
      pieces.push_back(PieceAt(*edges, i / puzzle.rows, i % puzzle.rows));
      ASSERT_EQ(pieces.back().paths.size(), 1u);
      EXPECT_FALSE(CrossesItself(pieces.back().paths[0]));
      area += AreaOf(pieces.back());
    }
    EXPECT_NEAR(area / (puzzle.width * puzzle.height), 1, 1e-5);
    // The area alone could hide an overlap that is as large as a gap. Random points must therefore
    // each lie inside exactly one piece.
    for (int probe = 0; probe < 200; ++probe) {
      const TNodeSimple point{Random() * puzzle.width, Random() * puzzle.height};
      const auto holds = [&](const CurveData& piece) {
        return PlaceOf(piece, point, 0) == VGPlace::Inside;
      };
      EXPECT_EQ(std::ranges::count_if(pieces, holds), 1);
    }
  }
}

TEST(Puzzle, LinesAreSmoothAndTabsInterlock) {
  SeedRandom(1);
  const CutLine line = RandomCutLines({400, 40, 20, 2, 0, 33}).horizontal[1];
  ASSERT_EQ(line.size(), 5u * 20 + 1);
  for (std::size_t i = 1; i < line.size(); ++i) {
    EXPECT_NEAR(Dot(DirectionOf(line[i - 1], 1), DirectionOf(line[i], 0)), 1, 1e-9);
  }
  int upwards = 0;
  // Each cell takes five segments after the single one at the start. The tab rises or falls by
  // 0.33 to 0.38 of the cell height, and its neck must be narrower than 0.8 of its head, or the
  // pieces would slide apart.
  for (std::size_t i = 1; i < line.size(); i += kSegmentsPerCell) {
    EXPECT_EQ(line[i].start.Y, 20);
    const double reach = line[i + 1].end.Y - 20, head = line[i + 2].end.X - line[i].end.X;
    EXPECT_NEAR(std::abs(reach) / 20, 0.355, 0.025);
    EXPECT_LT(BoxOf(line[i + 3]).Left - BoxOf(line[i]).Right, 0.8 * head);
    upwards += reach > 0;
  }
  EXPECT_NEAR(upwards, 10, 7);
}

TEST(Puzzle, IsOneCurveOrOneForEachPiece) {
  Scene scene;
  scene.Perform("--tool 31:10 --set BlockWidth=80 --set ColCount=2 --set RowCount=2 --press Apply");
  ASSERT_EQ(scene.Count(), 1);
  // Two by two cells need three lines each way, borders included. BlockWidth is the width of the
  // whole puzzle, not of a piece.
  EXPECT_EQ(scene.Curve(1).paths.size(), 6u);
  ExpectBox(scene.Box(1), 0, 0, 80, 100);
  // Wavy=9 is set after the Apply and OK does not run again for it, so 40 is what the next window
  // remembers.
  scene.Perform("--set SeparateCheckBox=1 --set Wavy=40 --press Apply --set Wavy=9 --press OK");
  EXPECT_EQ(scene.Count(), 4);
  scene.Tool(31, 10);
  EXPECT_EQ(scene.Get("Wavy"), "40");
  scene.Press("Cancel");
  EXPECT_EQ(scene.Count(), 4);
}

TEST(Puzzle, OkTakesWhatAPersonHasChangedAfterApply) {
  Scene scene;
  scene.Perform("--tool 31:10 --set BlockWidth=80 --set ColCount=2 --set RowCount=2 --press Apply");
  // Works the control by keyboard as a person would. OK takes up such a change, unlike one made
  // with --set in the test above.
  const auto change = [&](const char* control, const char* key) {
    scene.Do([=] { QApplication::activeModalWidget()->findChild<QWidget*>(control)->setFocus(); });
    scene.Key(key);
  };
  const CurveData drawn = scene.Curve(1);
  change("ecUnits", "Down");
  change("SeparateCheckBox", "Space");
  change("SeparateCheckBox", "Space");
  scene.Press("OK");
  // Another run would draw other tabs, so equal curves prove that OK did not run again.
  EXPECT_EQ(scene.Curve(1), drawn);  // Nothing has changed, and tabs are drawn by chance.

  scene.Perform("--undo 1 --tool 31:10 --press Apply");
  change("SeparateCheckBox", "Space");
  scene.Press("OK");
  EXPECT_EQ(scene.Count(), 4);
}

TEST(Puzzle, TabsThatCollideLeaveTheCutLines) {
  Scene scene;
  scene.Perform("--seed 1 --tool 31:10 --set ColCount=30 --set RowCount=30 --set Wavy=150");
  scene.Perform("--set LeafSizeVal=33 --set SeparateCheckBox=1 --press OK");
  EXPECT_EQ(scene.Messages(), Lines{"error: Cannot separate puzzle!"});
  ASSERT_EQ(scene.Count(), 1);
  // When separating fails, the cut lines stay as one curve, 31 in each direction.
  EXPECT_EQ(scene.Curve(1).paths.size(), 62u);
}

}  // namespace

}  // namespace effects
