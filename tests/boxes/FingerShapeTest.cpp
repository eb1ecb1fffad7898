/*
 * Finger joints for floors of free shape are tested by measuring the pieces that
 * GenerateFingerJoints returns. Small helpers build closed paths, and Floors regroups them into
 * the input. The result usually holds the bases in its first shape and the walls in its second;
 * NotchWidths measures the former and FingersAt the latter, so that both halves of a joint can be
 * compared. Many expected numbers rest on defaults of the options, such as a thickness of 4 and a
 * depth of 50. The last test goes through the window instead.
 */
#include "boxes/walls/FingerShape.h"

#include <gtest/gtest.h>

#include <numbers>

#include "base/Rounding.h"
#include "boxes/Hairlines.h"
#include "desk/Steps.h"
#include "desk/ToolRun.h"
#include "host/IVGDocument.h"

namespace boxes {

namespace {

using std::numbers::pi;

TZelkOnePath Polygon(TNodeSimpleArr nodes) {
  // The first node is repeated at the end, so callers list each corner once and still get a closed
  // path.
  nodes.push_back(nodes.front());
  return PathThrough(nodes);
}
TZelkOnePath Square() { return TZelkOnePath::CreatePathRectangle(MakeRect({0, 0}, {100, 100})); }
TZelkOnePath Circle(double radius) { return TZelkOnePath::CreatePathCircle({50, 50}, radius); }
TZelkOnePath Reversed(TZelkOnePath path) {
  path.ReverseDirection();
  return path;
}

TZelkShapes Floors(std::vector<TZelkOnePath> paths) {
  TZelkShapes shapes;
  shapes.Shape.emplace_back().Curve.Path = std::move(paths);
  return RegroupShapes(shapes, false);
}

// The chords of the notches of a base piece that has been moved back onto its floor.
std::vector<double> NotchWidths(const TZelkOnePath& base, const TZelkOneCurve& floor,
                                double depth) {
  // A segment that leaves the floor's edge opens a notch and one that returns to it closes the
  // notch; the width is the distance between those two points on the edge. The base must therefore
  // start on the edge, since a path starting inside a notch would close it without a start.
  std::vector<double> widths;
  TNodeSimple start;
  for (const TZelkOneSegment& segment : base.Segment) {
    const bool fromEdge = floor.DistanceToPoint(segment.StartNode) < 0.1;
    const bool toEdge = floor.DistanceToPoint(segment.EndNode) < 0.1;
    if (fromEdge != toEdge) {
      // The side of a notch is as long as the sheet is thick, because a wall stands in it.
      EXPECT_NEAR(segment.ApproxLength(), depth, 1e-6);
    }
    // Ends that are not on the edge must lie inside the floor, so a finger pointing outwards fails
    // here.
    EXPECT_TRUE(toEdge || floor.IsPointInsideCurve(segment.EndNode));
    if (fromEdge && !toEdge) start = segment.StartNode;
    if (!fromEdge && toEdge) widths.push_back(Distance(start, segment.EndNode));
  }
  return widths;
}

// From left to right: where the fingers on the edge at this height begin and end.
std::vector<std::pair<double, double>> FingersAt(const TZelkOnePath& wall, double y) {
  std::vector<std::pair<double, double>> fingers;
  for (const TZelkOneSegment& line : wall.Segment) {
    // Only segments with both ends at this height count, which leaves out the sides of the
    // fingers. Each segment gives one entry, so a finger whose edge was split would appear as
    // several.
    if (std::abs(line.StartNode.Y - y) > 1e-9 || std::abs(line.EndNode.Y - y) > 1e-9) continue;
    fingers.push_back(std::minmax(line.StartNode.X, line.EndNode.X));
  }
  std::ranges::sort(fingers);
  return fingers;
}

TEST(FingerShape, EveryNotchTakesAFingerOnBothEdgesOfItsWall) {
  // Three straight sides and two quarter circles that lead back to the start, so that the outline
  // mixes corners with smooth joins.
  TZelkOnePath arch = PathThrough(TNodeSimpleArr{{0, 100}, {0, 0}, {200, 0}, {200, 100}});
  arch.AddSegment(TZelkOneSegment::MakeARC({200, 100}, {100, 200}, pi / 2));
  arch.AddSegment(TZelkOneSegment::MakeARC({100, 200}, {0, 100}, pi / 2));
  const struct {
    const char* name;
    std::vector<TZelkOnePath> paths;
    double slack;  // A curved finger is measured on its shorter face, and its notch by its chord.
  } cases[] = {
      {"square", {Square()}, 1e-9},
      {"clockwise", {Reversed(Square())}, 1e-9},
      {"L", {Polygon({{0, 0}, {200, 0}, {200, 90}, {110, 90}, {110, 210}, {0, 210}})}, 1e-9},
      {"triangle", {Polygon({{0, 0}, {300, 0}, {80, 190}})}, 1e-9},
      {"arch", {arch}, 0.7},
      {"ring", {Circle(300), Circle(120)}, 0.7},
      {"very long arcs", {Circle(4000)}, 0.2},
  };
  const FingerShapeOptions options{.depth = 62.4, .cutsPerQuarter = 3, .dashes = 2};
  for (const auto& one : cases) {
    SCOPED_TRACE(one.name);
    const TZelkShapes floors = Floors(one.paths);
    TZelkShapes pieces = GenerateFingerJoints(floors, options);
    ASSERT_EQ(pieces.ShapeCount(), 2);
    // The walls are laid out below the bases.
    EXPECT_LT(pieces.Shape[1].BoundBox().Top, pieces.Shape[0].BoundBox().Bottom);
    // The bases are drawn lower by the floor's height and one wall depth. For a floor of 100 and a
    // depth of 50 that is 150, and moving them back lets them be compared with the floor itself.
    pieces.Shape[0].Move(0, floors.BoundBox().Height() + options.depth);
    std::vector<double> notches, fingers;
    for (const TZelkOnePath& base : pieces.Shape[0].Curve.Path) {
      EXPECT_TRUE(base.Closed());
      for (const double width : NotchWidths(base, floors.Shape[0].Curve, 4))
        notches.push_back(width);
    }
    // Open paths are relief cuts and follow the wall that they belong to, so the last closed path
    // is remembered for them. A cut that comes before any wall fails the test.
    const TZelkOnePath* wall = nullptr;
    for (const TZelkOnePath& path : pieces.Shape[1].Curve.Path) {
      if (!path.Closed()) {
        ASSERT_TRUE(wall);
        const TNodeSimple middle = path.BoundBox().Centre();
        EXPECT_TRUE(wall->IsPointInsidePath(middle));
        EXPECT_GE(path.BoundBox().Bottom, wall->BoundBox().Bottom - 1e-9);
        EXPECT_LE(path.BoundBox().Top, wall->BoundBox().Top + 1e-9);
        continue;
      }
      wall = &path;
      EXPECT_NEAR(path.Height(), options.depth, 1e-9);
      const auto top = FingersAt(path, path.BoundBox().Top);
      // Floor and cover are joined alike, so the fingers at the top must match those at the
      // bottom.
      EXPECT_EQ(top, FingersAt(path, path.BoundBox().Bottom));
      for (const auto& [from, to] : top) fingers.push_back(to - from);
    }
    ASSERT_EQ(notches.size(), fingers.size());
    // Without this, a result with no joints at all would pass the comparison below.
    ASSERT_GT(notches.size(), 10u);
    // Notches and fingers are paired by their order, so bases and walls must run round the floor
    // in the same sequence.
    for (std::size_t i = 0; i < notches.size(); ++i) EXPECT_NEAR(notches[i], fingers[i], one.slack);
  }
}

TEST(FingerShape, TheWallsOfASquareLockIntoEachOther) {
  const TZelkShapes pieces = GenerateFingerJoints(Floors({Square()}), {.legend = true});
  ASSERT_EQ(pieces.ShapeCount(), 3);
  ASSERT_EQ(pieces.Shape[1].Curve.PathCount(), 4);
  TZelkOnePath wall = pieces.Shape[1].Curve.Path[0];
  // The base fills -150 to -50 and the walls start another 50 below it. Moving the wall up by 250
  // puts it at heights 0 to 50.
  EXPECT_EQ(wall.BoundBox(), MakeRect({0, -250}, {100, -200}));
  wall.Move(0, 250);
  const auto fingers = FingersAt(wall, 50);
  ASSERT_EQ(fingers.size(), 3u);
  // The middle finger is a sixth of the side, 16.67, and is centred at 50.
  EXPECT_NEAR(fingers[1].first, 125 / 3.0, 1e-9);
  EXPECT_NEAR(fingers[1].second, 175 / 3.0, 1e-9);
  // What one end fills of the corner's post, the other leaves free.
  for (const double y : {5, 17, 19, 31, 33, 45}) {
    // The heights lie just on either side of 18 and 32, where the corner joint changes. At x = 98
    // the wall fills the middle part, and at x = 2 it must fill the rest.
    EXPECT_EQ(wall.IsPointInsidePath({98, y}), y > 18 && y < 32) << y;
    EXPECT_NE(wall.IsPointInsidePath({2, y}), wall.IsPointInsidePath({98, y})) << y;
  }
}

TEST(FingerShape, ASideOfTwoLeastFingersIsEnoughHoweverItIsTurned) {
  for (int degrees = 0; degrees < 90; degrees += 7) {
    TZelkShapes floors = Floors({Square()});
    floors.Shape[0].Rotate({}, degrees * pi / 180);
    // Two fingers of 50 need exactly the side of 100. Turning the square leaves rounding errors in
    // that length, which must not lead to a refusal, while 50.01 needs 100.02 and must be refused.
    EXPECT_NO_THROW(GenerateFingerJoints(floors, {.minFinger = 50, .maxFinger = 60})) << degrees;
    EXPECT_ANY_THROW(GenerateFingerJoints(floors, {.minFinger = 50.01, .maxFinger = 60}));
  }
}

TEST(FingerShape, AStraightSideOfTwoLeastFingersDoesNotBend) {
  // The second side is short of 20 by a hundred-thousandth and must still be treated as a straight
  // side of two fingers.
  for (const double side : {20.0, 19.99999}) {
    const TZelkShapes pieces = GenerateFingerJoints(
        Floors({TZelkOnePath::CreatePathRectangle(MakeRect({0, 0}, {100, side}))}), {});
    EXPECT_EQ(pieces.Shape[1].Curve.PathCount(), 4) << side;  // A relief cut is a path of its own.
  }
}

TEST(FingerShape, AWallMayEndWithItsLastFinger) {
  // A thousandth more or less than 40 must not leave a sliver of an edge: a segment has either no
  // length or more than 1.
  for (const double side : {40.0, 39.999, 40.001}) {
    const TZelkShapes pieces = GenerateFingerJoints(
        Floors({TZelkOnePath::CreatePathRectangle(MakeRect({0, 0}, {300, side}))}),
        {.thickness = 5});
    for (const TZelkOnePath& wall : pieces.Shape[1].Curve.Path) {
      for (const TZelkOneSegment& line : wall.Segment) {
        const double length = Distance(line.StartNode, line.EndNode);
        EXPECT_TRUE(length == 0 || length > 1) << side << ": " << length;
      }
    }
  }
}

TEST(FingerShape, RefusesFingersThatMeetAtACornerAndNamesTheNumberToRaise) {
  const auto floor = [](double width, double height) {
    return TZelkOnePath::CreatePathRectangle(MakeRect({0, 0}, {width, height}));
  };
  // The leaf has two corners but no straight side, as it consists of two quarter circles.
  TZelkOnePath leaf;
  leaf.AddSegment(TZelkOneSegment::MakeARC({200, 0}, {0, 200}, pi / 2));
  leaf.AddSegment(TZelkOneSegment::MakeARC({0, 200}, {200, 0}, pi / 2));
  const std::string tooNear = "Fingers stand too near to a corner for this material: raise ";
  // An empty why means that the joints must succeed. The floor of 130 by 90 fails with a thickness
  // of 9, but passes once the maximum finger is raised to 33 or the fingers are left out.
  const struct {
    TZelkOnePath floor;
    FingerShapeOptions options;
    std::string why;
  } cases[] = {
      {floor(130, 90), {.thickness = 9}, tooNear + "\"Maximum finger\"."},
      {floor(130, 90), {.thickness = 9, .maxFinger = 33}, ""},
      {floor(300, 200), {.thickness = 10}, tooNear + "\"Maximum finger\"."},
      {floor(219.999, 80), {.thickness = 10, .maxFinger = 25}, ""},
      {leaf, {.thickness = 9}, tooNear + "\"Minimum finger\"."},
      {floor(300, 15),
       {.thickness = 8, .minFinger = 5, .maxFinger = 40},
       "The notches of the floor run into each other: make it larger, or take thinner material."},
      {floor(130, 90), {.thickness = 9, .fingers = false}, ""},
  };
  for (const auto& one : cases) {
    std::string why;
    try {
      GenerateFingerJoints(Floors({one.floor}), one.options);
    } catch (const std::exception& error) {
      why = error.what();
    }
    EXPECT_EQ(why, one.why) << &one - cases;
  }
}

TEST(FingerShape, ACurvedWallIsAsLongAsOneOfItsFacesOrBetween) {
  for (const double radius : {30, 100, 1000}) {
    // The inner face is the shorter one: for a radius of 30 and a sheet of 4 it measures 163.4,
    // the outer one 188.5.
    double shorter = 2 * pi * (radius - 4);
    for (const int percent : {0, 50, 100}) {
      const FingerShapeOptions options{.locks = false, .bendingPercent = percent};
      const double length =
          GenerateFingerJoints(Floors({Circle(radius)}), options).Shape[1].Width();
      EXPECT_GE(length, shorter - 1e-6) << radius << ' ' << percent;
      EXPECT_LE(length, 2 * pi * radius * 1.0003) << radius << ' ' << percent;
      // Each length becomes the lower bound for the next, so a higher percentage may never give a
      // shorter wall.
      shorter = length;
    }
  }
}

TEST(FingerShape, SeparateNotchesPlainWallsAndGapsThatLeaveNoDash) {
  const TZelkShapes floors = Floors({Circle(80)});
  const TZelkShapes separate = GenerateFingerJoints(floors, {.separateFingers = true});
  ASSERT_EQ(separate.ShapeCount(), 3);
  EXPECT_GT(separate.Shape[0].Curve.PathCount(), 10);
  for (const TZelkOnePath& notch : separate.Shape[0].Curve.Path) EXPECT_TRUE(notch.Closed());

  // Without fingers there are no notches to separate, so only the floor and a plain rectangular
  // wall remain.
  const TZelkShapes plain =
      GenerateFingerJoints(floors, {.fingers = false, .separateFingers = true});
  ASSERT_EQ(plain.ShapeCount(), 2);
  EXPECT_NEAR(plain.Shape[0].Curve.Path[0].Length(), 160 * pi, 0.3);
  const TZelkOnePath& wall = plain.Shape[1].Curve.Path[0];
  EXPECT_NEAR(std::abs(wall.Area()), wall.Width() * 50, 1e-6);

  // A gap of 60 is longer than the wall's depth of 50, so no relief cut fits and the wall's
  // outline is the only path.
  const TZelkShapes uncut = GenerateFingerJoints(floors, {.dashes = 2, .dashGap = 60});
  EXPECT_EQ(uncut.Shape[1].Curve.PathCount(), 1);
}

TEST(FingerShape, AFloorWithTwelveSidesGetsTwelveWalls) {
  TNodeSimpleArr nodes;
  for (int i = 0; i < 12; ++i) {
    const double angle = Radians(30 * i + 10);  // A file keeps three decimals.
    // Rounding to thousandths, such as 196.9616 to 196.962, makes the sides slightly unequal. The
    // polygon must still not pass for a circle, which would get a single wall.
    nodes.push_back({Round(2e5 * std::cos(angle)) / 1e3, Round(2e5 * std::sin(angle)) / 1e3});
  }
  const TZelkShapes pieces = GenerateFingerJoints(Floors({Polygon(nodes)}), {});
  EXPECT_EQ(pieces.Shape[1].Curve.PathCount(), 12);
}

TEST(FingerShape, TheWindowDrawsOnlyAResultThatItShows) {
  ToolRun run;
  run.Do([] { ActiveDocument().ActiveLayer().CreateRectangle(0, 0, 100, 60).AddToSelection(); });
  PerformSteps(run, "--tool 54 --set ecUnits=inch");
  // An angle must keep its value when the unit of length changes.
  EXPECT_EQ(run.Get("FTHAngle"), "30.00");
  PerformSteps(run, "--set ecUnits=mm --press Apply --set FMinFinger=30 --press Apply");
  // Two fingers of 31 need 62, but the shorter side of the rectangle has 60. After this failure
  // nothing is shown, so OK cannot be pressed.
  PerformSteps(run, "--set FMaxFinger=40 --set FMinFinger=31 --press Apply");
  EXPECT_THROW(run.Press("OK"), StepError);
  EXPECT_EQ(run.Messages(),
            (std::vector<std::string>{"warning: Selection was converted to curves!",
                                      "error: Bad parameters.",
                                      "error: Bad shapes or parameters! Cannot process."}));
  // The depth is changed after the last Apply, and OK must still draw with the new value, as the
  // height of 80 below shows.
  PerformSteps(run, "--set FMinFinger=10 --press Apply --set FDepth=80 --press OK");
  EXPECT_EQ(run.Shapes().size(), 4u);
  EXPECT_EQ(run.Steps().size(), 3u);  // the rectangle, its conversion and the pieces
  run.Do([] {
    const IVGShapeRange pieces = ActiveDocument().Selection().Shape(1).Members();
    EXPECT_NEAR(pieces.Shape(1).Box().Height(), 80, 1e-6);
  });
}

}  // namespace

}  // namespace boxes
