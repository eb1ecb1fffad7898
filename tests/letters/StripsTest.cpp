/*
 * Checks the strips that are bent round the edge of a letter, by comparing their measured boxes
 * with lengths worked out by hand. Outlines are built as polylines, arcs, curves or text, and
 * Prepared orients them and marks their bends before a run. RunEdgeRollWithThickness allows for
 * the material at bends, ends and cuts, while RunEdgeRollFlat adds overlaps, flanges and folds.
 * Both return cut and mill shapes along the unrolled strip, so X there is a distance along the
 * outline. The Face tests look at the rounded front that goes with the strips.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "bridge/Selection.h"
#include "curves/CurveMeasure.h"
#include "curves/CurveText.h"
#include "curves/ModelData.h"
#include "desk/ToolRun.h"
#include "letters/strips/Face.h"
#include "letters/strips/FlatStrips.h"
#include "letters/strips/ThickStrips.h"

namespace letters {

namespace {

using std::numbers::pi;
using Thick = TEdgeRollThicknessParameters;

// The runs below expect shapes that have been through both steps. The paths are oriented first and
// their bend nodes are marked after that.
TZelkShapes Prepared(TZelkOneCurve curve) {
  TZelkShapes shapes;
  shapes.Shape.emplace_back().Curve = std::move(curve);
  OrientEdgeRollPaths(shapes);
  MarkEdgeRollBendNodes(shapes, 30);
  return shapes;
}

TZelkShapes Polyline(const TNodeSimpleArr& nodes) {
  TZelkOneCurve curve;
  curve.AddPolyLineFromNodesArray(nodes);
  return Prepared(curve);
}

TZelkShapes Square(double side) { return Polyline({{}, {0, side}, {side, side}, {side, 0}, {}}); }

TZelkShapes Word(const char* text) {  // Its capitals are 1 m high.
  ToolRun run;
  TZelkOneCurve curve;
  run.Do([&] {
    curve = CreateCurveFromShape(
        ActiveDocument().ActiveLayer().CreateText(0, 0, text, "DejaVu Sans", 3900));
  });
  return Prepared(curve);
}

// Puts the boxes of all paths in one row, shape by shape, so an index counts paths and not shapes.
std::vector<TRectDbl> Boxes(const TZelkShapes& list) {
  std::vector<TRectDbl> boxes;
  for (const TZelkOneShape& shape : list.Shape) {
    for (const TZelkOnePath& path : shape.Curve.Path) boxes.push_back(path.BoundBox());
  }
  return boxes;
}

void ExpectWidths(const TZelkShapes& list, const std::vector<double>& widths) {
  const std::vector<TRectDbl> boxes = Boxes(list);
  ASSERT_EQ(boxes.size(), widths.size());
  for (std::size_t i = 0; i < boxes.size(); ++i) EXPECT_NEAR(boxes[i].Width(), widths[i], 1e-6);
}

TEST(ThickStrips, ASmoothOutlineIsAsLongAsItsNeutralLine) {
  const TZelkShapes word = Word("O8o0");
  for (const double share : {0.0, 0.5, 1.0}) {
    const auto strips =
        Boxes(RunEdgeRollWithThickness(word, {.MaterialBendKerf = share}).EdgeRollCutShapes);
    for (std::size_t i = 0; const TZelkOnePath& path : word.Shape[0].Curve.Path) {
      const double length = strips.at(i++).Width();
      // `i` has already moved on, so passing over a path with a tagged segment does not shift the
      // strips against the paths.
      if (std::ranges::any_of(path.Segment, &TZelkOneSegment::Tag)) continue;
      // One full turn changes the length by 2 * pi times the depth of the neutral line. An outer
      // path, with a positive area, gets shorter and a hole gets longer: at a share of 0.5 the
      // depth is 2 and the change 12.57.
      const double turn = path.Area() > 0 ? -2 * pi : 2 * pi;
      EXPECT_NEAR(length, LengthOf(DataOf(path)) + turn * 4 * share, 0.15) << i;
    }
  }
}

TEST(ThickStrips, ARingOfLinesIsAsLongAsItsNeutralLines) {
  for (const int step : {1, 18}) {  // degrees
    TZelkOneCurve ring;
    for (const double radius : {500, 300}) {
      TNodeSimpleArr nodes;
      // The remainder turns 360 back into 0, so the last node equals the first exactly and the
      // ring closes.
      for (int degrees = 0; degrees <= 360; degrees += step)
        nodes.push_back(RotatePoint({}, {radius, 0}, degrees % 360 * pi / 180));
      ring.AddPolyLineFromNodesArray(nodes);
    }
    const double perimeter = 360. / step * 2 * std::sin(Radians(step / 2.));  // of radius 1
    for (const bool sharp : {false, true}) {
      const auto result =
          RunEdgeRollWithThickness(Prepared(ring), {.MaterialWidth = 10, .SharpEdge = sharp});
      const std::vector<TRectDbl> strips = Boxes(result.EdgeRollCutShapes);
      // The neutral line lies 5 deep in material of 10. With steps of 18 degrees the outer ring is
      // 500 * 6.257 = 3128.7 long and its strip 3097.3. SharpEdge must make no difference, because
      // these small turns are no corners.
      EXPECT_NEAR(strips.at(0).Width(), 500 * perimeter - 2 * pi * 5, 0.3);
      EXPECT_NEAR(strips.at(1).Width(), 300 * perimeter + 2 * pi * 5, 0.3);
    }
  }
}

// Two bows of a B, the upper one first, as arcs or as many lines.
TZelkShapes LetterB(bool lines) {
  // Circles of radius 250 round (0, 248) and (0, -248) meet at (31.56, 0). A bow runs from the top
  // of its circle to that notch, about 172.7 degrees, and the second one mirrors it.
  const double notch = std::sqrt(250 * 250 - 248 * 248), sweep = pi - std::atan(notch / 248);
  TZelkOneCurve curve;
  curve.AddPolyLineFromNodesArray(TNodeSimpleArr{{-300, -498}, {-300, 498}, {0, 498}});
  TZelkOnePath& path = curve.Path[0];
  const int parts = lines ? 180 : 4;
  TNodeSimple last{0, 498};
  for (const TNodeSimple centre : {TNodeSimple{0, 248}, TNodeSimple{0, -248}}) {
    // Nodes are turned from the start of the bow and not from the node before, so rounding does
    // not add up over 180 lines.
    const TNodeSimple first = last;
    for (int i = 1; i <= parts; ++i) {
      const TNodeSimple next = RotatePoint(centre, first, -sweep * i / parts);
      path.AddSegment(lines ? TZelkOneSegment::MakeLine(last, next)
                            : TZelkOneSegment::MakeARC(last, next, -sweep / parts));
      last = next;
    }
  }
  path.ClosePath();
  return Prepared(curve);
}

TEST(ThickStrips, BendsBesideCurvesAreFixedOrTold) {
  for (const bool lines : {false, true}) {
    const TZelkShapes letter = LetterB(lines);
    const EdgeRollResult fixed = RunEdgeRollWithThickness(letter, {.FixFace = true});
    EXPECT_NEAR(Boxes(fixed.EdgeRollCutShapes).at(0).Width(), 3052.45, 0.2);
    EXPECT_TRUE(fixed.EdgeRollProblemShapes.Shape.empty());
    const EdgeRollResult plain = RunEdgeRollWithThickness(letter, {});
    // The notch is the one bend with a curve beside it. Without FixFace it is counted and marked,
    // and with it nothing is left to mark.
    EXPECT_EQ(plain.BendsBesideCurves, 1);
    EXPECT_EQ(plain.EdgeRollProblemShapes.ShapeCount(), 2);
  }
}

TEST(ThickStrips, BendsTradeLeavesForArcsAndEndsMakeRoom) {
  // A bend swaps its two straight legs for a quarter arc. The outside radius is 4 and the inside
  // one 6, and the arc is measured a quarter of the thickness of 1 away, at 3.75 and 6.25. That
  // takes 2.11 off at an outside bend and 2.18 at the inside one.
  const double outside = 3.75 * pi / 2 - 8, inside = 6.25 * pi / 2 - 12;
  const TZelkShapes ell = Polyline({{}, {0, 200}, {50, 200}, {50, 50}, {100, 50}, {100, 0}, {}});
  for (const bool fix : {false, true}) {
    const EdgeRollResult result =
        RunEdgeRollWithThickness(ell, {.MaterialWidth = 1, .BendingRadius2 = 6, .FixFace = fix});
    // The outline is 600 long with four outside bends and one inside. The start is a corner but no
    // bend, and there the strip gives up 1 for the material: 588.38 in all.
    ExpectWidths(result.EdgeRollCutShapes, {600 + 4 * outside + inside - 1});
    EXPECT_NEAR(Boxes(result.EdgeRollMillShapes).at(0).Left, 196, 1e-6);
    EXPECT_EQ(result.EdgeRollCutShapes.BoundBox().Top, -90);
    EXPECT_EQ(result.EdgeRollBendShapes.ShapeCount(), fix ? 15 : 0);
    EXPECT_TRUE(result.EdgeRollProblemShapes.Shape.empty());
  }
}

TEST(ThickStrips, FixedBendsTouchTheCurveThatRunsIntoThem) {
  // A wall meets a round hollow of radius 50 at a right angle.
  TZelkOneCurve curve;
  curve.AddPathLine({0, -200}, {0, 0});
  curve.Path[0].AddSegment(TZelkOneSegment::MakeARC({0, 0}, {50, 50}, pi / 2));
  const TZelkShapes shapes = Prepared(curve);
  const EdgeRollResult result =
      RunEdgeRollWithThickness(shapes, {.BendingRadius = 20, .FixFace = true});
  const TNodeSimple centre = Boxes(result.EdgeRollBendShapes).at(0).Centre();
  // The bend of 20 touches the wall at X = 0, so its centre is at X = 20. It also touches the
  // hollow from outside, 50 + 20 = 70 from (0, 50), which gives Y = -17.08. The milling then
  // starts at 200 - 17.08 = 182.92 along the wall.
  EXPECT_NEAR(Distance(centre, {20, 50 - std::sqrt(70 * 70 - 20 * 20)}), 0, 0.05);
  EXPECT_NEAR(Boxes(result.EdgeRollMillShapes).at(0).Left, 200 + centre.Y, 0.01);
}

TEST(ThickStrips, SharpEndsFollowTheirRule) {
  const TZelkShapes roof = Polyline({{}, {100, 0}, {150, -50 * std::sqrt(3)}});  // 120 degrees
  // A turn of 60 degrees moves the end by the thickness of 4 times the tangent of 30 degrees,
  // which is 2.31. The rules take this off, leave the side as it is, or add it.
  const double slant = 4 / std::sqrt(3);
  const std::pair<StripEnd, std::vector<double>> cases[] = {
      {StripEnd::kNo, {100 - slant, 100}},
      {StripEnd::kYes, {100, 100}},
      {StripEnd::kAdvanced, {100 + slant, 100}}};
  for (const auto& [end, widths] : cases) {
    const auto result =
        RunEdgeRollWithThickness(roof, {.SharpEdge = true, .ExtendNodes = end}, true);
    ExpectWidths(result.EdgeRollCutShapes, widths);
    EXPECT_TRUE(result.EdgeRollMillShapes.Shape.empty());
  }
}

TEST(ThickStrips, ANodeOnAStraightSideIsNoCorner) {
  // The side from 200 to 0 is split at 90, yet it must give one strip of 200 and not two of 110
  // and 90.
  const TZelkShapes square = Polyline({{}, {0, 200}, {200, 200}, {200, 90}, {200, 0}, {}});
  const auto result = RunEdgeRollWithThickness(
      square, {.SharpEdge = true, .ExtendNodes = StripEnd::kAdvanced}, true);
  ExpectWidths(result.EdgeRollCutShapes, {200, 200, 200, 200});
}

TEST(ThickStrips, SidesShorterThanTheMaterialAreMarkedAndNotDrawn) {
  const TZelkShapes box = Polyline({{}, {0, 100}, {6, 100}, {6, 0}, {}});
  const auto result = RunEdgeRollWithThickness(box, {.MaterialWidth = 10, .SharpEdge = true}, true);
  // The long sides give up the thickness of 10. The sides of 6 would have nothing left, so they
  // get no strip.
  ExpectWidths(result.EdgeRollCutShapes, {90, 90});
  EXPECT_EQ(result.EdgeRollProblemShapes.ShapeCount(), 4);
}

TEST(ThickStrips, PiecesAddUpAndAreCutBesideTheBends) {
  TNodeSimpleArr stairs{{}};
  for (int i = 0; i < 399; ++i)
    stairs.push_back(stairs.back() + (i % 2 ? TNodeSimple{60, 0} : TNodeSimple{0, 60}));
  struct Case {
    TZelkShapes shapes;
    Thick parameters;
    double longest;
  };
  // The first three cases must keep to their limit. The square cannot: a bend may not be cut, and
  // with its arc of 45 * pi / 2 and 60 on either side it needs 190.7, so that piece may be longer
  // than 100.
  Case cases[] = {{Word("BS8"), {.EdgeMaxLength = 333, .FixFace = true}, 333},
                  {Polyline({{}, {202, 0}}), {}, 100},
                  {Polyline(stairs), {.BendingRadius = 20, .BendingRadius2 = 20}, 100},
                  {Square(400), {.MaterialWidth = 60, .BendingRadius = 60}, 45 * pi / 2 + 120}};
  for (auto& [shapes, parameters, longest] : cases) {
    const TZelkShapes whole = RunEdgeRollWithThickness(shapes, parameters).EdgeRollCutShapes;
    // The run without a limit has to come first, since its strips give the lengths that the pieces
    // must add up to.
    parameters.UseEdgeMaxLength = true;
    const EdgeRollResult cut = RunEdgeRollWithThickness(shapes, parameters);
    for (std::size_t i = 0; i < whole.Shape.size(); ++i) {
      double sum = 0;
      for (const TZelkOnePath& piece : cut.EdgeRollCutShapes.Shape[i].Curve.Path) {
        EXPECT_LE(piece.Width(), longest + 1e-6);
        EXPECT_GT(piece.Width(), 1e-6);
        sum += piece.Width();
      }
      EXPECT_NEAR(sum, whole.Shape[i].Width(), 1e-6);
    }
    const std::vector<TRectDbl> pieces = Boxes(cut.EdgeRollCutShapes);
    // A zone must lie inside one piece with something left on both sides, so no cut falls into a
    // bend or on its edge.
    for (const TRectDbl& zone : Boxes(cut.EdgeRollMillShapes)) {
      EXPECT_TRUE(std::ranges::any_of(pieces, [&](const TRectDbl& piece) {
        return PointInRect(zone.Centre(), piece) && piece.Left < zone.Left &&
               zone.Right < piece.Right;
      }));
    }
    ASSERT_EQ(cut.EdgeRollLegendShapes.Shape.size(), pieces.size());
    for (std::size_t i = 0; i < pieces.size(); ++i) {
      const TRectDbl icon = cut.EdgeRollLegendShapes.Shape[i].BoundBox();
      EXPECT_TRUE(PointInRect({icon.Left, icon.Top}, Widened(pieces[i], 0.1))) << i;
    }
  }
}

TEST(ThickStrips, EveryPieceCarriesItsWholeTally) {
  const auto result =
      RunEdgeRollWithThickness(Polyline({{}, {0, 4000}}), {.UseEdgeMaxLength = true});
  const std::vector<TRectDbl> pieces = Boxes(result.EdgeRollCutShapes);
  ASSERT_EQ(pieces.size(), 40);
  for (std::size_t i = 0; i < pieces.size(); ++i) {
    const TZelkOneShape& icon = result.EdgeRollLegendShapes.Shape.at(i);
    // The first piece has one stroke and the last has 40.
    EXPECT_EQ(icon.Curve.Path.size(), 2 + i + 1);  // the line, its ring and the strokes
    EXPECT_LE(icon.BoundBox().Right, pieces[i].Right + 1e-6) << i;
  }
}

TEST(ThickStrips, ThePictureShowsAllHolesUnlessThereAreVeryMany) {
  for (const std::size_t holes : {9, 100}) {
    TZelkOneCurve plate;
    plate.AddPathRectangle({0, 0}, {100.0 * holes, 200});
    for (std::size_t i = 0; i < holes; ++i) plate.AddPathCircle({100.0 * i + 50, 100}, 20);
    const TZelkShapes icons = RunEdgeRollWithThickness(Prepared(plate), {}).EdgeRollLegendShapes;
    ASSERT_EQ(icons.Shape.size(), holes + 1);
    // With 9 holes an icon shows the outline, all the holes and one path more, 11 in total. With
    // 100 holes the others are left out, but the icon of a hole still shows that hole, hence 3
    // paths and not 2.
    EXPECT_EQ(icons.Shape[0].Curve.Path.size(), holes < 50 ? holes + 2 : 2);
    EXPECT_EQ(icons.Shape[5].Curve.Path.size(), holes < 50 ? holes + 2 : 3);
    EXPECT_NEAR(icons.Shape[5].Width(), 30, 1e-6);
  }
}

TEST(ThickStrips, ToolsClearTheZoneAndRunOutsideThePiece) {
  const auto result =
      RunEdgeRollWithThickness(Square(100), {.BendingRadius = 6, .UseToolsD = true});
  // The neutral radius is 6 - 4 / 4 = 5, so a bend takes 7.85 of the strip. The tool is 3 wide,
  // and its centre keeps 1.5 from both edges of the zone, which leaves 4.85 for the passes.
  const double zone = 5 * pi / 2;
  ExpectWidths(result.EdgeRollCutShapes, {400 - 3 * (12 - zone) - 4 + 3});
  ExpectWidths(result.EdgeRollMillShapes, {zone - 3, zone - 3, zone - 3});
  const TZelkOnePath& first = result.EdgeRollMillShapes.Shape[0].Curve.Path[0];
  EXPECT_EQ(first.SegmentCount(), 5);  // three passes
  EXPECT_NEAR(first.BoundBox().Left, 94 + 1.5, 1e-6);
  EXPECT_NEAR(first.Height(), 93, 1e-6);
}

TEST(ThickStrips, RunsWithoutRoomAreMarkedAndStayFinite) {
  // The second outline turns straight back on itself, which leaves no circle for a bend.
  for (const TZelkShapes& shapes : {Square(8), Polyline({{}, {100, 0}, {20, 0}})}) {
    const EdgeRollResult result = RunEdgeRollWithThickness(shapes, {.FixFace = true});
    EXPECT_FALSE(result.EdgeRollProblemShapes.Shape.empty());
    EXPECT_LT(result.EdgeRollCutShapes.BoundBox().Width(), 200);
  }
}

TEST(ThickStrips, AStripKeepsItsLengthRoundATipWithinACurve) {
  const TZelkShapes tip = Prepared(ModelOf(CurveOf("M 0 0 C 149 80 51 80 100 0")));
  // Adds the rise of the curve at its start to its fall at the end, 86.7 degrees together. The tip
  // turns back and forth in between, but just this net turn counts: at a depth of 5 it takes 7.57
  // off the length.
  const double turn = std::atan2(80, 149) + std::atan2(80, 49);
  const EdgeRollResult result = RunEdgeRollWithThickness(tip, {.MaterialWidth = 10});
  EXPECT_NEAR(Boxes(result.EdgeRollCutShapes).at(0).Width(),
              LengthOf(DataOf(tip.Shape[0].Curve.Path[0])) - 5 * turn, 0.2);
  EXPECT_TRUE(result.EdgeRollProblemShapes.Shape.empty());
}

TEST(ThickStrips, ACuspWithinACurveIsMarked) {
  const TZelkShapes cusp = Prepared(ModelOf(CurveOf("M 0 0 C 150 80 50 80 100 0")));
  const auto marks = Boxes(RunEdgeRollWithThickness(cusp, {}).EdgeRollProblemShapes);
  ASSERT_EQ(marks.size(), 2);
  // Halfway along this curve both derivatives are 0, at X = (450 + 150 + 100) / 8 = 87.5 and Y =
  // 60.
  EXPECT_LT(Distance(marks[0].Centre(), {87.5, 60}), 0.1);
}

TEST(ThickStrips, ABendWithoutACircleIsMarkedOnItsShorterSide) {
  const TNodeSimpleArr chipped{{}, {0, 300}, {297, 300}, {300, 297}, {300, 0}, {}};
  const TZelkShapes marks =
      RunEdgeRollWithThickness(Polyline(chipped), {.BendingRadius = 40}).EdgeRollProblemShapes;
  // The chipped side runs from (297, 300) to (300, 297), and its middle is (298.5, 298.5).
  for (const TRectDbl& mark : Boxes(marks))
    EXPECT_LT(Distance(mark.Centre(), {298.5, 298.5}), 1e-6);
}

TEST(ThickStrips, CountlessPiecesAreRefused) {
  // In pieces of 100 this wire would make 100000 of them.
  const TZelkShapes wire = Polyline({{}, {0, 1e7}});
  EXPECT_THROW(RunEdgeRollWithThickness(wire, {.UseEdgeMaxLength = true}), std::runtime_error);
}

TEST(Face, IsRoundAlsoWhereANodeLiesWithinTheBend) {
  const TZelkShapes box = Polyline({{}, {0, 100}, {5, 100}, {200, 100}, {200, 0}, {}});
  ToolRun run;
  for (const FaceRule rule : {FaceRule::kMarkedNodes, FaceRule::kEveryCorner}) {
    run.Do([&] {
      CreateEdgeRollFace(box, {.BendingRadius = 10}, rule);
      const IVGShapeRange shapes = ActiveDocument().ActiveLayer().Shapes();
      // Three corners each swap two legs of 10 for a quarter circle of 5 * pi, and the corner at
      // the start stays as it is. The node at (5, 100) lies within the first bend and must not
      // change the length.
      EXPECT_NEAR(shapes.Shape(2).Curve().Length(), 600 - 3 * (20 - 5 * pi), 0.05);
    });
  }
}

TEST(Face, StaysSharpWhereAWideBendWouldCrossAnotherSide) {
  // The slit ends at (10, 88). A bend of 60 at the corner (0, 100) would pass X = 10 at a height
  // of 73 and cut through it, so that corner has to stay on the face.
  const TZelkShapes slit =
      Polyline({{}, {0, 100}, {5, 100}, {200, 100}, {200, 0}, {12, 0}, {10, 88}, {8, 0}, {}});
  ToolRun run;
  run.Do([&] {
    CreateEdgeRollFace(slit, {.BendingRadius = 60}, FaceRule::kMarkedNodes);
    const IVGShape face = ActiveDocument().ActiveLayer().Shapes().Shape(2);
    EXPECT_TRUE(HitAt(face.Curve().View(), {0, 100}, 1e-6));
  });
}

TEST(FlatStrips, AStripIsAsLongAsItsOutlineAndItsOverlap) {
  const TZelkShapes word = Word("BS8");
  const auto strips = Boxes(RunEdgeRollFlat(word, {.Overlap = 15}).EdgeRollCutShapes);
  for (std::size_t i = 0; const TZelkOnePath& path : word.Shape[0].Curve.Path)
    EXPECT_NEAR(strips.at(i++).Width(), LengthOf(DataOf(path)) + 15, 0.1);
}

TEST(FlatStrips, AnOverlapIsFoldedOnlyWhereTheStripStartsAtACorner) {
  const auto bends = [](const TZelkShapes& shapes, double overlap) {
    std::vector<long> places;
    const EdgeRollResult result = RunEdgeRollFlat(shapes, {.Overlap = overlap});
    for (const TRectDbl& line : Boxes(result.EdgeRollMillShapes))
      places.push_back(std::lround(line.Left));
    return places;
  };
  using Places = std::vector<long>;
  // The fold at 0 belongs to the overlap, so it is missing when the overlap is 0, when the strip
  // starts in the middle of a side, and when the outline is open.
  EXPECT_EQ(bends(Square(100), 15), (Places{0, 100, 200, 300}));
  EXPECT_EQ(bends(Square(100), 0), (Places{100, 200, 300}));
  EXPECT_EQ(bends(Polyline({{0, 50}, {0, 100}, {100, 100}, {100, 0}, {0, 0}, {0, 50}}), 15),
            (Places{50, 150, 250, 350}));
  EXPECT_EQ(bends(Polyline({{}, {0, 100}, {100, 100}}), 15), (Places{100}));
}

TEST(FlatStrips, TeethCloseAtTheCornersAndStripsKeepApart) {
  TZelkOneCurve curve;
  curve.AddPathRectangle({0, 0}, {100, 30});
  curve.AddPathRectangle({200, 0}, {300, 30});
  const auto result = RunEdgeRollFlat(Prepared(curve), {.FlangeDirection = Flange::kBoth});
  // The strip is 260 by 90. Teeth 20 high narrow a side of 100 to 60, which makes 80 * 20, and a
  // side of 30 closes to a point at a height of 15, which makes 15 * 15. Two sides of each kind
  // with two flanges make four of both.
  const TZelkOnePath& strip = result.EdgeRollCutShapes.Shape[0].Curve.Path[0];
  // Long sides get trapezoids, and short ones triangles.
  EXPECT_NEAR(strip.Area(), 260 * 90 + 4 * (80 * 20 + 15 * 15), 1e-6);
  for (const TZelkOneSegment& segment : strip.Segment) EXPECT_GT(segment.ApproxLength(), 1);
  EXPECT_LT(Boxes(result.EdgeRollCutShapes).at(1).Top, strip.BoundBox().Bottom);
  // Per strip there are three upright bends without width, then the two folds of the flanges along
  // its whole length.
  ExpectWidths(result.EdgeRollMillShapes, {0, 0, 0, 260, 260, 0, 0, 0, 260, 260});
}

TEST(FlatStrips, ChordsStayNearTheCurveAndTheSnakeCrossesAtEach) {
  TZelkOneCurve curve;
  curve.AddPathCircle({}, 300);
  const TZelkShapes circle = Prepared(curve);
  const TNodeSimpleArr chords = flat::BuildFlatSections(circle.Shape[0].Curve.Path[0], 1)[0].Node;
  EXPECT_LT(chords.size(), 80);
  // The middle of a chord is where it strays farthest from the circle, here by less than 1.
  for (std::size_t i = 1; i < chords.size(); ++i)
    EXPECT_GT(Distance({}, Between(chords[i - 1], chords[i], 0.5)), 299);
  const auto result = RunEdgeRollFlat(circle, {.FlangeDirection = Flange::kSnake});
  const TZelkOnePath& snake = result.EdgeRollMillShapes.Shape.at(0).Curve.Path.at(0);
  // The snake crosses once at each inner node, and a short link joins one crossing to the next: n
  // - 2 crossings and n - 3 links.
  EXPECT_EQ(snake.Segment.size(), 2 * (chords.size() - 2) - 1);
  EXPECT_NEAR(snake.Height(), 130, 1e-6);
}

TEST(FlatStrips, AFlangedStripReachesTheTipOfAHairpin) {
  const TZelkShapes hairpin = Prepared(ModelOf(CurveOf("M 0 0 C 200 1 200 -1 0 -0.5")));
  const auto sections = flat::BuildFlatSections(hairpin.Shape[0].Curve.Path[0], 1);
  // The curve runs out to X = 150 and back, while its ends are just 0.5 apart. Judged by its
  // distance from the line between them it would look flat, and the tip would be lost.
  EXPECT_NEAR(sections.at(0).length, 300, 2);
}

TEST(FlatStrips, TheLegendTellsLengthTurnAndAngle) {
  const TZelkShapes step = Polyline({{}, {1234.5, 0}, {1234.5, 254}});
  const auto sections = flat::BuildFlatSections(step.Shape[0].Curve.Path[0]);
  EXPECT_EQ(LegendLine(0, sections.at(0), flat::LegendUnit::kCentimetre),
            "0 -  Length=123.45CM Turn=Left  Angle=90");
  EXPECT_EQ(LegendLine(1, sections.at(1), flat::LegendUnit::kInch),
            "1 -  Length=10.00\"  Turn=Right  Angle=180");
}

}  // namespace

}  // namespace letters
