#include "cleanup/Intersections.h"

#include "cleanup/CleanupTest.h"

namespace cleanup {

namespace {

using Intersections = CleanupTest;

TEST_F(Intersections, CountsTheCrossingsInsideOnePath) {
  const std::pair<const char*, std::size_t> cases[] = {
      {"M 0 0 L 10 0 L 10 10 L 0 10 Z", 0},
      {"M 0 0 L 10 10 L 10 0 L 0 10 Z", 1},
      {"M 0 0 C 100 50 -70 50 30 0", 1},
      {"M 0 0 C 1 0.5 -0.7 0.5 0.3 0", 1},
      {"M 0 0 C 0 100 100 100 10 60", 1},        // The handles of this loop don't cross.
      {"M 0 0 C 50 50 -50 50 0 0 Z", 0},         // a petal
      {"M 0 0 C 30 30 0 30 30 0", 0},            // a cusp
      {"M 0 0 C 30.005 30 0 30 30 0", 0},        // the same in rounded numbers
      {"M 0 0 C 40.1 40.1 -9.7 -9.7 30 30", 0},  // a line that turns back on itself
      {"M 0 0 L 50 0 C 50 20 20 20 20 -20", 1},
      {"M 0 0 L 50 0 C 50 20 20 20 20 -0.1", 1},  // near the end of a neighbour
      {"M 20 -0.1 C 20 20 50 20 50 0 L 0 0 L 0 -9 Z", 1},
      {"M 0 0 L 50 0 C 20 40 20 -20 0 0 Z", 1},      // They share both nodes.
      {"M 0 0 L 50 0 C 30 -20 40 -15 40 102.5", 1},  // where the search splits the curve
      {"M 0 0 L 50 0 L 20 0", 0},                    // there and back
      {"M 0 0 L 50 0 L 50 9 L 20 9 L 20 -0.1", 1},   // An open path has no node at which it closes.
      {"M 0 0 L 50 0 L 50 9 L 20 9 L 20 0", 0},      // It only ends there.
      {"M 0 50 L 0 0 C 35 0 35 25 0 25", 0},         // a P in one stroke
      {"M 0 0 L 50 0 L 50 9 L 0 9 L 0 0", 0},
      {"M 0 0 L 10 0 L 10 10 L 5 10 L 5 0 L 5 -5 L 9 -5",
       2}};  // Both segments at the node report it.
  for (const auto& [path, count] : cases)
    EXPECT_EQ(IntersectionsOf({CurveOf(path)}, unseen).points.size(), count) << path;
}

void AddOwnCrossings(TNodeSimpleArr& points, const CurvePath& path) {
  const int count = path.SegmentCount();
  for (int m = 0; m < count; ++m) {
    for (int l = m + 1; l < count; ++l) {
      const Bezier a = SegmentOf(path, m), b = SegmentOf(path, l);
      for (const TNodeSimple point : CrossingsOf(a, b)) {
        const bool lines = a.line && b.line;  // These run back on each other, if anything.
        const auto meetAt = [&](TNodeSimple end, TNodeSimple start) {
          return end == start && (lines || SquaredDistance(end, point) < 0.1);
        };
        const bool endsThere =
            !path.closed && (l == m + 1 || l - m == count - 1) &&
            (point == path.nodes.front().position || point == path.nodes.back().position);
        if (!(l == m + 1 && meetAt(a.end, b.start)) &&
            !(l - m == count - 1 && meetAt(b.end, a.start)) && !endsThere)
          points.push_back(point);
      }
    }
  }
}

TEST_F(Intersections, FindsWhatAllPairsFindInTheSameOrder) {
  std::mt19937 random(1);
  std::vector<CurveData> curves;
  for (int i = 0; i < 6; ++i) curves.push_back(Scribble(random, 3, 5, 9));
  TNodeSimpleArr wanted;
  const auto cross = [&](const CurvePath& a, const CurvePath& b) {
    if (RectsOverlap(BoxOf(a), BoxOf(b)))
      std::ranges::copy(CrossingsOf(a, b), std::back_inserter(wanted));
  };
  for (const auto& [paths] : curves) {
    for (const CurvePath& path : paths) AddOwnCrossings(wanted, path);
    for (auto k = paths.begin(); k != paths.end(); ++k)
      std::for_each(k + 1, paths.end(), [&](const CurvePath& m) { cross(*k, m); });
  }
  for (auto p = curves.begin(); p != curves.end(); ++p) {
    for (auto q = p + 1; q != curves.end(); ++q) {
      for (const CurvePath& k : p->paths)
        std::ranges::for_each(q->paths, [&](const CurvePath& m) { cross(k, m); });
    }
  }
  EXPECT_GT(wanted.size(), 500u);
  EXPECT_TRUE(IntersectionsOf(curves, unseen).points == wanted);
}

TEST_F(Intersections, BreaksOrMarksGroupedRectanglesAndLeavesEarlierStepsAlone) {
  DrawRectangle("a", 0, 0, 20, 20);
  DrawRectangle("b", 10, 10, 30, 30);
  run.Command("Group");
  const Texts shapes = run.Shapes(), steps = run.Steps();
  Perform("--answer Cancel --tool 20");
  EXPECT_TRUE(run.Messages().at(0).starts_with("warning: Found intersections: 2"));
  EXPECT_EQ(run.Shapes(), shapes);
  EXPECT_EQ(run.Steps(), steps);

  Perform("--answer Yes --tool 20");
  std::multiset<double> lengths;
  for (const CurveData& piece : Curves()) lengths.insert(LengthOf(piece));
  EXPECT_EQ(lengths, (std::multiset<double>{20, 20, 60, 60}));
  EXPECT_EQ(Selected(), "aabb");
  Perform("--undo 1 --answer No --tool 20");
  EXPECT_EQ(Drawn().size(), 2u);
  ExpectNear(BoxOf(Curves().front()), {5, 25, 25, 5});
}

TEST_F(Intersections, LeavesLettersWholeThatNothingCrosses) {
  DrawRectangle("-", 0, 10, 30, 20);
  DrawRectangle("|", 10, 0, 20, 30);
  Draw(BoxText(20.05, 20.05, 60, 60) + BoxText(30, 30, 50, 50), "O");  // beside a crossing
  Perform("--answer Yes --tool 20");
  EXPECT_EQ(Selected(), "----O||||");
}

TEST_F(Intersections, RefusesAPicture) {
  DrawRectangle("a", 0, 0, 20, 20);
  With("a", [](IVGShape shape) { shape.ConvertToBitmap(30).AddToSelection(); });
  run.Tool(20);
  EXPECT_TRUE(run.Messages().at(0).starts_with("error: Error converting shapes to curves!"));
}

}  // namespace

}  // namespace cleanup
