// What a path tells after a change is what a new path of the same points would tell.
#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <numbers>

#include "model/ShapesClass.h"

namespace {

// Each wave is one unit wide and starts and ends on the X axis, so its chord measures exactly 1
// while the curve itself is longer.
TZelkOnePath Wave(int count) {
  TZelkOnePath path;
  for (double x = 0; x < count; ++x) {
    path.AddSegment(TZelkOneSegment::MakeCurve({x, 0}, {x, 3}, {x + 1, -3}, {x + 1, 0}));
  }
  return path;
}

// Takes over only the defining points and the type, where 0 is a line, so nothing a segment has
// worked out before can slip into the comparison.
TZelkOnePath Rebuilt(const TZelkOnePath& path) {
  TZelkOnePath fresh;
  for (const TZelkOneSegment& s : path.Segment) {
    fresh.AddSegment(s.Type_ == 0 ? TZelkOneSegment::MakeLine(s.StartNode, s.EndNode)
                                  : TZelkOneSegment::MakeCurve(s.StartNode, s.StartControlNode,
                                                               s.EndControlNode, s.EndNode));
  }
  return fresh;
}

// Makes every segment flatten itself without asking the path, which must not hide from the path
// that a segment has changed.
double ReadAll(TZelkOnePath& path) {
  double sum = 0;
  for (const TZelkOneSegment& segment : path.Segment) sum += segment.ApproxLength();
  return sum;
}

}  // namespace

TEST(Changes, NoWayOfChangingAPathLeavesOldValues) {
  using Path = TZelkOnePath;
  // Starts where a wave of 40 ends, so appending it continues the path; inserted elsewhere it
  // leaves a jump, which must be measured the same way.
  const TZelkOneSegment line = TZelkOneSegment::MakeLine({40, 0}, {50, 70});
  const std::function<void(Path&)> changes[] = {
      [](Path& path) { path.Move(5, 5); },
      [](Path& path) {
        path.Segment.back().EndNode = {90, 9};
      },
      [](Path& path) { path.Segment[7].StartControlNode.Y += 30; },
      [](Path& path) { path.Segment[7].Type_ = 0; },
      [&](Path& path) { path.Segment.push_back(line); },
      [&](Path& path) { path.Segment[3] = line; },
      [&](Path& path) { path.Segment.insert(path.Segment.begin() + 2, line); },
      [](Path& path) { path.Segment.erase(path.Segment.begin(), path.Segment.begin() + 9); },
      [](Path& path) { path.Segment.pop_back(); },
      [](Path& path) { path.Segment.resize(0); },
      [](Path& path) { path.Segment = Wave(3).Segment; },
      [](Path& path) { std::ranges::rotate(path.Segment, path.Segment.begin() + 11); },
      [](Path& path) {  // The segment has flattened itself before the path is asked.
        path.Segment[5].EndNode.Y = 50;
        path.Segment[5].ApproxLength();
      },
      [](Path& path) {  // The reference is older than the query.
        // The write goes through a reference the path handed out before it was measured, so
        // handing out a segment cannot be the only sign of a change.
        TZelkOneSegment& held = path.Segment[5];
        path.Length();
        held.EndNode.Y = 50;
        ReadAll(path);
      },
      [](Path& path) {  // The reference is older than many others.
        TZelkOneSegment& held = path.Segment[5];
        ReadAll(path);
        held.EndNode.Y = 50;
      },
      [](Path& path) {
        // The length is asked again after each single move, while the loop still holds its way
        // through the segments, so each answer has to leave the next move noticeable.
        for (TZelkOneSegment& segment : path.Segment) segment.Move(0, path.Length() / 100);
      },
  };
  for (const auto& change : changes) {
    // The loop variable is a reference into the array, so the difference of addresses is the index
    // of the change that failed.
    SCOPED_TRACE(&change - changes);
    Path path = Wave(40);
    // Without this first query there would be no old values that could survive the change.
    path.Length();
    change(path);
    // The copy is made before the changed path is asked again, so it must not take old values
    // along either.
    const Path copy = path, fresh = Rebuilt(path);
    for (const Path* changed : {&copy, &std::as_const(path)}) {
      // Compared exactly, since equal points must go through equal arithmetic. Place 30 lies
      // beyond the first six waves, each under 4.5 long, so a change to segment 3 or 5 shifts it.
      // An emptied path and one of three waves, shorter than 30, have to agree as well.
      EXPECT_EQ(changed->Length(), fresh.Length());
      EXPECT_EQ(changed->BoundBox(), fresh.BoundBox());
      EXPECT_EQ(changed->GetPointPositionAt_New(30), fresh.GetPointPositionAt_New(30));
    }
  }
}

TEST(Changes, ASegmentFollowsItsPointsAndReadingKeepsAFinerFlattening) {
  auto segment = TZelkOneSegment::MakeCurve({0, 0}, {0, 50}, {100, 50}, {100, 0});
  segment.Move(5, 0);
  EXPECT_EQ(segment.ApproxNode().front(), (TNodeSimple{5, 0}));
  // Moving a node of the flattening widens the box to -20. Index 99 is out of range: writing there
  // does nothing, or the box would reach -30, and reading gives the first node.
  segment.SetApproxNode(1, {-20, 0});
  segment.SetApproxNode(99, {-30, 0});
  EXPECT_EQ(segment.BoundBox().Left, -20);
  EXPECT_EQ(segment.GetApproxNode(99), (TNodeSimple{5, 0}));

  TZelkOnePath path = Wave(40);
  const double usual = path.Length();
  path.ApproximatePath(0);
  ReadAll(path);
  EXPECT_TRUE(path.Approximated());
  // Flattened to bare chords, 40 waves measure 40, and reading the segments has not refined them
  // again.
  EXPECT_EQ(path.Length(), 40);
  TZelkOnePath other;
  for (const TZelkOneSegment& chord : path.Segment) other.AddSegment(chord);
  // The segments still hold their curves, so another path built from them measures the usual
  // length.
  EXPECT_EQ(other.Length(), usual);
}

TEST(Changes, AParallelPathKeepsItsOffset) {
  TZelkShapes shapes;
  shapes.AddShapeFromPath(
      TZelkOnePath::CreatePathRectangle({0, 10, 10, 0}).GetParallelPath(2, false));
  // The offset of 2 makes the square of 10 one of 14, from -2 to 12. The move takes X to 98 and
  // 112, and the flip turns Y into -12 to 2. Reversing the path must not turn the offset inwards.
  TZelkOneShape& shape = shapes.Shape.front();
  shape.Move(100, 0);
  shape.Flip({0, 0}, 2);
  shape.Curve.Path.front().ReverseDirection();
  shapes.FixDirections(true);
  EXPECT_EQ(shape.BoundBox(), (TRectDbl{98, 2, 112, -12}));
  // A quarter turn about the centre (105, -5) leaves the box as it is, and the width then doubles
  // from 14 to 28 with the height in proportion.
  shape.Rotate({105, -5}, std::numbers::pi / 2);
  shape.SetWidth(28, {0, 0}, true);
  EXPECT_NEAR(shape.Curve.Path.front().Area(), 28 * 28, 1e-6);
  EXPECT_NEAR(shape.Curve.Path.front().Straightened().Area(), 28 * 28, 1e-6);
}

TEST(Changes, AddedShapesAreTypedAndAFreshPathHasABlackOutline) {
  TZelkShapes shapes;
  shapes.AddShapeRectangle({0, 10, 10, 0});
  shapes.AddShapeFromPath(Wave(1));
  EXPECT_TRUE(shapes.Shape[0].Curve.Path[0].Approximated());
  EXPECT_EQ(shapes.Shape[0].Curve.Path[0].Type_, 1);
  EXPECT_EQ(shapes.Shape[1].Color.Outline, 0);
}
