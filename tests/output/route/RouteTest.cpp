/*
 * Checks in which order, from which node and in which direction paths are cut, first on bare
 * shapes and then through the tool's window. The first tests lay out small drawings of squares and
 * lines, pass them to OptimizeRoute and compare RouteOrder, whose numbers are places in the list
 * of shapes. A scattered drawing is held against a plain search through all nodes, and against
 * rules that any order must keep. The window tests set the same options by steps and read the
 * order back from the curves that land in the document.
 */
#include "output/route/Route.h"

#include <gtest/gtest.h>

#include "desk/Steps.h"
#include "output/Outlines.h"

namespace output {

namespace {

using Order = std::vector<int>;
using Paths = std::vector<TZelkOnePath>;
using enum RouteSearch;
using enum RouteSequence;

Route Optimized(const Paths& paths, const RouteOptions& options, const Paths& lines = {}) {
  Progress unseen;
  return *OptimizeRoute(ShapesOfPaths(paths), options, lines, unseen);
}

const TZelkOnePath& PathAt(const Route& route, int shape) {
  return route.RouteShapes.Shape[shape].Curve.Path.front();
}

TZelkOnePath Red(TZelkOnePath path) {
  path.Color.Outline = 255;
  return path;
}

TEST(RouteOrder, FollowsTheOptions) {
  // Seen from the corner at (0, 0), the squares are 10 and 4 away, so kNearest takes the second
  // one first. The default search counts the way in Y three times, which makes it 10 against 12,
  // and the first one wins.
  const Paths corner{SquarePath(10, 0, 1), SquarePath(0, 4, 1)};
  const Paths row{SquarePath(0, 0, 1), Red(SquarePath(10, 0, 1)), SquarePath(20, 0, 1),
                  Red(SquarePath(30, 0, 1))};
  // A frame, two letters in it with a counter each, and a line outside.
  const Paths sign{SquarePath(0, 0, 100), SquarePath(10, 10, 30),
                   SquarePath(20, 20, 5), SquarePath(50, 10, 30),
                   SquarePath(60, 20, 5), PathThrough({{200, 0}, {210, 0}})};
  // Blocks of 100 part these squares by height: 0 and 3, at 0 and 50, lie in the lower block, 1
  // and 2, at 150 and 120, in the upper. FReverse turns the finished order round as a whole.
  const Paths tower{SquarePath(0, 0, 1), SquarePath(0, 150, 1), SquarePath(500, 120, 1),
                    SquarePath(900, 50, 1)};
  // For the sign, kInsideOutside goes by depth: both counters, both letters, then the frame.
  // kChildParent finishes a family at a time, so each counter comes right before its own letter,
  // and kParentChild puts each letter before its counter.
  const struct {
    Paths paths;
    RouteOptions options;
    Order order;
  } cases[] = {
      {corner, {}, {0, 1}},
      {corner, {.FBestDirection = kVertical}, {1, 0}},
      {corner, {.FBestDirection = kNearest}, {1, 0}},
      {{SquarePath(4, 0, 1), SquarePath(0, 4, 1)}, {.FBestDirection = kNearest}, {0, 1}},
      {row, {.FOrigin = RouteOrigin::kRightTop}, {3, 2, 1, 0}},
      {row, {.FSequenceCB = kByColor}, {0, 2, 1, 3}},
      {sign, {.FSequenceCB = kInsideOutside}, {2, 4, 3, 1, 0, 5}},
      {sign, {.FSequenceCB = kParentChild}, {0, 1, 2, 3, 4, 5}},
      {sign, {.FSequenceCB = kChildParent}, {4, 3, 2, 1, 0, 5}},
      {tower, {}, {0, 1, 2, 3}},
      {tower, {.FBlockEnable = true, .FBlockHeight = 100}, {0, 3, 1, 2}},
      {tower, {.FReverse = true, .FBlockEnable = true, .FBlockHeight = 100}, {2, 1, 3, 0}}};
  for (const auto& [paths, options, order] : cases)
    EXPECT_EQ(Optimized(paths, options).RouteOrder, order);

  // The first line meets square 3 and then square 2, the second meets square 0. Square 1 is met by
  // neither; it lies 4 from the end of the first line and 5 from that of the second, and is cut
  // after the first line's squares.
  const Paths lines{PathThrough({{35, 0.5}, {15, 0.5}}), PathThrough({{-5, 0.5}, {5, 0.5}})};
  EXPECT_EQ(Optimized(row, {.FBestDirection = kSearchPath}, lines).RouteOrder, (Order{3, 2, 1, 0}));
}

TEST(RouteOrder, CutsNothingInAPartThatIsLoose) {
  const TZelkOnePath plate = SquarePath(0, 0, 100), hole = SquarePath(60, 60, 9),
                     engraved = PathThrough({{50, 50}, {90, 50}});
  const RouteOptions options{.FSequenceCB = kChildParent};
  // The two plates are the same outline twice. Hole and engraving must come before both of them,
  // since the first cut of that outline already frees the part.
  EXPECT_EQ(Optimized({plate, plate, hole, engraved}, options).RouteOrder, (Order{3, 2, 0, 1}));

  // In a group, only holes change their place.
  TZelkShapes group;
  group.Shape.emplace_back().Curve.Path = {plate, engraved, hole};
  for (const auto& [sequence, places] :
       {std::pair{kChildParent, Paths{hole, plate, engraved}}, {kAny, {plate, engraved, hole}}}) {
    Progress unseen;
    const Route route = *OptimizeRoute(
        group, {.FProcessUnit = RouteUnit::kSelectedGroups, .FSequenceCB = sequence}, {}, unseen);
    // The three boxes differ, so a box is enough to tell which path stands at a place.
    for (int i = 0; i < 3; ++i)
      EXPECT_EQ(route.RouteShapes.Shape[0].Curve.Path[i].BoundBox(), places[i].BoundBox());
  }
}

TEST(RouteOrder, EntersPathsWhereItIsAsked) {
  const TZelkOnePath line = PathThrough({{9, 0}, {0, 0}});
  const TZelkOnePath roof = PathThrough({{20, 0}, {-20, 0}, {-20, 9}, {0, 10}, {20, 11}, {20, 0}});
  const TZelkOnePath wedge = PathThrough({{10, 0}, {0, 0}, {5, 5}, {10, 10}, {10, 0}});
  // Seen from the wedge's left top corner (0, 10), the node (5, 5) is nearest at 7.07, but it lies
  // within a straight side. With FFirstNodeSharp only real corners count; (0, 0) and (10, 10) are
  // both 10 away, and the earlier one is taken.
  const struct {
    TZelkOnePath path;
    RouteOptions options;
    TNodeSimple start;
  } cases[] = {
      {line, {}, {9, 0}},
      {line, {.FAllowReverse = true}, {0, 0}},
      {line, {.FUseCenter = true, .FAllowReverse = true}, {9, 0}},
      {roof, {.FChangeFirstPoint = FirstNode::kNearest}, {-20, 0}},
      {roof, {.FChangeFirstPoint = FirstNode::kRightTop}, {20, 11}},
      {wedge, {.FChangeFirstPoint = FirstNode::kLeftTop}, {5, 5}},
      {wedge, {.FChangeFirstPoint = FirstNode::kLeftTop, .FFirstNodeSharp = true}, {0, 0}}};
  for (const auto& [path, options, start] : cases) {
    const Route route = Optimized({path}, options);
    EXPECT_EQ(PathAt(route, 0).Segment.front().StartNode, start);
    // Area has a sign that depends on the direction, so equal areas show that a closed path with a
    // new start still runs the same way round.
    EXPECT_EQ(PathAt(route, 0).Area(), path.Area());
  }
}

TEST(RouteOrder, TurnsOuterContoursAndHoles) {
  using enum CurveDirections;
  // A clockwise path has a positive area: 30 by 30 gives 900, and the hole of 10 by 10 gives 100,
  // or -100 when it runs the other way.
  for (const auto& [directions, outer, hole] : {std::tuple{kCwCcw, 900, -100},
                                                {kCcwCw, -900, 100},
                                                {kCwCw, 900, 100},
                                                {kCcwCcw, -900, -100}}) {
    Route route{ShapesOfPaths({SquarePath(0, 0, 30), SquarePath(10, 10, 10)}), {}};
    SetCurveDirections(route.RouteShapes, directions);
    EXPECT_EQ(PathAt(route, 0).Area(), outer);
    EXPECT_EQ(PathAt(route, 1).Area(), hole);
  }
}

// Squares that overlap and lie in each other, and lines, on whole millimetres so that many tie.
Paths Scattered() {
  // The standard fixes the numbers of mt19937 for a given seed, and % is used in place of a
  // distribution, whose results may differ between libraries. So the drawing is the same
  // everywhere.
  std::mt19937 random(3);
  Paths paths;
  for (int i = 0; i < 200; ++i) {
    // Sides run from 1 to 8, but in one shape of ten up to 60, so that some are large enough to
    // hold others.
    const double x = random() % 200, y = random() % 200, side = 1 + random() % (i % 10 ? 8 : 60);
    paths.push_back(i % 4 == 3 ? PathThrough({{x, y}, {x + side, y}}) : SquarePath(x, y, side));
  }
  return paths;
}

TEST(RouteOrder, TakesWhatASearchOfAllNodesTakes) {
  const Paths paths = Scattered();
  const Route route =
      Optimized(paths, {.FChangeFirstPoint = FirstNode::kNearest, .FAllowReverse = true});
  TNodeSimple at = CornerOf(route.RouteShapes.BoundBox(), RouteOrigin::kLeftBottom);
  std::vector<bool> taken(paths.size());
  for (const int chosen : route.RouteOrder) {
    std::pair<double, int> best{kNothing, -1};
    TNodeSimple entry;
    for (int i = 0; i < std::ssize(paths); ++i) {
      // Nodes are every third entry of ArrayOfNodes. The last node is tried too, because an open
      // line may be entered from its end.
      for (int node = 0; !taken[i] && node <= paths[i].SegmentCount(); ++node) {
        const TNodeSimple point = paths[i].ArrayOfNodes(3 * node);
        const double distance = Distance({}, {point.X - at.X, 3 * (point.Y - at.Y)});
        // Strictly less, so on a tie the lower path and then the earlier node stays. The optimizer
        // must settle its ties in the same way.
        if (distance < best.first) std::tie(best, entry) = std::pair{std::pair{distance, i}, point};
      }
    }
    // The next search starts where this path ends, so after one wrong choice the rest would mean
    // nothing, and the test stops here.
    ASSERT_EQ(chosen, best.second);
    ASSERT_EQ(PathAt(route, chosen).Segment.front().StartNode, entry);
    taken[chosen] = true;
    at = PathAt(route, chosen).Segment.back().EndNode;
  }
}

TEST(RouteOrder, HoldsEveryPathOnceAndTheImprovementShortensIt) {
  const Paths paths = Scattered();
  const Order all = UnorderedRoute(ShapesOfPaths(paths), RouteUnit::kEachPath).RouteOrder;
  for (const RouteSearch search : {kHorizontal, kNearest, kSearchPath}) {
    for (const RouteSequence sequence :
         {kAny, kByColor, kInsideOutside, kParentChild, kChildParent}) {
      const RouteOptions options{.FBestDirection = search, .FSequenceCB = sequence};
      const Route route = Optimized(paths, options, {PathThrough({{0, 0}, {200, 200}})});
      EXPECT_TRUE(std::ranges::is_permutation(route.RouteOrder, all));
    }
  }
  const auto travel = [&](RouteSequence sequence) {
    const Route route = Optimized(paths, {.FBestDirection = kNearest, .FSequenceCB = sequence});
    return TravelOf(route, RouteOrigin::kLeftBottom);
  };
  EXPECT_LT(travel(kAny), travel(kByColor));  // With one colour that is the plain greedy order.
}

// A red ring at the origin, and two squares to the right of it.
class RouteWindow : public testing::Test {
 protected:
  RouteWindow() {
    run.Do([] {
      // The left edges 0, 40, 200 and 400 are all different, which lets the tests name a curve by
      // its edge.
      const IVGLayer layer = ActiveDocument().ActiveLayer();
      const IVGShape ring = IVGShapeRange({layer.CreateRectangle(0, 0, 100, 100),
                                           layer.CreateRectangle(40, 40, 60, 60)})
                                .Combine();
      ring.SetName("ring");
      ring.Outline().SetColor(IVGColor::Rgb(255, 0, 0));
      ring.Outline().SetWidth(0.5);
      layer.CreateRectangle(200, 0, 250, 50);
      layer.CreateRectangle(400, 0, 500, 100);
    });
    PerformSteps(run, "--select all --tool 52");
  }

  // The left edges of the curves that are selected, in the order of cutting.
  std::vector<double> Written() {
    std::vector<double> edges;
    run.Do([&] {
      for (const IVGShape& curve : ActiveDocument().Selection().Shape(1).Members())
        edges.insert(edges.begin(), curve.Box().Left);
    });
    return edges;
  }
  ToolRun run;
};

TEST_F(RouteWindow, WritesTheRouteOfTheOptionsThatItShows) {
  EXPECT_EQ(run.Messages(),
            std::vector<std::string>{"warning: Selection was converted to curves!"});
  // Apply works out a route before the options change. OK must not write that one, but a route for
  // what the window shows by then.
  PerformSteps(run,
               "--press Apply --set FSequenceCB=Child-parent --set FLeaveOriginal=0 --press OK");
  EXPECT_EQ(Written(), (std::vector<double>{40, 0, 200, 400}));
  run.Do([] {
    ASSERT_EQ(ActiveDocument().ActiveLayer().Shapes().Count(), 1);
    const IVGShape hole = ActiveDocument().Selection().Shape(1).Members().Shape(4);
    EXPECT_EQ(hole.Name(), "ring");
    EXPECT_EQ(hole.Fill().Type(), VGFillType::None);
    EXPECT_EQ(hole.Outline().Color(), IVGColor::Rgb(255, 0, 0));
    EXPECT_EQ(hole.Outline().Width(), 0.5);
  });
}

TEST_F(RouteWindow, ASearchLineSteersTheCopyBesideTheOriginal) {
  PerformSteps(run,
               "--set FBestDirection=#4 --mouse PreviewImage=0,20,499,20,ctrl "
               "--press ButtonEraseSearchPath --mouse PreviewImage=499,45,1,45,ctrl --press OK");
  // The copy stands 600 to the right: 1000, 800, 600 and 640 are the edges 400, 200, 0 and 40. The
  // first line, drawn from left to right, was erased and has no effect.
  EXPECT_EQ(Written(), (std::vector<double>{1000, 800, 600, 640}));
}

TEST_F(RouteWindow, StrokesPickFamiliesAndTheLastCanBeTakenBack) {
  // The first stroke takes the square at 200, the second is taken back, and the third takes the
  // ring, whose hole goes first under Child-parent. The square at 400, picked by no remaining
  // stroke, comes last.
  PerformSteps(run,
               "--set FProcessUnit=#2 --press Apply --set FBestDirection=Manual "
               "--set FSequenceCB=Child-parent --set FLeaveOriginal=0 "
               "--mouse PreviewImage=300,25,250,25,ctrl --mouse PreviewImage=350,25,400,25,ctrl "
               "--press ButtonEraseManualSearchUndo --mouse PreviewImage=150,80,100,80,ctrl "
               "--press OK");
  EXPECT_EQ(Written(), (std::vector<double>{200, 40, 0, 400}));
}

TEST_F(RouteWindow, TellsTheTravelAndLosesNothingWhenTheDrawingRefuses) {
  PerformSteps(run, "--set FChangeFirstPoint=Left-Bottom --set ecUnits=cm --press Apply");
  // The way goes from (0, 0) to the hole at (40, 40), on to (200, 0) and to (400, 0): 56.57 +
  // 164.92 + 200 = 421.49 mm.
  EXPECT_EQ(run.Get("CarUpLabel"), "Carriage up 42.15 cm");
  const std::vector<std::string> before = run.Shapes();
  // The originals are to be replaced here, so a failure in the middle of the writing must leave
  // them, and no half of the new curves.
  PerformSteps(run, "--set FLeaveOriginal=0 --fail CreateCurve:3 --press OK");
  EXPECT_TRUE(run.Messages().back().starts_with("error"));
  EXPECT_EQ(run.Shapes(), before);
  run.Key("Escape");
}

}  // namespace

}  // namespace output
