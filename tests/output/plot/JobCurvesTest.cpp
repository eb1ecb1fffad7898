#include "output/plot/JobCurves.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "Curves.h"

namespace output {

namespace {

TEST(JobCurves, FlattensBendsDownToTheDepthAndLinesNotAtAll) {
  TCMXRecords records{Square(0, 0), {.Node = Points({{0, 0}, {0, 0}, {30, 20}, {40, 0}})}, {}};
  FlattenJobCurves(records, 4, 0, true);
  EXPECT_EQ(records[0].Point.size(), 5u);
  EXPECT_EQ(records[0].Length, 40);
  EXPECT_EQ(records[1].Point.size(), 34u);
  EXPECT_NEAR(InMillimetres(records[1].PointRect.Top), 20 * 4.0 / 9, 0.01);
  EXPECT_TRUE(records[2].Point.empty());
}

TEST(JobCurves, SimplifiesRunsButKeepsCornersAndTips) {
  const std::pair<TNodeSimpleArr, TNodeSimpleArr> cases[] = {
      {{{0, 0}, {1, 0}, {2, 0}}, {{0, 0}, {1, 0}, {2, 0}}},
      {{{0, 0}, {1, 0}, {2, 0.04}, {3, 0}, {4, 0}}, {{0, 0}, {3, 0}, {4, 0}}},
      {{{0, 0}, {1, 0}, {2, 0.06}, {3, 0}, {4, 0}}, {{0, 0}, {1, 0}, {2, 0.06}, {3, 0}, {4, 0}}},
      {{{0, 0}, {1, 0}, {9, 0}, {5, 0}, {5, 5}}, {{0, 0}, {9, 0}, {5, 0}, {5, 5}}},
      // The third and the fourth point lie near the first line, but not near each other's.
      {{{0, 0}, {1, 0}, {2, 0.045}, {3, -0.045}, {9, 9}},
       {{0, 0}, {2, 0.045}, {3, -0.045}, {9, 9}}},
  };
  for (const auto& [given, kept] : cases) {
    Polyline points = Points(given);
    SimplifyJobCurve(points, 0.1);
    EXPECT_EQ(points, Points(kept));
  }
}

TEST(JobCurves, MarksAllButTheLastOfEqualCurves) {
  TCMXRecords records{Square(-0.03, -0.03), Square(0.03, 0.03), Square(0.13, 0), Square(0, 0, 11),
                      Square(0, 0)};
  const auto marks = [&] {
    std::string text;
    for (const TCMXOneRecord& record : records) text += record.SbpIsDuplicate ? 'x' : '-';
    return text;
  };
  EXPECT_TRUE(MarkDuplicateRecords(records, true));
  EXPECT_EQ(marks(), "xx---");
  EXPECT_FALSE(MarkDuplicateRecords(records, false));
  EXPECT_EQ(marks(), "-----");
}

TEST(JobCurves, AClosedCurveRepeatsAnotherWhereverItStarts) {
  const TCMXOneRecord square = Square(0, 0);
  const std::pair<TNodeSimpleArr, bool> cases[] = {
      {{{10, 10}, {0, 10}, {0, 0}, {10, 0}, {10, 10}}, true},
      {{{10, 0}, {0, 0.05}, {0, 10}, {10, 10}, {10, 0}}, true},
      {{{3, 0}, {10, 0}, {10, 10}, {0, 10}, {0, 0}, {3, 0}}, true},
      {{{10, 0}, {10, 10}, {0, 10}, {0, 0}}, false},
      {{{5, 0}, {10, 5}, {5, 10}, {0, 5}, {5, 0}}, false},
      {{{0, 0}, {10, 10}, {10, 0}, {0, 10}, {0, 0}}, false}};
  for (const auto& [nodes, repeats] : cases) {
    TCMXRecords records{Lines(nodes), square};
    EXPECT_EQ(MarkDuplicateRecords(records, true), repeats) << nodes[0].X << " " << nodes[1].X;
  }
}

TEST(JobCurves, ADiscRepeatsAnotherHoweverItIsTurned) {
  TCMXRecords discs;
  for (const double turn : {0.0, 0.5}) {
    TNodeSimpleArr nodes;
    for (int quarter = 0; quarter <= 4; ++quarter) {
      const double angle = turn + quarter * std::numbers::pi / 2;
      const TNodeSimple node{100 * std::cos(angle), 100 * std::sin(angle)};
      const TNodeSimple handle = TNodeSimple{-node.Y, node.X} * 0.5523;
      nodes.insert(nodes.end(), {node - handle, node, node + handle});
    }
    const Polyline points = Points(nodes);
    discs.push_back({.Node = {points.begin() + 1, points.end() - 1}});
  }
  FlattenJobCurves(discs, 4, 0);
  EXPECT_TRUE(MarkDuplicateRecords(discs, true));
}

TEST(JobCurves, GroupsByFillElseOutlineAndCutsInTheOrderOfTheDrawing) {
  PlotJob job;
  for (const auto& [fill, outline] : {std::pair{5, 7}, {0, 7}, {0, 0}, {0, 5}}) {
    job.PlotRecords.push_back(Square(20.0 * static_cast<double>(job.PlotRecords.size()), 0));
    job.PlotRecords.back().ColorFill = fill;
    job.PlotRecords.back().ColorOut = outline;
  }
  job.PlotColorOrder = GroupJobByColor(job.PlotRecords);
  ASSERT_EQ(job.PlotColorOrder.size(), 3u);
  EXPECT_EQ(job.PlotColorOrder[0].Shape, (std::vector{0, 3}));
  EXPECT_EQ(job.PlotColorOrder[0].Rect.Width(), 70 * kMillimetre);

  job.PlotColorOrder[1].Enable = false;
  Polyline starts;
  for (const TCMXOneRecord& record : PrepareJobOrder(job)) starts.push_back(record.Node[0]);
  EXPECT_EQ(starts, Points({{0, 0}, {40, 0}, {60, 0}}));
}

}  // namespace

}  // namespace output
