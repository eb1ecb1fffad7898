/*
 * Generates G-code from small drawings and checks it mostly by its effect. Generate puts paths and
 * presets through SourceOf, CheckGCodeParameters and GenerateGCode; ReadGCode then turns the
 * program into moves. FloorAt tells from these how deep the material is cut at a point, Clearance
 * how near the centre of the cutter comes to the lines, and AreasOf gives the order and direction
 * of the paths. The program counts from the lower left corner of the drawing, so drawings whose
 * coordinates are compared with the moves have that corner at 0, 0.
 */
#include "output/gcode/GCodeJob.h"

#include <gtest/gtest.h>

#include "Examples.h"
#include "output/MachineFiles.h"
#include "output/Outlines.h"
#include "output/gcode/Simulation.h"

namespace output {

namespace {

GCodeJob Generate(TZelkShapes shapes, const TOneJob& job, const TOneTool& tool = {},
                  const TCNC& machine = {}) {
  const GCodeSource source = SourceOf(std::move(shapes));
  // There is one entry for each colour and all are 0, so every path goes to the first head,
  // whatever its colour. AreasOf relies on this, as it reads HeadPaths[0] alone.
  const std::vector<int> heads(source.ColorList.size());
  Progress unseen;
  return *GenerateGCode(source, CheckGCodeParameters({{machine}, {job}, {tool}}, 0, heads), unseen);
}

// Each path becomes a shape of its own, also when it is the hole of another one.
GCodeJob Generate(const std::vector<TZelkOnePath>& paths, const TOneJob& job,
                  const TOneTool& tool = {}, const TCNC& machine = {}) {
  return Generate(ShapesOfPaths(paths), job, tool, machine);
}

// The lines without their numbers.
std::string Listing(const GCodeJob& job) {
  std::string text;
  // The first and the last line are the percent signs and are left out. From the others all up to
  // the first blank goes, so N8 Z1.000 becomes Z1.000 and a bar.
  for (int i = 1; i + 1 < job.ProgramLines.Count(); ++i) {
    const std::string_view line = job.ProgramLines.Line(i);
    text.append(line.substr(line.find(' ') + 1)).append("|");
  }
  return text;
}

std::vector<Move> MovesOf(const GCodeJob& job) { return ReadGCode(job.ProgramLines.Text()); }

TEST(GCode, WritesASquare) {
  // The corner at (5, 7) becomes X0 Y0. G0, G1 and F are left out while they still hold: N8 rises
  // under the G0 of N7, and N11 to N13 cut with the feed of N10.
  EXPECT_EQ(Generate({SquarePath(5, 7, 10)}, {.Depth = 6}).ProgramLines.Text(),
            "%\r\nN1 G90\r\nN2 G40 G80\r\nN3 M05\r\nN4 M6 T1\r\nN5 M3 S15000\r\n"
            "N6 G0 F10000.000\r\nN7 G0 X0.000 Y0.000 F10000.000\r\nN8 Z1.000\r\n"
            "N9 G1 Z-6.000 F5000.000\r\nN10 X0.000 Y10.000 F7000.000\r\nN11 X10.000 Y10.000\r\n"
            "N12 X10.000 Y0.000\r\nN13 X0.000 Y0.000\r\nN14 G0 Z50.000 F10000.000\r\n"
            "N15 G0 Z50.000 F10000.000\r\nN16 X0. Y0.\r\nN17 G80\r\nN18 M5\r\nN19 M30\r\n%\r\n");
}

TEST(GCode, AFlatMachineGetsNoHeightsAndItsOwnBlocks) {
  TOneTool laser{.SpeedUse = false,
                 .RPMDirection = Spindle::kStill,
                 .UpSpeedUse = false,
                 .UpDistance = 0,
                 .ParkingDistance = 0};
  // The lock makes the gap in X count for Y as well, so the path starts at (2, 2) and not at (2,
  // 9). The own start block takes the place of G90 and what follows it, and the empty end block
  // leaves just the way home.
  const TCNC machine{.TableGapX = 2,
                     .TableGapY = 9,
                     .TableGapLock = true,
                     .TableCusInCB = true,
                     .TableCusInLines = "G21 G17||G54",
                     .TableCusEnCB = true};
  // Without its own speed this flat tool gets neither a G1 nor a feed, so the cut goes on under
  // G0. With SpeedUse set below, the same line gets both, and a G0 is needed again for the way
  // home.
  EXPECT_EQ(Listing(Generate({PathThrough({{0, 0}, {5, 0}})}, {}, laser, machine)),
            "G21 G17||G54|M6 T1|G0|G0 X2.000 Y2.000|X7.000 Y2.000|X0. Y0.|");
  laser.SpeedUse = true;
  EXPECT_EQ(Listing(Generate({PathThrough({{0, 0}, {5, 0}, {5, 9}})}, {}, laser, machine)),
            "G21 G17||G54|M6 T1|G0|G0 X2.000 Y2.000|G1 X7.000 Y2.000 F7000.000|X7.000 Y11.000|G0 "
            "X0. Y0.|");
}

TEST(GCode, TheRampGoesHalfDownOnItsWayOutAndHalfOnItsWayBack) {
  const GCodeJob job = Generate({SquarePath(0, 0, 2)}, {.Depth = 6, .LeadIn = Entry::kZigZag},
                                {.SpeedUse = false, .FeedRateUse = false});
  // The tool sinks 1 mm for each mm of way. It needs 3 mm out to reach half of the depth: 2 up the
  // left side to Z-2 and 1 along the top to Z-3. The same 3 mm back bring it to Z-6 at the start,
  // from where the whole square is cut.
  EXPECT_NE(Listing(job).find("Z1.000|G1 X0.000 Y0.000 Z0.000|G1 X0.000 Y2.000 Z-2.000|"
                              "G1 X1.000 Y2.000 Z-3.000|G1 X0.000 Y2.000 Z-4.000|"
                              "G1 X0.000 Y0.000 Z-6.000|X0.000 Y2.000|"),
            std::string::npos)
      << Listing(job);
}

TEST(GCode, NothingIsCutWithTheFeedOfTheRapidMoves) {
  std::vector paths{SquarePath(0, 0, 10), SquarePath(20, 0, 10)};
  // The other colour sends the second square to the second head, and so to the second job and
  // tool.
  paths[1].Color.Outline = 255;
  const GCodeSource source = SourceOf(ShapesOfPaths(paths));
  const TCNC machine{.HeadCount = 2, .JobIndex = {0, 1}};
  const std::vector<TOneJob> jobs{{.Depth = 6}, {.ToolIndex = 1, .Depth = 6, .Index = 1}};
  for (const bool speed : {true, false}) {
    for (const bool plunge : {true, false}) {
      const TOneTool second{.SpeedUse = speed, .FeedRateUse = plunge, .Index = 1};
      Progress unseen;
      const auto job = GenerateGCode(
          source, CheckGCodeParameters({{machine}, jobs, {{}, second}}, 0, {0, 1}), unseen);
      // A feed stays in force until the next F word. If a tool that doesn't use its own speed were
      // given none, it would cut with the 10000 of the rapid move before it.
      for (const Move& move : MovesOf(*job)) EXPECT_TRUE(move.rapid || move.feed <= second.Speed);
    }
  }
}

TEST(GCode, BelowTheSurfaceTheToolStaysOnThePaths) {
  const std::vector paths{PathThrough({{0, 0}, {0, 30}, {30, 30}}), SquarePath(50, 0, 20)};
  const TZelkOneCurve drawn{paths, {}};
  for (const Entry entry : {Entry::kPlunge, Entry::kZigZag}) {
    double deepest = 0;
    const TOneJob job{.Depth = 6, .PassConut = 3, .BridgeCount = 2, .LeadIn = entry};
    for (const Move& move : MovesOf(Generate(paths, job))) {
      if (!move.InMaterial()) continue;
      // The middle of a move is measured, because a short cut across a corner has both ends on the
      // lines.
      EXPECT_LT(drawn.DistanceToPoint(Between(move.from, move.to, 0.5)), 0.001);
      // In the material a rapid move may only go straight up, and it has to end above the surface.
      EXPECT_TRUE(!move.rapid || (move.from == move.to && move.toZ > 0));
      deepest = std::min(deepest, move.toZ);
    }
    EXPECT_EQ(deepest, -6);
  }
}

TEST(GCode, TheToleranceIsALength) {
  for (const float tolerance : {0.1f, 0.01f}) {
    const auto job = Generate({TZelkOnePath::CreatePathCircle({50, 50}, 50)}, {.Depth = 6}, {},
                              {.TableTol = tolerance});
    for (const Move& move : MovesOf(job)) {
      if (!move.InMaterial()) continue;
      // A chord of a circle is farthest from it in its middle, so that point shows the whole
      // error. The 0.001 allows for the three decimals in the program.
      EXPECT_GT(Distance(Between(move.from, move.to, 0.5), {50, 50}), 50 - tolerance - 0.001);
    }
  }
}

// How deep the edge of a cutter of 3 mm has gone at a point.
double FloorAt(const std::vector<Move>& moves, TNodeSimple point) {
  double floor = 0;
  for (const Move& move : moves) {
    // A move counts with its deeper end for all points within the radius of the cutter. A point
    // that no move comes near stays at 0.
    if (NearestTo(point, move.from, move.to).squaredDistance < 1.5 * 1.5)
      floor = std::min({floor, move.fromZ, move.toZ});
  }
  return floor;
}

TEST(GCode, BridgesStandEvenlySpreadAndAsThickAsAskedThroughAllPasses) {
  const TZelkOnePath square = SquarePath(0, 0, 100);
  TOneJob job{
      .Depth = 6, .PassConut = 3, .BridgeCount = 4, .BridgeLength = 8, .BridgeThickness = 3};
  const std::vector<Move> moves = MovesOf(Generate({square}, job));
  for (double along = 0.25; along < 400; along += 0.5) {
    // The outline is 400 long, so four bridges stand 100 apart in the middles of the sides, 4 to
    // either side. The edge of the cutter reaches 1.5 farther than its centre, so the centre has
    // to stay up from 44.5 to 55.5. The samples end in .25 or .75 and so never fall on the end of
    // a bridge.
    const bool bridge = std::abs(std::fmod(along, 100) - 50) < 4;
    ASSERT_EQ(FloorAt(moves, square.PlaceAt(along).position), bridge ? -3 : -6) << along;
  }
  // Four times 100 is the whole outline, so even the corner stays at -6 + 3 = -3.
  job.BridgeLength = 100;  // They leave no room between them.
  EXPECT_EQ(FloorAt(MovesOf(Generate({square}, job)), {100, 100}), -3);
}

// The least distance between the centre of the cutter and the lines, which it must not cross.
double Clearance(const GCodeJob& job, const TZelkOneCurve& drawn, bool inside) {
  double least = kNothing;
  for (const Move& move : MovesOf(job)) {
    if (!move.InMaterial()) continue;
    // The end of a move is the start of the next one, so the start and the middle are enough. A
    // single point on the wrong side gives -1, which no caller accepts.
    for (const double part : {0.0, 0.5}) {
      const TNodeSimple centre = Between(move.from, move.to, part);
      if (drawn.IsPointInsideCurve(centre) != inside) return -1;
      least = std::min(least, drawn.DistanceToPoint(centre));
    }
  }
  return least;
}

void ExpectTheEdgeKeepsOut(TZelkOneShape drawn) {
  // The lines are moved to the zero of the program and flattened before both uses, so the job and
  // the measurement see the same ones.
  drawn.SetPosition({0, 0}, 5);
  drawn.ApproximateShape(10, 1e-6);
  for (const CutSide side : {CutSide::kOutside, CutSide::kInside}) {
    const GCodeJob job = Generate(drawn.Curve.Path, {.Depth = 6, .ContourMethod = side});
    EXPECT_EQ(job.BadPathCount, 0);
    // The least distance must be the radius from both sides: less would cut into the drawing, more
    // would leave material on it.
    EXPECT_NEAR(Clearance(job, drawn.Curve, side == CutSide::kInside), 1.5, 0.03);
  }
}

TEST(GCode, TheWayRoundTheNextPartLeavesBridgesStanding) {
  for (const double gap : {3, 4, 6}) {
    const std::vector parts{SquarePath(0, 0, 100), SquarePath(100 + gap, 20, 100)};
    const std::vector<Move> moves = MovesOf(Generate(parts, {.Depth = 6,
                                                             .ContourMethod = CutSide::kOutside,
                                                             .BridgeCount = 4,
                                                             .BridgeLength = 8,
                                                             .BridgeThickness = 3}));
    for (double x = 100.1; x < 100 + gap; x += 0.2) {
      // The bridge of the left part spans Y 46 to 54 and that of the right part 66 to 74. The ways
      // round both parts run through the gap and overlap in it, so each must spare the bridge of
      // the other. At 60 there is none, and the gap has to be open to the bottom.
      for (const double y : {48, 51, 54, 66, 69, 72}) EXPECT_EQ(FloorAt(moves, {x, y}), -3) << gap;
      EXPECT_EQ(FloorAt(moves, {x, 60}), -6) << gap;
    }
  }
}

TEST(GCode, ASmallPartIsNotEnteredThroughTheBridgeOfTheNextOne) {
  const std::vector parts{SquarePath(0, 0, 100), SquarePath(100.5, 49, 5)};
  for (const Entry entry : {Entry::kPlunge, Entry::kZigZag}) {
    const TOneJob job{
        .Depth = 6, .BridgeCount = 4, .BridgeLength = 8, .BridgeThickness = 3, .LeadIn = entry};
    // The small square starts at (100.5, 49), within reach of the middle of the bridge at (100,
    // 50). Going down to the full depth there would cut it away.
    EXPECT_EQ(FloorAt(MovesOf(Generate(parts, job)), {100, 50}), -3);
  }
}

TEST(GCode, TheEdgeOfTheCutterKeepsOutOfLetters) {
  ToolRun run;
  run.Open(Example("letters-to-cut.svg"));
  run.Select("R,8,and");
  TZelkOneShape letters;
  letters.Curve = SelectedOutlines(run);
  ExpectTheEdgeKeepsOut(letters);
}

TEST(GCode, TheEdgeOfTheCutterKeepsOutOfEights) {
  TZelkOneShape straight, upright;
  // The loops of either eight run in opposite directions, so a way laid to one side of the line by
  // its direction alone would be inside one loop and outside the other.
  straight.AddPath(PathThrough({{0, 0}, {100, 60}, {100, 0}, {0, 60}, {0, 0}}));
  upright.Curve.AddPathFromNodesArray(
      TNodeSimpleArr{{0, 0}, {-65, 161}, {65, 161}, {0, 0}, {-65, -161}, {65, -161}, {0, 0}});
  ExpectTheEdgeKeepsOut(straight);
  ExpectTheEdgeKeepsOut(upright);
}

TEST(GCode, WhereTheCutterDoesNotFitItKeepsOutAndTheUserIsTold) {
  const TZelkOnePath left = SquarePath(0, 0, 20);
  const struct {
    std::vector<TZelkOnePath> paths;
    CutSide side;
    // A gap of 3 just takes the cutter, so both are cut; in a gap of 2 neither is.
    int bad;
  } cases[] = {{{left, SquarePath(23, 0, 20)}, CutSide::kOutside, 0},
               {{left, SquarePath(22, 0, 20)}, CutSide::kOutside, 2},
               {{left, SquarePath(9, 9, 2)}, CutSide::kOutside, 1},
               {{left, SquarePath(2, 5, 10)}, CutSide::kInside, 2},
               {{left, SquarePath(2, 2, 16), SquarePath(3, 8, 4)}, CutSide::kOutside, 2},
               // Two share a line; two share their box and length.
               {{left, SquarePath(20, 0, 20), SquarePath(17.5, 9, 2)}, CutSide::kInside, 3},
               {{PathThrough({{0, 0}, {0, 20}, {20, 0}, {0, 0}}),
                 PathThrough({{20, 20}, {20, 0}, {0, 20}, {20, 20}})},
                CutSide::kOutside,
                2},
               // The larger one starts in the smaller one, and so counts as its hole.
               {{left, SquarePath(19, 19, 30)}, CutSide::kOutside, 2}};
  for (const auto& [paths, side, bad] : cases) {
    // The paths that are given up must not be cut even in part: the ways that are left still have
    // to keep the full radius from all lines, those of the paths given up included.
    const GCodeJob job = Generate(paths, {.Depth = 6, .ContourMethod = side});
    EXPECT_EQ(job.BadPathCount, bad);
    EXPECT_NEAR(Clearance(job, {paths, {}}, side == CutSide::kInside), 1.5, 0.03);
  }
}

TEST(GCode, WhatIsExactlyAsWideAsTheCutterIsCutOnceAlongItsMiddle) {
  const TZelkOnePath plate = SquarePath(0, 0, 40);
  for (const double width : {2.99, 2.99999, 3.0, 3.00001}) {
    const double right = 20 + width;
    const struct {
      std::vector<TZelkOnePath> paths;
      // A slot of 20 loses 1.5 at each closed end, so the closed one gives a way of 17 and the
      // notch one of about 18.5. The hole gives a single point, and so a length of 0.
      double middle;  // The end that is open begins beside the way round the plate.
    } cases[] = {{{PathThrough({{0, 0},
                                {0, 40},
                                {40, 40},
                                {40, 0},
                                {right, 0},
                                {right, 20},
                                {20, 20},
                                {20, 0},
                                {0, 0}})},
                  18.4},
                 {{plate, PathThrough({{20, 5}, {20, 25}, {right, 25}, {right, 5}, {20, 5}})}, 17},
                 {{plate, TZelkOnePath::CreatePathCircle({20, 20}, width / 2)}, 0}};
    for (const auto& [paths, middle] : cases) {
      const GCodeJob job = Generate(paths, {.Depth = 6,
                                            .ContourMethod = CutSide::kOutside,
                                            .Sorting = CutOrder::kChildParent,
                                            .BridgeCount = 1});
      EXPECT_EQ(job.BadPathCount, 0);
      ASSERT_EQ(job.HeadPaths[0].ShapeCount(), 2);
      // The inner way is the first because holes go before their part in this order.
      EXPECT_NEAR(job.HeadPaths[0].Shape[0].Curve.Path[0].Length(), middle, 0.2);
      EXPECT_NEAR(Clearance(job, {paths, {}}, false), 1.5, 0.02);
    }
  }
}

TEST(GCode, WhatIsExactlyAsWideAsTheCutterIsCutThrough) {
  // The hole and the slots leave no core that could come loose, so they have to be cut to the
  // bottom everywhere, even when two bridges are asked for.
  const std::vector paths{SquarePath(0, 0, 40), TZelkOnePath::CreatePathCircle({10, 10}, 1.5),
                          PathThrough({{20, 5},
                                       {20, 18},
                                       {16, 18},
                                       {16, 21},
                                       {20, 21},
                                       {20, 35},
                                       {23, 35},
                                       {23, 21},
                                       {27, 21},
                                       {27, 18},
                                       {23, 18},
                                       {23, 5},
                                       {20, 5}}),
                          PathThrough({{30, 5}, {30, 35}, {33.01, 35}, {33.01, 5}, {30, 5}})};
  for (const int bridges : {0, 2}) {
    for (const Entry entry : {Entry::kPlunge, Entry::kZigZag}) {
      const std::vector<Move> moves = MovesOf(Generate(paths, {.Depth = 6,
                                                               .PassConut = 2,
                                                               .ContourMethod = CutSide::kOutside,
                                                               .BridgeCount = bridges,
                                                               .BridgeLength = 2,
                                                               .BridgeThickness = 2,
                                                               .LeadIn = entry}));
      EXPECT_EQ(FloorAt(moves, {10, 10}), -6) << bridges;
      for (const double x : {21.5, 31.5}) {
        for (double y = 5.5; y < 35; ++y) EXPECT_EQ(FloorAt(moves, {x, y}), -6) << bridges;
      }
    }
  }
}

TEST(GCode, ASlotOfATurnedPlateIsCutToItsEnds) {
  const std::vector paths{
      SquarePath(0, 0, 70),
      PathThrough({{10.51, 49.02}, {38.8, 20.74}, {40.92, 22.86}, {12.64, 51.14}, {10.51, 49.02}})};
  const GCodeJob job = Generate(paths, {.Depth = 6, .ContourMethod = CutSide::kOutside});
  EXPECT_NEAR(Clearance(job, {paths, {}}, false), 1.5, 0.03);
  // The points lie about 0.1 inside the ends of the slot. They are reached only if the centre goes
  // to within about 1.5 of each end.
  for (const TNodeSimple end : {TNodeSimple{11.65, 50}, {39.78, 21.88}})
    EXPECT_EQ(FloorAt(MovesOf(job), end), -6);
}

TEST(GCode, OnlyHolesInWhichACoreComesLooseHaveBridges) {
  for (const double radius : {2.0, 3.0, 3.5}) {
    const std::vector plate{SquarePath(0, 0, 40), TZelkOnePath::CreatePathCircle({20, 20}, radius)};
    const TOneJob job{.Depth = 6,
                      .ContourMethod = CutSide::kOutside,
                      .BridgeCount = 1,
                      .BridgeLength = 1,
                      .BridgeThickness = 2};
    const std::vector<Move> moves = MovesOf(Generate(plate, job));
    double highest = -6;
    for (double angle = 0; angle < 6.28; angle += 0.1)
      highest =
          std::max(highest, FloorAt(moves, TNodeSimple{20, 20} + Towards(angle) * (radius - 0.1)));
    // The cutter clears 3 mm from the wall inwards. A radius of 2 or 3 leaves nothing in the
    // middle, but 3.5 leaves a core of radius 0.5, which the bridge of 2 holds at -6 + 2 = -4.
    EXPECT_EQ(highest, radius > 3 ? -4 : -6) << radius;
  }
}

TEST(GCode, ARingThatLiesTwiceKeepsItsHole) {
  const TZelkOnePath outer = SquarePath(0, 0, 30.5), hole = SquarePath(10, 10, 10);
  for (const double apart : {0.0, 0.001, 0.01}) {
    // The second ring differs by nothing or by up to 0.01. Its two paths are the ones counted as
    // bad, while the way round the outside and the one in the hole stay.
    const GCodeJob job = Generate({outer, hole, SquarePath(0, 0, 30.5 + apart), hole},
                                  {.Depth = 6, .ContourMethod = CutSide::kOutside});
    EXPECT_EQ(job.BadPathCount, 2);
    EXPECT_FALSE(job.PartFillsOpening);
    EXPECT_NEAR(Clearance(job, {{outer, hole}, {}}, false), 1.5, 0.03);
  }
}

TEST(GCode, APartThatFillsAnOpeningExactlyIsLeftInIt) {
  const TZelkOnePath outer = SquarePath(0, 0, 50), line = SquarePath(10, 10, 30),
                     hole = SquarePath(20, 20, 10);
  TZelkShapes shapes;
  // The line is the opening of the first shape and the outline of the second. It counts as bad
  // twice and gets no way, since there is no room for a cutter between the two.
  for (const auto& paths : {std::vector{outer, line}, {line, hole}}) {
    TZelkOneShape ring;
    ring.Curve.Path = paths;
    shapes.AddShape(ring);
  }
  const GCodeJob job = Generate(shapes, {.Depth = 6, .ContourMethod = CutSide::kOutside});
  EXPECT_EQ(job.BadPathCount, 2);
  EXPECT_TRUE(job.PartFillsOpening);
  // The shared line is left out here, because the two shapes together are solid there. A cut along
  // it would lie inside and give -1.
  EXPECT_NEAR(Clearance(job, {{outer, hole}, {}}, false), 1.5, 0.03);
}

std::vector<double> AreasOf(const GCodeJob& job) {
  std::vector<double> areas;
  for (const TZelkOneShape& shape : job.HeadPaths[0].Shape) {
    // The sign is kept, as it tells the direction. Rounding allows whole numbers to be compared
    // exactly.
    for (const TZelkOnePath& path : shape.Curve.Path) areas.push_back(std::round(path.Area()));
  }
  return areas;
}

TEST(GCode, DirectionAndOrderFollowTheJob) {
  using enum CutDirection;
  const std::vector ring{SquarePath(0, 0, 30), SquarePath(10, 10, 10),
                         PathThrough({{50, 0}, {60, 0}})};
  const struct {
    TOneJob job;
    std::vector<double> areas;  // They are positive for clockwise paths.
    int bad;
  } cases[] = {
      {{}, {900, 100, 0}, 0},
      {{.PassDirection = kCounterclockwise}, {-900, 100, 0}, 0},
      {{.PassDirection = kClockwise, .Sorting = CutOrder::kChildParent}, {0, -100, 900}, 0},
      {{.PassDirection = kClockwise, .ContourMethod = CutSide::kOutside}, {1087, -49, 0}, 1},
      {{.PassDirection = kCounterclockwise, .ContourMethod = CutSide::kInside}, {-729, 167, 0}, 1},
      {{.ContourMethod = CutSide::kInside}, {729, -167}, 1}};
  // Outside, the square of 30 gives 33 * 33 less about 2 for the round corners, so 1087, and its
  // hole 7 * 7 = 49. Inside, they give 27 * 27 = 729 and 13 * 13 less 2 = 167. A hole runs against
  // its part once a direction is set. Both squares are cut when a side is asked for, so the one
  // bad path is the open line.
  for (const auto& [job, areas, bad] : cases) {
    const GCodeJob generated = Generate(ring, job);
    EXPECT_EQ(AreasOf(generated), areas);
    EXPECT_EQ(generated.BadPathCount, bad);
  }
}

TEST(GCode, PathsThatAreCutAsOneKeepTheDirectionOfTheJob) {
  const std::vector pair{SquarePath(0, 0, 20), SquarePath(20, 0, 20)};
  TOneJob job{.PassDirection = CutDirection::kClockwise, .ContourMethod = CutSide::kOutside};
  // The two squares share a side and get one way round both: 43 * 23 less about 2 for the corners
  // is 987.
  EXPECT_EQ(AreasOf(Generate(pair, job)), std::vector<double>{987});
  job.ContourMethod = CutSide::kInside;
  const auto inside = AreasOf(Generate({pair[0], pair[1], SquarePath(17.5, 9, 2)}, job));
  ASSERT_EQ(inside.size(), 2u);
  EXPECT_GT(std::ranges::min(inside), 0);
}

TEST(GCode, NothingIsCutInAPartThatIsLoose) {
  // The mouth of the opening is narrower than the cutter, and so is the gap between the two rings.
  const std::vector opening{PathThrough({{0, 0},
                                         {0, 40},
                                         {19, 40},
                                         {19, 30},
                                         {10, 30},
                                         {10, 10},
                                         {30, 10},
                                         {30, 30},
                                         {21, 30},
                                         {21, 40},
                                         {40, 40},
                                         {40, 0},
                                         {0, 0}})},
      rings{SquarePath(5, 5, 10), SquarePath(0, 0, 20), SquarePath(27, 5, 10),
            SquarePath(22, 0, 20)};
  for (const auto& [paths, ways] : {std::pair{opening, 2u}, {rings, 3u}}) {
    auto areas = AreasOf(Generate(paths, {.ContourMethod = CutSide::kOutside}));
    for (double& area : areas) area = std::abs(area);
    EXPECT_EQ(areas.size(), ways);
    // The way that frees a part is the largest and has to come last, although no sorting is asked
    // for. The opening gives one way inside and one outside; the rings give one in each hole and
    // one round both.
    EXPECT_TRUE(std::ranges::is_sorted(areas));
  }
}

TEST(GCode, PathsInTwoOverlappingOnesAreCutFirst) {
  const std::vector paths{SquarePath(0, 10, 30), SquarePath(10, 0, 31), SquarePath(15, 15, 2),
                          SquarePath(20, 20, 3)};
  // The small squares lie in both large ones, which overlap without one containing the other. They
  // must still come before either of them.
  EXPECT_EQ(AreasOf(Generate(paths, {.Sorting = CutOrder::kChildParent})),
            (std::vector<double>{4, 9, 961, 900}));
  // Here the overlaps form a chain: the first square meets the third, and the third meets the
  // last. The small one lies in the first alone and still goes before all of them.
  const std::vector row{SquarePath(40, 40, 32), SquarePath(60, 60, 2), SquarePath(20, 20, 31),
                        SquarePath(0, 0, 30)};
  EXPECT_EQ(AreasOf(Generate(row, {.Sorting = CutOrder::kChildParent})),
            (std::vector<double>{4, 1024, 961, 900}));
}

TEST(GCode, HolesStayBeforeTheirPartWhateverTheirColour) {
  std::vector paths{SquarePath(0, 0, 30), SquarePath(50, 10, 10), SquarePath(40, 0, 40),
                    SquarePath(100, 0, 50), SquarePath(110, 10, 20)};
  paths[1].Color.Outline = paths[4].Color.Outline = 255;
  // The order is that of the drawing. Taking one colour after the other would move the 100 behind
  // the 1600 that surrounds it, and the hole would be cut in a part that is already loose.
  EXPECT_EQ(AreasOf(Generate(paths, {})), (std::vector<double>{900, 100, 1600, 2500, 400}));
}

TEST(GCode, RefusesMissingPresetsAndHarmfulNumbers) {
  const std::vector square{SquarePath(0, 0, 10)};
  // The first two name a tool and a job that aren't in the lists, the third gives head 0 twice,
  // and the last has a negative distance.
  EXPECT_ANY_THROW(Generate(square, {.ToolIndex = 4}));
  EXPECT_ANY_THROW(Generate(square, {.Index = 4}));
  EXPECT_ANY_THROW(Generate(square, {}, {}, {.HeadOrder = {0, 0, 2, 3}}));
  EXPECT_ANY_THROW(Generate(square, {}, {.UpDistance = -1}));
}

TEST(GCode, TheSimulationStepsNoFurtherThanTheCutterIsWide) {
  const auto nodes = SimulationNodesOf(Generate({SquarePath(0, 0, 10)}, {}, {}, {.TableGapX = 20}));
  TNodeSimple at;
  for (const TSimulationNode& node : nodes) {
    // The exchange yields the position before and stores the new one, so the check below already
    // sees the new one. The first step counts from the origin.
    EXPECT_LE(Distance(std::exchange(at, node.position), node.position), 3);
    // A node as wide as the cutter has to lie on the square, which the gap moves to X 20. The
    // others belong to the way there and back along Y 0.
    EXPECT_TRUE(node.D == 3 ? SquarePath(20, 0, 10).DistanceToPoint(at) < 1e-9 : at.Y == 0);
  }
  // A side of 10 takes four steps of at most 3, which makes 16 for the square.
  EXPECT_EQ(std::ranges::count(nodes, 3.0, &TSimulationNode::D), 16);
  EXPECT_EQ(at, TNodeSimple());
}

}  // namespace

}  // namespace output
