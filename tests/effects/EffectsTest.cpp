// The menu, what all effect windows do, and the smaller effects.
#include <gtest/gtest.h>

#include "curves/CurveMeasure.h"
#include "curves/CurveText.h"
#include "effects/MagicTrim.h"
#include "effects/Scene.h"
#include "effects/circles/DrawCircles.h"

namespace effects {

namespace {

TEST(Effects, TheMenuStaysOpenAndEffectsAskForTheirSelection) {
  Scene scene;
  scene.Tool(31, 12);
  // Number 12 opens no window at all, while 0 opens the menu whose buttons are pressed below.
  EXPECT_EQ(scene.Window(), "");
  scene.Tool(31, 0);
  // Effect 10 is left out because the puzzle draws a curve of its own and runs without a
  // selection. Each pass expects exactly one line, so Messages has to hand over only what came
  // since it was last read.
  for (const int effect : {1, 2, 3, 4, 5, 6, 7, 8, 9, 11}) {
    scene.Press("Button" + std::to_string(effect));
    EXPECT_EQ(scene.Messages(), Lines{"error: Select shapes."}) << effect;
  }
  scene.Perform("--tool 26 --press Cancel --press Puzzle --press OK --press ButtonClose");
  // The list holds a single step, so the buttons that were refused above have left none.
  EXPECT_EQ(scene.Steps(), Lines{"Zelk Effects"});

  scene.Do([] { ActiveDocument().ActiveLayer().CreateEllipse(0, 0, 5).SetName("disc"); });
  // Three refusals in a row, checked in this order below: one disc is too few shapes for effect 5,
  // effect 7 does not take an ellipse, and effect 11 gets two shapes but cannot use an ellipse as
  // the last selected one.
  scene.Perform("--select disc --tool 31:5 --tool 31:7 --select all");
  scene.Do([] { ActiveDocument().ActiveLayer().CreateEllipse(0, 0, 5).AddToSelection(); });
  scene.Tool(31, 11);
  const Lines messages = scene.Messages();
  ASSERT_EQ(messages.size(), 3u);
  EXPECT_EQ(messages[0], "error: Select shapes.");
  EXPECT_TRUE(messages[1].ends_with("Groups are not allowed."));
  EXPECT_EQ(messages[2], "error: Last selected shape must be simple curve!");
}

TEST(Effects, ApplyReplacesAndCancelTakesBackOnlyItsOwnStep) {
  for (const int effect : {1, 2, 3, 4, 6, 7, 8, 9, 10}) {
    for (const bool secondFails : {false, true}) {
      SCOPED_TRACE(effect);
      Scene scene;
      scene.DrawBox("a", 0, 0, 50, 50);
      scene.DrawBox("b", 60, 0, 100, 80);
      scene.Select("all");
      scene.Tool(31, effect);
      // Taken after the window has opened and before the first Apply, so this is the state that
      // Cancel has to restore, with the steps of the two boxes still in the list.
      const Lines shapes = scene.Shapes(), steps = scene.Steps();
      scene.Press("Apply");
      EXPECT_NE(scene.Shapes(), shapes);
      if (secondFails) scene.Fail("*", 2);
      scene.Press("Apply");
      EXPECT_EQ(scene.Messages().size(), secondFails ? 1u : 0u);
      // A second Apply takes back the first before it runs, so two of them add one step and not
      // two. If the second fails, the first is already gone and the list is as long as at the
      // start.
      EXPECT_EQ(scene.Steps().size(), steps.size() + !secondFails);
      scene.Press("Cancel");
      // The windows of effects 1 to 8 get a second Cancel, which must find nothing more to take
      // back. If it undid one step too many, the drawing of box "b" would be lost and the
      // comparisons below would fail.
      if (effect < 9) scene.Perform("--press Cancel --key Escape");
      EXPECT_EQ(scene.Shapes(), shapes);
      EXPECT_EQ(scene.Steps(), steps);
    }
  }
}

TEST(Effects, CirclesKeepTheLastApplyAndTheSettingsOfTheLastRun) {
  Scene scene;
  scene.DrawBox("a", 0, 0, 30, 30);
  scene.Perform("--select a --tool 31:9 --set CircleDist=2 --press Apply");
  const Lines applied = scene.Shapes();
  // OK after an Apply keeps what was applied and does not run again with the new distance. The
  // reopened window therefore shows 2, the value of the last run, and not 5.
  scene.Perform("--set CircleDist=5 --press OK --tool 31:9");
  EXPECT_EQ(scene.Get("CircleDist"), "2.00");
  // Nothing has been applied in this second window, so OK does run here. It fails on the huge
  // circle, and the circles of the first window must survive both that and the Cancel.
  scene.Perform("--set CircleMax=900 --press OK --press Cancel");
  EXPECT_EQ(scene.Messages(), Lines{"error: No circle fits into the selected shapes."});
  EXPECT_EQ(scene.Shapes(), applied);
}

TEST(Effects, CircleSizesBeginOneStepAboveTheMinimum) {
  const auto radii = [](double least, double most) {
    const TInputCircles table = BuildCircleSizeTable({least, most});
    return std::pair(table.Circle.at(0).R, table.Circle.at(1).R);
  };
  // With limits 1 and 5 the first radius is 1.5 and the next 2.5. Limits in the wrong order give
  // the same table, and equal limits give one radius throughout.
  EXPECT_EQ(radii(1, 5), std::pair(1.5, 2.5));
  EXPECT_EQ(radii(5, 1), std::pair(1.5, 2.5));
  EXPECT_EQ(radii(0.05, 0.05), std::pair(0.05, 0.05));
}

TEST(AdvancedContour, IsOneLiveContourRoundAllShapes) {
  Scene scene;
  scene.DrawBox("a", 0, 0, 10, 10);
  scene.DrawBox("b", 12, 0, 22, 10);
  scene.Perform("--select all --tool 31:4 --set Corner=Bevel --set Offset=2 --press Apply");
  // The second Apply replaces the bevelled contour. Had it been added to the first, the range
  // separated below would not have the single group of three steps that is expected.
  scene.Perform("--set Corner=Square --set Steps=3 --press Apply --key Escape");
  scene.Do([] {
    // The live effect is split into plain curves so that they can be measured. Three steps of 2
    // reach 6 beyond the boxes, which span 0 to 22 by 0 to 10, hence -6 to 28 and -6 to 16.
    const IVGShapeRange steps = ActiveDocument().Selection().Shape(1).SeparateEffect();
    ExpectBox(steps.Shape(1).Box(), -6, -6, 28, 16);
    EXPECT_EQ(steps.Shape(1).Members().Count(), 3);
    // The first member is the innermost step. The gap between the boxes is 2 wide, so an offset of
    // 2 from both sides closes it and leaves one outline of (22 + 4) by (10 + 4).
    EXPECT_NEAR(AreaOf(steps.Shape(1).Members().Shape(1).Curve().View()), 26 * 14, 0.01);
    EXPECT_EQ(steps.Shape(1).Outline().Color(), IVGColor::Rgb(255, 0, 0));
  });
}

TEST(MagicTrim, CutsWhatLiesBehindAndKeepsTheStackingOrder) {
  // The area left of "back", which is 100 by 40 and covered by "front" from x = 50 on. An offset
  // of 0.3 moves the cut out to 49.7, and Inside with 2 moves it in to 52. Inside with 90 shrinks
  // the 100 by 80 cutter to nothing, so nothing is cut.
  const std::pair<std::string, double> cases[] = {
      {"--set Offset=0.3", 49.7 * 40},
      {"--set Offset=0", 50 * 40},
      {"--set Method=Inside --set Offset=2", 52 * 40},
      {"--set Method=Inside --set Offset=90", 100 * 40}};
  for (const auto& [steps, area] : cases) {
    // Stacking decides what cuts what, so both orders of selecting must give the same result.
    for (const std::string order : {"back,covered,front", "front,covered,back"}) {
      SCOPED_TRACE(steps + ' ' + order);
      Scene scene;
      scene.DrawBox("back", 0, 0, 100, 40);
      scene.DrawBox("unselected", 0, 0, 200, 200);
      scene.DrawBox("covered", 110, 0, 120, 10);
      scene.DrawBox("front", 50, -20, 150, 60);
      scene.Perform("--select " + order + " --tool 31:5 " + steps + " --press Apply");
      // An Apply that succeeds closes this window, unlike one that fails, after which the tests
      // below still press Close.
      EXPECT_EQ(scene.Window(), "");
      EXPECT_EQ(scene.Messages(), Lines{});
      // The trimmed shape goes back to its old place, below the unselected box that lies between
      // the selected ones.
      ASSERT_EQ(scene.Names(), (Lines{"front", "covered", "unselected", "back"}));
      EXPECT_NEAR(AreaOf(scene.Curve(1)), 100 * 80, 0.01);
      // "covered" lies wholly behind "front", and cutting would leave nothing of it. It is kept
      // whole instead, with its full 10 by 10.
      EXPECT_NEAR(AreaOf(scene.Curve(2)), 10 * 10, 0.01);
      EXPECT_NEAR(AreaOf(scene.Curve(4)), area, 0.01);
    }
  }
}

TEST(MagicTrim, EachShapeCutsWithItsOutlineAsItWasDrawn) {
  for (const std::string order : {"back,strip,front", "front,strip,back", "strip,front,back"}) {
    Scene scene;
    scene.DrawBox("back", 0, 0, 100, 60);
    scene.DrawBox("strip", 10, 20, 90, 40);
    scene.DrawBox("front", 30, 10, 50, 50);
    scene.Perform("--select " + order + " --tool 31:5 --set Method=Inside --press Apply");
    // With Inside the cutters lose 1 on each side: the strip becomes 78 by 18 and the front 18 by
    // 38. Their overlap of 18 by 18 is added back because it would be subtracted twice. If the
    // strip cut with what the front had left of it, slivers 1 wide would stay on both sides of the
    // front and the area would be larger.
    EXPECT_NEAR(AreaOf(scene.Curve(3)), 100 * 60 - 78 * 18 - 18 * 38 + 18 * 18, 0.01) << order;
  }
}

TEST(MagicTrim, CutsLinesButNothingByThem) {
  for (const std::string offset : {"0", "1"}) {
    Scene scene;
    const auto draw = [&](const char* path) {
      IVGShape shape;
      scene.Do([&] {
        shape = ActiveDocument().ActiveLayer().CreateCurve(IVGCurve::Create(CurveOf(path)));
      });
      return shape;
    };
    draw("M -20 10 L 40 10");
    scene.DrawBox("face", 0, 0, 20, 20);
    draw("M 5 5 C 5 0 15 0 15 5");
    // An open curve with a fill is accepted here because it touches no other shape. The next test
    // puts one across a box and is refused.
    const IVGShape apart = draw("M 0 50 L 40 55 L 40 60");
    scene.Do([&] { apart.Fill().SetColor(IVGColor::Rgb(255, 0, 0)); });
    scene.Perform("--select all --tool 31:5 --set Offset=" + offset + " --press Apply");
    EXPECT_EQ(scene.Messages(), Lines{});
    // The open arc lies on the face but has no area to cut with, so the face keeps its 400.
    EXPECT_NEAR(AreaOf(scene.Curve(3)), 20 * 20, 0.01);
    // The line is 60 long and the face hides 20 of it. An offset of 1 takes 1 more at each side of
    // the face, which leaves 38.
    EXPECT_NEAR(LengthOf(scene.Curve(4)), 40 - 2 * std::stod(offset), 0.01);
  }
}

TEST(MagicTrim, LeavesNothingWhenItIsStoppedOrMeetsWhatCantBeCut) {
  Scene scene;
  scene.DrawBox("back", 0, 0, 20, 20);
  scene.DrawBox("front", 10, 10, 30, 30);
  scene.Select("back,front");
  Lines before = scene.Shapes();
  scene.Do([] {
    // Answering false from 50 percent on stops the work midway, when a shape may already have been
    // changed. All of it must be put back.
    Progress halfWay([](int percent) { return percent < 50; });
    MagicTrim({}, halfWay);
  });
  EXPECT_EQ(scene.Shapes(), before);

  scene.Do([] {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    const IVGShape open = layer.CreateCurve(IVGCurve::Create(CurveOf("M 0 5 L 40 5 L 40 9")));
    open.Fill().SetColor(IVGColor::Rgb(255, 0, 0));
  });
  scene.Select("all");
  before = scene.Shapes();
  // The open curve crosses "back" and has a fill, so the run is refused. The undo then clears the
  // way for the next case, which must fail because of the bitmap alone.
  scene.Perform("--tool 31:5 --press Apply --press Close --undo 2");
  EXPECT_EQ(scene.Messages(), Lines{"error: Bad shapes. All paths must be closed!"});
  scene.Do([] { ActiveDocument().SelectableShapes().Shape(2).ConvertToBitmap(30); });
  scene.Select("all");
  before = scene.Shapes();
  scene.Perform("--tool 31:5 --press Apply --press Close");
  EXPECT_EQ(scene.Messages(), Lines{"error: Convert selection to curves."});
  EXPECT_EQ(scene.Shapes(), before);
}

TEST(Slice, StripsAndGapsFillTheShape) {
  using Spans = std::vector<std::pair<double, double>>;
  // Spans along the side that is sliced, which is 100 long. LAcs=2 doubles each strip: 10, 20 and
  // 40 leave 30, so both gaps are 15. SAcs=3 triples each gap: three strips of 20 leave 40, split
  // into 10 and 30. Two strips of 50 leave no gap and come out as one piece.
  const std::pair<std::string, Spans> cases[] = {
      {"", {{0, 10}, {90, 100}}},
      {"--set Quantity=3 --set LAcs=2", {{0, 10}, {25, 45}, {60, 100}}},
      {"--set Quantity=3 --set LWidth=20 --set SAcs=3", {{0, 20}, {30, 50}, {80, 100}}},
      {"--set LWidth=50", {{0, 100}}}};
  for (const auto& [steps, expected] : cases) {
    for (const bool vertical : {false, true}) {
      Scene scene;
      // The box is 100 long only in the direction being sliced and lies away from the origin, so
      // mixing up the axes or forgetting its position would show.
      scene.DrawBox("a", 200, 300, vertical ? 300 : 230, vertical ? 330 : 400);
      scene.Perform("--select a --tool 31:6 " + steps);
      scene.Set("Variant", vertical ? "Vertical" : "Horizontal");
      scene.Perform("--press Apply --key Escape");
      ASSERT_EQ(scene.Count(), 1);
      Spans strips;
      for (const CurvePath& path : scene.Curve(1).paths) {
        const TRectDbl box = BoxOf(path);
        strips.push_back(vertical ? std::pair(box.Left - 200, box.Right - 200)
                                  : std::pair(box.Bottom - 300, box.Top - 300));
      }
      // The order of the paths in the curve does not matter, only where they lie.
      std::ranges::sort(strips);
      EXPECT_EQ(strips, expected) << steps;
    }
  }
}

TEST(Slice, RefusesStripsWiderThanTheShape) {
  Scene scene;
  scene.DrawBox("a", 0, 0, 100, 100);
  scene.Perform("--select a --tool 31:6");
  const Lines before = scene.Shapes();
  // Three strips of 40 need 120 and the box has 100. The first Apply succeeds, so the refused
  // second one must also leave nothing of the first.
  scene.Perform("--press Apply --set Quantity=3 --set LWidth=40 --press Apply --press Cancel");
  scene.Key("Escape");
  EXPECT_EQ(scene.Messages(), Lines{"error: Bad parameters."});
  EXPECT_EQ(scene.Shapes(), before);
}

TEST(ProcessCorners, EveryApplyStartsFromTheUntouchedCurves) {
  Scene scene;
  scene.DrawBox("a", 0, 0, 100, 100);
  scene.DrawBox("b", 200, 0, 300, 100);
  scene.Perform("--select all --tool 31:7 --set Radius2=6");
  const double disc = 314.16;
  // Area lost at the four corners with a radius of 10. A fillet loses the squares less a full
  // disc, 400 - 314.16, and a scallop the disc itself. A chamfer loses 4 triangles of 10 by 10,
  // and the advanced one 4 of 10 by 6, or 120. If an Apply worked on the result of the one before,
  // these losses would add up.
  const std::pair<const char*, double> cases[] = {{"1. Fillet", 400 - disc},
                                                  {"2. Scallop", disc},
                                                  {"3. Chamfer", 200},
                                                  {"4. Chamfer adv", 120}};
  for (const auto& [method, lost] : cases) {
    scene.Set("Method", method);
    scene.Press("Apply");
    for (const int curve : {1, 2}) EXPECT_NEAR(AreaOf(scene.Curve(curve)), 10000 - lost, 1);
  }
  scene.Key("Escape");
}

TEST(ProcessCorners, PassesOverCurvesWithoutRoom) {
  Scene scene;
  scene.DrawBox("tag", 0, 0, 8, 8);
  scene.DrawBox("plate", 20, 0, 120, 100);
  // A side of "tag" is 8 long, but its two corners would need 10 each. It stays exactly as it was
  // while "plate" is rounded, and no message appears because one curve could be done.
  scene.Perform("--select all --tool 31:7 --press Apply --key Escape");
  EXPECT_EQ(scene.Messages(), Lines());
  EXPECT_NEAR(AreaOf(scene.Curve(1)), 10000 - 400 + 314.16, 1);
  EXPECT_EQ(AreaOf(scene.Curve(2)), 64);
  const Lines steps = scene.Steps();
  // With no curve left that has room, the same case is an error and must not leave an undo step.
  scene.Perform("--select tag --tool 31:7 --press Apply --key Escape");
  EXPECT_TRUE(scene.Messages().at(0).starts_with("error: The corners are too large"));
  EXPECT_EQ(scene.Steps(), steps);
}

TEST(ProcessCorners, OneNodeIsTheFirstSelectedOneOfEachPath) {
  Scene scene;
  scene.Draw("a", "M 0 0 L 0 50 L 50 50 L 50 0 M 60 0 L 60 50 L 90 50");
  // Nodes count on through both paths: 2 and 3 lie in the first, 6 in the second. With OneNode
  // only 2 and 6 are cut, and 3 is passed over.
  scene.Perform("--nodes a=2,3,6 --tool 31:7 --set Method=#4 --set Radius=2 --set Radius2=6");
  scene.Perform("--set OneNode=1 --press Apply --press Apply --key Escape");
  // The paths are 150 and 80 long. Each cut corner loses 2 + 6 and gains the slanted edge between
  // the two cuts. Applying twice gives the same length, so the selected nodes are still known the
  // second time.
  EXPECT_NEAR(LengthOf(scene.Curve(1)), 230 - 2 * (8 - std::hypot(2, 6)), 1e-6);
  // Radius is measured back along the side that arrives at the node, 50 - 2, and Radius2 along the
  // side that leaves it, 60 + 6.
  EXPECT_NEAR(scene.Curve(1).paths[0].nodes[1].position.Y, 48, 1e-6);
  EXPECT_NEAR(scene.Curve(1).paths[1].nodes[2].position.X, 66, 1e-6);
}

TEST(ProcessCorners, ForgetsToTakeOneNodeWhenNoneIsSelected) {
  Scene scene;
  scene.DrawBox("a", 0, 0, 100, 100);
  scene.DrawBox("b", 200, 0, 300, 100);
  scene.Perform("--nodes a=2 --tool 31:7 --set OneNode=1 --press Apply --key Escape");
  // OneNode is still stored from the run before, but no node is selected now. The window drops it
  // by itself, so all four corners of "b" are rounded.
  scene.Perform("--select b --tool 31:7 --press Apply");
  EXPECT_NEAR(AreaOf(scene.Curve(1)), 10000 - 400 + 314.16, 1);
  scene.Perform("--key Escape --nodes a=4 --tool 31:7");
  EXPECT_EQ(scene.Get("OneNode"), "1") << "The window has unticked it, and not the user.";
  // Ticked by hand without a selected node, the option is not dropped but reported.
  scene.Perform("--key Escape --select b --tool 31:7 --set OneNode=1 --press Apply --key Escape");
  EXPECT_TRUE(scene.Messages().at(0).starts_with("error: Select a node"));
}

TEST(RandomCopy, TheOptionsChangeSizeAndTurnButNotThePlaces) {
  Scene scene;
  scene.DrawBox("a", -10, -5, 10, 5);
  scene.Perform("--select a --tool 31:8 --set DX=100 --set DY=30 --seed 1 --press Apply");
  // Fifty copies and the original, which is last because the copies lie in front of it.
  ASSERT_EQ(scene.Count(), 51);
  TNodeSimpleArr places;
  TRectDbl spread = TRectDbl::Empty();
  int upright = 0;
  for (int i = 1; i <= 50; ++i) {
    places.push_back(scene.Box(i).Centre());
    spread.Grow(places.back());
    upright += scene.Box(i).Height() > scene.Box(i).Width();
    // The perimeter of the box is 60 and copies are scaled by up to half either way, so from 30 to
    // 90. The outline width must follow the same factor.
    EXPECT_NEAR(LengthOf(scene.Curve(i)), 60, 30.001);
    const double width = 0.2 * LengthOf(scene.Curve(i)) / 60;
    scene.Do([&] {
      EXPECT_NEAR(ActiveDocument().ActiveLayer().Shapes().Shape(i).Outline().Width(), width, 1e-9);
    });
  }
  EXPECT_GT(upright, 10);
  // DX and DY are the reach to each side of the original, so the centres spread over up to 200 by
  // 60.
  EXPECT_TRUE(spread.Left >= -100 && spread.Right < 100 && spread.Width() > 150);
  EXPECT_TRUE(spread.Bottom >= -30 && spread.Top < 30 && spread.Height() > 45);
  // The same seed must give the same places with scaling and turning off, so these options may not
  // shift the random numbers that choose the places.
  scene.Perform("--set Scale=0 --set Rotate=0 --seed 1 --press Apply --key Escape");
  for (int i = 1; i <= 50; ++i) {
    const auto [x, y] = places[i - 1];
    ExpectBox(scene.Box(i), x - 10, y - 5, x + 10, y + 5);
  }
}

TEST(FitToPath, PlacesTheShapesInTheOrderOfSelecting) {
  struct Case {
    std::string guide, steps;
    TNodeSimpleArr centres;
  };
  const std::string open = "M 0 0 L 100 0 L 100 50", closed = "M 0 0 L 40 0 L 40 20 L 0 20 Z";
  const std::string spacing = "--set FDistribute=spacing ", set = "--set FDistanceCB=Set ";
  // The widths are a = 10, b = 20 and c = 30. On the open guide of 150, centres stand 75 apart,
  // while equal gaps are (150 - 40) / 2 = 55, which puts b at 5 + 55 + 10 = 70. A closed guide of
  // 120 has three gaps of 20, so b stands at 35. A set distance of 90 would put c at 180, so it
  // stops at the end. Two paths count as one length of 100.
  const Case cases[] = {
      {open, "", {{0, 0}, {75, 0}, {100, 50}}},
      {closed, "", {{0, 0}, {40, 0}, {20, 20}}},
      {open, spacing, {{0, 0}, {70, 0}, {100, 50}}},
      {closed, spacing, {{0, 0}, {35, 0}, {20, 20}}},
      {open, set + "--set FDistanceValue=90", {{0, 0}, {90, 0}, {100, 50}}},
      {open, spacing + set + "--set FDistanceValue=5", {{0, 0}, {20, 0}, {50, 0}}},
      {open, "--key 0", {{0, 0}, {15, 0}, {40, 0}}},  // The distance has the keyboard.
      {"M 0 0 L 30 0 M 0 50 L 70 50", "", {{0, 0}, {20, 50}, {70, 50}}}};
  for (const Case& test : cases) {
    Scene scene;
    scene.Draw("guide", test.guide);
    scene.DrawBox("c", 200, 0, 230, 4);
    scene.DrawBox("b", 200, 10, 220, 14);
    scene.DrawBox("a", 200, 20, 210, 24);
    scene.Perform("--select a,b,c,guide --tool 31:11 " + test.steps + " --press Apply");
    // The last box drawn lies in front, so indexes 1 to 3 are a, b and c, the order in which they
    // were selected.
    for (int i = 0; i < 3; ++i) {
      EXPECT_LT(Distance(scene.Box(i + 1).Centre(), test.centres[i]), 1e-6)
          << test.guide << ' ' << test.steps << ' ' << i;
    }
  }
}

TEST(FitToPath, TheDistributionThatMadeWayForNoDistanceComesBackWithTheNextNumber) {
  Scene scene;
  scene.Draw("guide", "M 0 0 L 0 100");
  scene.DrawBox("a", 200, 0, 220, 4);
  const std::string open = "--select a,guide --tool 31:11 ", apply = " --press Apply --undo 1 ";
  // Typing 0 switches the distribution to spacing, as centres at no distance would all coincide.
  // That switch must outlast the window, so that 4 in the next one brings "center" back.
  scene.Perform(open + "--key 0" + apply + open + "--key 4");
  EXPECT_EQ(scene.Get("FDistribute"), "center");
  scene.Perform("--set FDistribute=spacing" + apply + open + "--key 4");
  EXPECT_EQ(scene.Get("FDistribute"), "spacing") << "It was chosen by hand.";
  scene.Perform("--key Escape --key Escape");
}

TEST(FitToPath, TurnsAShapeAboutThePointThatLiesOnTheGuide) {
  Scene scene;
  scene.Draw("guide", "M 0 0 L 0 100");
  scene.DrawBox("a", 200, 0, 220, 4);
  scene.Select("a");
  scene.Do([] { ActiveDocument().Selection().Shape(1).SetRotationCentre(200, 0); });
  scene.Perform("--select a,guide --tool 31:11 --set FRotate=#2 --press Apply");
  // The 20 by 4 box is turned along the upright guide about its middle. Its own rotation centre is
  // ignored until the option below is set.
  ExpectBox(scene.Box(1), -2, -10, 2, 10);
  scene.Perform("--undo 1 --tool 31:11 --set FUseRotationCenter=1 --press Apply");
  // Now the rotation centre, the lower left corner, lies on the start of the guide at 0, 0. After
  // a quarter turn the box reaches 20 up and 4 to the left.
  ExpectBox(scene.Box(1), -4, 0, 0, 20);
}

}  // namespace

}  // namespace effects
