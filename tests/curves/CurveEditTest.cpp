/*
 * Drives the functions that build, cut, join and reshape paths, and pins down what they leave. The
 * table tests read a curve from text, apply the row's edit and compare the text that comes out, or
 * require HostError and an unchanged curve. Another test follows ids through a chain of edits,
 * because indices shift when nodes are added or paths split. A random run mixes the edits on a
 * tiny grid and checks after each step that paths keep two nodes, segments keep some length and
 * ids stay unique.
 */
#include "curves/CurveEdit.h"

#include <gtest/gtest.h>

#include <functional>
#include <random>
#include <set>

#include "curves/CurveMeasure.h"
#include "curves/CurveText.h"

namespace {

struct EditCase {
  const char* what;
  const char* before;
  std::function<void(CurveData&)> edit;
  const char* after;
};

// Cuts the path that holds this length of the first one, which may lie in pieces by now.
void CutAt(CurveData& curve, double length) {
  // Whole pieces before the place are subtracted. At an equal length the walk stops, so a cut at a
  // piece's very end stays in that piece.
  int path = 0;
  while (length > LengthOf(curve.paths[path])) length -= LengthOf(curve.paths[path++]);
  const PathPlace place = PlaceAt(curve.paths[path], length);
  // Gives the id of the node already there when the place falls on one, so cuts at corners add
  // none. The break then looks up the index by that id.
  const std::uint32_t node = InsertNode(curve, path, place.segment, place.parameter);
  BreakAtNode(curve, *FindNode(curve, node));
}

TEST(CurveEdit, LeavesExactlyThisCurve) {
  // The rows with gaps of 0.0004 and 0.0005 show that closing takes up a tiny gap instead of
  // bridging it with a segment. A loop of one segment is split at its middle parameter, here 3 * 8
  // / 8 = 3 in x and y, so that the closed path has two nodes.
  const EditCase cases[] = {
      {"a line to its own end adds nothing", "M 0 0 L 5 0",
       [](CurveData& c) {
         AppendLine(c, 0, {5, 0});
       },
       "M 0 0 L 5 0"},
      {"a curve at the start runs towards the path", "M 0 0 L 5 0",
       [](CurveData& c) {
         // The handles are given from the old start outwards, while the segment is stored running
         // towards it, so (0, 3) and (0, 6) change places in the text.
         AppendCurve(c, 0, {0, 9}, {0, 3}, {0, 6}, true);
       },
       "M 0 9 C 0 6 0 3 0 0 L 5 0"},
      {"closing moves the last node onto the first", "M 0 0 L 0 9 L 9 9 C 9 5 5 0.0004 0 0.0004",
       [](CurveData& c) { SetClosed(c, 0, true); }, "M 0 0 L 0 9 L 9 9 C 9 5 5 0 0 0 Z"},
      {"closing leaves no second node of its own", "M 0 0 L 0 9 L 9 9 L 0 0 L 0 0.0005",
       [](CurveData& c) { SetClosed(c, 0, true); }, "M 0 0 L 0 9 L 9 9 Z"},
      {"a loop of one segment gets a second node", "M 0 0 C 8 0 0 8 0 0",
       [](CurveData& c) { SetClosed(c, 0, true); }, "M 0 0 C 4 0 4 2 3 3 C 2 4 0 4 0 0 Z"},
      {"also one that a hair follows", "M 0 0 C 8 0 0 8 0 0 L 0 0.0005",
       [](CurveData& c) { SetClosed(c, 0, true); }, "M 0 0 C 4 0 4 2 3 3 C 2 4 0 4 0 0 Z"},
      {"a speck stays open", "M 0 0 C 0.001 0 0 0.001 0 0",
       [](CurveData& c) { SetClosed(c, 0, true); }, "M 0 0 C 0.001 0 0 0.001 0 0"},
      {"opening keeps the length", kSquare, [](CurveData& c) { SetClosed(c, 0, false); },
       "M 0 0 L 0 100 L 100 100 L 100 0 L 0 0"},
      {"a closed path keeps its first node when turned", "M 0 0 L 0 9 C 1 9 9 8 9 0 Z",
       [](CurveData& c) { ReversePath(c, 0); }, "M 0 0 L 9 0 C 9 8 1 9 0 9 Z"},
      {"an open path is turned end for end", "M 0 0 L 0 9 C 1 9 9 8 9 0",
       [](CurveData& c) { ReversePath(c, 0); }, "M 9 0 C 9 8 1 9 0 9 L 0 0"},
      {"broken and closed again it starts there", kSquare,
       [](CurveData& c) {
         BreakAtNode(c, {0, 2});
         SetClosed(c, 0, true);
       },
       "M 100 100 L 100 0 L 0 0 L 0 100 Z"},
      {"cut at 0, 100, 200, 300", "M 0 0 L 100 0 L 100 75 L 0 75 Z",
       [](CurveData& c) {
         // The outline is 350 long. The first cut merely opens it; the one at 200 passes the first
         // piece of 100, then goes 75 to the corner (100, 75) and 25 more to (75, 75).
         for (const double length : {0, 100, 200, 300}) CutAt(c, length);
       },
       "M 0 0 L 100 0 M 100 0 L 100 75 L 75 75 M 75 75 L 0 75 L 0 50 M 0 50 L 0 0"},
      {"an end can't be broken off", "M 0 0 L 5 0 L 9 0",
       [](CurveData& c) {
         BreakAtNode(c, {0, 2});
       },
       "M 0 0 L 5 0 L 9 0"},
      {"a closed path opens at a deleted segment", kSquare,
       [](CurveData& c) { DeleteSegment(c, 0, 1); }, "M 100 100 L 100 0 L 0 0 L 0 100"},
      {"an open path falls in two", "M 0 0 L 1 0 L 2 0 L 3 0",
       [](CurveData& c) { DeleteSegment(c, 0, 1); }, "M 0 0 L 1 0 M 2 0 L 3 0"},
      {"or gets shorter", "M 0 0 L 1 0 L 2 0 L 3 0",
       [](CurveData& c) {
         // The later segment goes first, because deleting segment 0 would renumber those behind it
         // and leave no segment 2.
         DeleteSegment(c, 0, 2);
         DeleteSegment(c, 0, 0);
       },
       "M 1 0 L 2 0"},
      {"or goes", "M 0 0 L 1 0", [](CurveData& c) { DeleteSegment(c, 0, 0); }, ""},
      {"four edges become one path", "M 0 0 L 0 9 M 0 9 L 9 9 M 9 9 L 9 0 M 9 0 L 0 0",
       [](CurveData& c) {
         for (int i = 0; i < 3; ++i) {
           // The joined path stays at index 0 and the absorbed one leaves the list, so the next
           // edge is path 1 again. The last node of an open path has the segment count as its
           // index.
           JoinNodes(c, {0, c.paths[0].SegmentCount()}, {1, 0});
         }
         SetClosed(c, 0, true);
       },
       "M 0 0 L 0 9 L 9 9 L 9 0 Z"},
      {"joined at their starts, 5 apart", "M 0 0 L 9 0 M 0 5 L 9 5",
       [](CurveData& c) {
         // Two starts can't follow one another, so the second path is turned round and a line of 5
         // bridges the gap. The path named first keeps its direction, here and in the next row.
         JoinNodes(c, {0, 0}, {1, 0});
       },
       "M 9 5 L 0 5 L 0 0 L 9 0"},
      {"joined in place at their ends", "M 0 0 L 9 0 M 0 5 C 3 5 6 0 9 0",
       [](CurveData& c) {
         JoinNodes(c, {1, 1}, {0, 1});
       },
       "M 0 5 C 3 5 6 0 9 0 L 0 0"},
      {"a node takes its handles along", "M 0 0 C 1 1 2 1 3 0 L 9 0",
       [](CurveData& c) {
         MoveNodeTo(c, {0, 1}, {3, 2});
       },
       "M 0 0 C 1 1 2 3 3 2 L 9 0"},
      {"a node put on its neighbour takes its place", "M 0 0 L 3 0 C 4 0 5 1 6 1",
       [](CurveData& c) {
         MoveNodeTo(c, {0, 0}, {3, 0});
       },
       "M 3 0 C 4 0 5 1 6 1"},
      {"a line becomes a curve of the same form", "M 0 0 L 3 6",
       [](CurveData& c) { SetSegmentType(c, 0, 0, VGSegmentType::Curve); }, "M 0 0 C 1 2 2 4 3 6"},
      {"one handle moves alone", "M 0 0 C 1 0 2 0 3 0 C 4 0 5 0 6 0",
       [](CurveData& c) {
         SetControl2(c, 0, 0, {3, 4});
       },
       "M 0 0 C 1 0 3 4 3 0 C 4 0 5 0 6 0"},
      {"a symmetrical node", "M 0 0 C 0 0 0 3 0 5 C 1 5 8 8 9 9",
       [](CurveData& c) {
         // The handles are 2 and 1 long, and both become the mean, 1.5. Their direction is that
         // from the old handle (0, 3) to the other, (1, 5), so the offset is 1.5 * (1, 2) /
         // sqrt(5) = (0.67, 1.34).
         SetNodeType(c, {0, 1}, VGNodeType::Symmetrical);
       },
       "M 0 0 C 0 0 -0.6708203932499369 3.658359213500126 0 5 C 0.6708203932499369 "
       "6.341640786499874 8 8 9 9"},
      {"a smooth node behind a line goes on in its direction", "M 0 0 L 0 5 C 3 5 8 8 9 9",
       [](CurveData& c) {
         // The line's direction is kept, so the curve's handle gives way: it stays 3 long and
         // swings from (3, 5) to (0, 8).
         SetNodeType(c, {0, 1}, VGNodeType::Smooth);
       },
       "M 0 0 L 0 5 C 0 8 8 8 9 9"},
  };
  for (const EditCase& test : cases) {
    CurveData curve = CurveOf(test.before);
    test.edit(curve);
    EXPECT_EQ(TextOf(curve), test.after) << test.what;
  }
}

TEST(CurveEdit, RefusesAndChangesNothing) {
  const EditCase cases[] = {
      {"going on from a closed path", kSquare,
       [](CurveData& c) {
         AppendLine(c, 0, {5, 5});
       },
       ""},
      {"joining a middle node", "M 0 0 L 1 0 L 2 0 M 5 5 L 6 6",
       [](CurveData& c) {
         JoinNodes(c, {0, 1}, {1, 0});
       },
       ""},
      {"moving a line's end onto the other", "M 0 0 L 1 0",
       [](CurveData& c) {
         // There is no other segment to fall back on, unlike the row above in which a node takes
         // its neighbour's place.
         MoveNodeTo(c, {0, 0}, {1, 0});
       },
       ""},
  };
  for (const EditCase& test : cases) {
    CurveData curve = CurveOf(test.before);
    const CurveData before = curve;
    EXPECT_THROW(test.edit(curve), HostError) << test.what;
    EXPECT_EQ(curve, before) << test.what;
  }
}

TEST(CurveEdit, KeepsNamesOfNodesAndSegments) {
  CurveData curve = CurveOf(kSquare);
  const CurvePath before = curve.paths[0];
  // Splits the side at (25, 100), so segment 1 now ends at the added node. That is why the huge
  // parameter, held to the segment's end, gives this id. At 0.00001 the place is 0.00025 from the
  // segment's start, and that node is given instead.
  const std::uint32_t added = InsertNode(curve, 0, 1, 0.25);
  EXPECT_EQ(InsertNode(curve, 0, 1, 0.00001), before.nodes[1].id) << "too near for a new one";
  EXPECT_EQ(InsertNode(curve, 0, 1, 1e9), added) << "beyond the end";
  ReversePath(curve, 0);
  BreakAtNode(curve, *FindNode(curve, added));
  BreakAtNode(curve, *FindNode(curve, before.nodes[3].id));
  for (const CurveNode& node : before.nodes) {
    const auto place = FindNode(curve, node.id);
    ASSERT_TRUE(place);
    EXPECT_EQ(curve.paths[place->path].nodes[place->node].position, node.position);
  }
  EXPECT_EQ(FindPath(curve, before.id), 0);
}

// Nodes on a coarse grid fall on each other all the time.
TEST(CurveEdit, NoSequenceOfEditsLeavesADegeneratePath) {
  std::mt19937 random(7);
  const auto pick = [&](int count) { return static_cast<int>(random() % count); };
  const auto point = [&] { return TNodeSimple{pick(3) * 1.0, pick(3) * 1.0}; };
  for (int run = 0; run < 300; ++run) {
    CurveData curve;
    for (int step = 0; step < 60; ++step) {
      // Keeps at least one path, as pick(0) would divide by zero. The start (-1, -1) lies off the
      // grid, so the first line has a length.
      if (curve.paths.empty() || pick(8) == 0) {
        AppendLine(curve, AddSubPath(curve, {-1, -1}), point());
      }
      const int path = pick(static_cast<int>(curve.paths.size()));
      const int other = pick(static_cast<int>(curve.paths.size()));
      const int node = pick(static_cast<int>(curve.paths[path].nodes.size()));
      const int segment = pick(curve.paths[path].SegmentCount());
      const std::function<void()> edits[] = {
          [&] { AppendLine(curve, path, point(), pick(2)); },
          [&] { AppendCurve(curve, path, point(), point(), point(), pick(2)); },
          [&] { SetClosed(curve, path, pick(2)); },
          [&] { ReversePath(curve, path); },
          [&] { InsertNode(curve, path, segment, pick(5) / 4.0); },
          [&] { DeleteSegment(curve, path, segment); },
          [&] {
            MoveNodeTo(curve, {path, node}, point());
          },
          [&] {
            SetNodeType(curve, {path, node}, static_cast<VGNodeType>(pick(3)));
          },
          [&] { SetSegmentType(curve, path, segment, static_cast<VGSegmentType>(pick(2))); },
          [&] {
            BreakAtNode(curve, {path, node});
          },
          [&] {
            JoinNodes(curve, {path, node}, {other, 0});
          },
      };
      const int edit = pick(std::size(edits));
      try {
        edits[edit]();
      } catch (const HostError&) {
      }
      // Ids of paths and nodes go into one set, so an id used twice anywhere makes the set smaller
      // than the count.
      std::set<std::uint32_t> ids;
      std::size_t names = 0;
      for (const CurvePath& each : curve.paths) {
        ASSERT_GE(each.nodes.size(), 2u) << "edit " << edit;
        for (int i = 0; i < each.SegmentCount(); ++i) {
          ASSERT_GT(LengthOf(SegmentOf(each, i)), 0) << "edit " << edit << ": " << TextOf(curve);
        }
        for (const CurveNode& one : each.nodes) ids.insert(one.id);
        ids.insert(each.id);
        names += each.nodes.size() + 1;
      }
      ASSERT_EQ(ids.size(), names) << "edit " << edit;
    }
  }
}

TEST(CurveEditTest, DeletingANodeJoinsItsNeighbours) {
  for (const auto& [given, node, left] : {
           std::tuple("M 0 0 L 0 9 L 9 9 L 9 0 Z", 0, "M 0 9 L 9 9 L 9 0 Z"),
           {"M 0 0 L 5 5 C 6 6 8 3 9 0", 1, "M 0 0 C 0 0 8 3 9 0"},
           {"M 0 0 C 1 2 3 4 5 5 C 6 6 8 3 9 0", 1, "M 0 0 C 1 2 8 3 9 0"},
           {"M 0 0 L 5 5 L 9 0", 0, "M 5 5 L 9 0"},
           {"M 0 0 L 5 5 L 9 0", 2, "M 0 0 L 5 5"},
           {"M 0 0 L 5 5 L 0 0 L 9 0", 1, "M 0 0 L 9 0"},
           {"M 0 0 C 1 2 3 4 5 0 Z", 1, ""},
       }) {
    // The neighbours are joined with the outer handles: (1, 2) from the first curve and (8, 3)
    // from the second. A line gives a handle that lies in its own node, hence C 0 0 8 3 9 0. At an
    // open end the segment goes with the node, and a join without length is dropped.
    CurveData curve = CurveOf(given);
    DeleteNode(curve, {0, node});
    EXPECT_EQ(TextOf(curve), left) << given;
  }
}

}  // namespace
