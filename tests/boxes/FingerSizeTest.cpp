/*
 * Changing the material thickness of finished joints is tested on generated boxes, on hand-made
 * panels and in the window. Shapes pass through PrepareWorkingShapes first; DetectFingerSize then
 * finds the likely old size and ChangeFingerSize moves the edges in place, reporting how many
 * outlines it changed and missed. The hand-made panels settle which way a tab or slot grows. The
 * window tests check what happens to the selection, the colours and the stacking order.
 */
#include "boxes/FingerSize.h"

#include <gtest/gtest.h>

#include "boxes/FingerJoint.h"
#include "boxes/Hairlines.h"
#include "desk/Steps.h"
#include "desk/ToolRun.h"
#include "host/IVGDocument.h"

namespace boxes {

namespace {

TZelkOnePath Rectangle(TNodeSimple corner, TNodeSimple opposite) {
  return TZelkOnePath::CreatePathRectangle(MakeRect(corner, opposite));
}

TZelkShapes Prepared(std::vector<TZelkOnePath> paths) {
  TZelkShapes shapes;
  shapes.Shape.emplace_back().Curve.Path = std::move(paths);
  return PrepareWorkingShapes(shapes);
}

TEST(FingerSize, ChangesATurnedBoxThereAndBackButNotItsFrontAndBack) {
  TZelkShapes box = GenerateBox({.width = 200, .height = 140, .dividers = 1});
  // front and back are the places of these two parts among the paths of the box, so they depend on
  // the order in which GenerateBox puts them out.
  const int parts = box.Shape[0].Curve.PathCount(), front = 4, back = 5;
  // After the turn no edge is level or upright, so sizes cannot be read from plain differences in
  // x or y.
  box.Shape[0].Rotate({}, 0.7);
  const TZelkShapes first = PrepareWorkingShapes(box);
  EXPECT_NEAR(DetectFingerSize(first).value(), 3, 1e-9);

  // The change works in place, so first is kept as the measure for both directions.
  TZelkShapes changed = first;
  ChangedOutlines outlines = ChangeFingerSize(changed, 3, 4.5);
  EXPECT_EQ(outlines.changed, parts - 2);
  EXPECT_EQ(outlines.missed, 2);
  for (int i = 0; i < parts; ++i) {
    const double was = std::abs(first.Shape[0].Curve.Path[i].Area());
    const double is = std::abs(changed.Shape[0].Curve.Path[i].Area());
    // Tabs and slots alike gain area when the size goes from 3 to 4.5; the margin of one percent
    // keeps rounding from counting as growth.
    EXPECT_EQ(is > was * 1.01, i != front && i != back) << i;
  }
  outlines = ChangeFingerSize(changed, 4.5, 3);
  for (int i = 0; i < parts; ++i) {
    const TZelkOnePath &was = first.Shape[0].Curve.Path[i], &is = changed.Shape[0].Curve.Path[i];
    ASSERT_TRUE(is.Closed());
    // The nodes are compared one by one, so the way back must restore their order as well as their
    // positions.
    for (int k = 0; k < was.SegmentCount(); ++k) {
      EXPECT_LT(Distance(was.Segment[k].EndNode, is.Segment[k].EndNode), 1e-9);
    }
  }
}

TEST(FingerSize, CountsThePartsThatItCannotChange) {
  const struct {
    FingerBox box;
    // This need not be the thickness of 3. Locks and overcuts break up the sides of the fingers,
    // and the length found is then 11.75, an eighth of the 94 between the walls. With the tool of
    // 1 it is 10.75.
    double size;  // that is found
    int missed;
  } cases[] = {
      {{.dividers = 1, .compensatesKerf = true, .halfKerf = 0.1}, 3, 2 + 12},
      {{.compensatesTool = true}, 10.75, 6},
      {{.locks = true}, 11.75, 6},
      {{.overcuts = true}, 11.75, 6},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(&one - cases);
    TZelkShapes box = PrepareWorkingShapes(GenerateBox(one.box));
    EXPECT_NEAR(DetectFingerSize(box).value(), one.size, 1e-9);
    EXPECT_EQ(ChangeFingerSize(box, one.size, one.size + 1).missed, one.missed);
  }
}

TEST(FingerSize, TabsGrowOutwardsAndSlotsTowardsTheNearerEdge) {
  // The node at (50, 0) lies on a straight edge. It has to disappear, which leaves 8 of the 9
  // segments.
  const TZelkOnePath panel = PathThrough(TNodeSimpleArr{{0, 0},
                                                        {50, 0},
                                                        {100, 0},
                                                        {100, 60},
                                                        {60, 60},
                                                        {60, 63},
                                                        {40, 63},
                                                        {40, 60},
                                                        {0, 60},
                                                        {0, 0}});
  TZelkShapes shapes = Prepared({panel, Rectangle({20, 5}, {40, 8}), Rectangle({90, 20}, {93, 40}),
                                 Rectangle({50, 30}, {53, 33}), Rectangle({200, 0}, {220, 3})});
  ChangeFingerSize(shapes, 3, 5);
  // The tab's end moves from 63 to 65. The slot at y = 5 grows down to 3 and the one near the
  // right side grows to 95. The small square stays, as both its directions have the old size, and
  // the rectangle outside the panel grows by 1 on either side.
  const TRectDbl expected[] = {MakeRect({0, 0}, {100, 65}), MakeRect({20, 3}, {40, 8}),
                               MakeRect({90, 20}, {95, 40}), MakeRect({50, 30}, {53, 33}),
                               MakeRect({200, -1}, {220, 4})};
  for (int i = 0; i < 5; ++i) {
    const TRectDbl box = shapes.Shape[0].Curve.Path[i].BoundBox();
    // The upper left corner and the centre together fix the whole rectangle.
    EXPECT_LT(Distance({box.Left, box.Top}, {expected[i].Left, expected[i].Top}), 1e-9) << i;
    EXPECT_LT(Distance(box.Centre(), expected[i].Centre()), 1e-9) << i;
  }
  EXPECT_EQ(shapes.Shape[0].Curve.Path[0].SegmentCount(), 8);
}

TEST(FingerSize, ARowOfSlotsStaysInLineAlsoNearTheSidesOfItsPanel) {
  // The slots at 20 are nearer to the lower edge and grow down to 19; those at 77 end 20 below the
  // upper edge and grow upwards, so their bottom stays. The outer slots are only 5 from a side,
  // which must not affect the direction.
  for (const double bottom : {20, 77}) {
    std::vector<TZelkOnePath> paths{Rectangle({0, 0}, {100, 100})};
    for (const double left : {5, 45, 85})
      paths.push_back(Rectangle({left, bottom}, {left + 10, bottom + 3}));
    TZelkShapes shapes = Prepared(paths);
    ChangeFingerSize(shapes, 3, 4);
    for (int i = 1; i <= 3; ++i) {
      EXPECT_NEAR(shapes.Shape[0].Curve.Path[i].BoundBox().Bottom, bottom == 20 ? 19 : 77, 1e-9);
    }
  }
}

// Beside the tab the upper edge is farther away, the more so when the tab has grown.
TEST(FingerSize, ARowOfSlotsStaysInLineBesideTabs) {
  const TZelkOnePath wall = PathThrough(TNodeSimpleArr{
      {0, 0}, {100, 0}, {100, 90}, {60, 90}, {60, 96}, {40, 96}, {40, 90}, {0, 90}, {0, 0}});
  // In the first row it is 42 to the lower edge and 42 to the upper edge at 90, and the tie goes
  // downwards. The slot under the tab has 48 above it up to 96, but must follow its row. The
  // single slot at 43 has 41 up to the edge at 90 and grows upwards; measured to the tab's end it
  // would be 47 and the direction would turn.
  const struct {
    std::vector<double> lefts;
    double bottom, changed;
  } rows[] = {{{5, 40, 75}, 42, 40}, {{40}, 43, 43}};
  for (const auto& row : rows) {
    std::vector<TZelkOnePath> paths{wall};
    for (const double left : row.lefts)
      paths.push_back(Rectangle({left, row.bottom}, {left + 20, row.bottom + 6}));
    TZelkShapes shapes = Prepared(paths);
    ChangeFingerSize(shapes, 6, 8);
    for (const TZelkOnePath& slot : std::span(shapes.Shape[0].Curve.Path).subspan(1)) {
      EXPECT_NEAR(slot.BoundBox().Bottom, row.changed, 1e-9);
      EXPECT_NEAR(slot.Height(), 8, 1e-9);
    }
  }
}

TEST(FingerSize, LengthsWithinAHundredthCountTogetherAndTheShorterWinsATie) {
  // Each rectangle gives two sides of 7 and two short ones. With 3.009 the four short sides count
  // as one length and tie with the four of 7; with 3.011 they fall into two pairs and 7 wins.
  const auto detected = [](double second) {
    return DetectFingerSize(
        Prepared({Rectangle({0, 0}, {3, 7}), Rectangle({20, 0}, {20 + second, 7})}));
  };
  EXPECT_EQ(detected(3.009), 3);
  EXPECT_EQ(detected(3.011), 7);
  // A circle has no straight segment to measure, so there is no size to report.
  EXPECT_EQ(DetectFingerSize(Prepared({TZelkOnePath::CreatePathCircle({}, 5)})), std::nullopt);
}

TEST(FingerSize, TheWindowReplacesTheSelectionOrLeavesIt) {
  ToolRun run;
  run.Do([] { ActiveDocument().ActiveLayer().CreateRectangle(0, 0, 20, 3).AddToSelection(); });
  run.Tool(60);
  EXPECT_EQ(run.Get("OldFingerSize"), "3.00");
  // Applying twice must not change the size twice or leave extra shapes behind.
  PerformSteps(run, "--set NewFingerSize=4 --press Apply --press Apply --press OK");
  EXPECT_EQ(run.Shapes().size(), 2u);  // a group and its curve
  EXPECT_EQ(run.Messages(), std::vector<std::string>{});
  run.Tool(60);
  EXPECT_EQ(run.Get("OldFingerSize"), "4.00");
  // The first OK would change nothing, so it asks and the answer No keeps the window open. With
  // LeaveOriginal the old group and its curve stay beside the new ones, which makes four shapes.
  PerformSteps(run,
               "--answer No --press OK --set NewFingerSize=5 --set LeaveOriginal=1 --press OK");
  EXPECT_EQ(run.Shapes().size(), 4u);
  EXPECT_EQ(
      run.Messages(),
      std::vector<std::string>{
          "question: Nothing would change: check the old and the new finger size.\rContinue?"});
}

TEST(FingerSize, GroovesKeepTheirColour) {
  ToolRun run;
  PerformSteps(run,
               "--tool 53 --set Pages=Additional --set SBSlidingLid=1 --press Apply --press OK "
               "--tool 60 --set NewFingerSize=4 --press OK");
  run.Do([] {
    // The grooves and the parts of the box must come back as two curves with different outline
    // colours, not merged into one.
    const IVGShapeRange curves = ActiveDocument().ActiveLayer().Shapes().Shape(1).Members();
    ASSERT_EQ(curves.Count(), 2);
    EXPECT_NE(curves.Shape(1).Outline().Color(), curves.Shape(2).Outline().Color());
  });
}

TEST(FingerSize, ALogoStaysInFrontOfItsPanel) {
  constexpr int kBrown = 0x336699, kWhite = 0xffffff;
  // The order of selecting must not decide the order of stacking, so the first two cases name the
  // same parts both ways. The third puts a panel in front of the logo and groups all three
  // beforehand.
  for (const std::string select : {"panel,logo", "logo,panel", "panel,logo,panel2 --do Group"}) {
    ToolRun run;
    run.Do([] {
      const IVGLayer layer = ActiveDocument().ActiveLayer();
      for (const char* name : {"panel", "logo", "panel2", "sticker"}) {
        const IVGShape part = layer.CreateRectangle(0, 0, 20, 3);
        part.SetName(name);
        // Names beginning with p are brown, the others white, so the colours below tell panel from
        // logo.
        part.Fill().SetColor(IVGColor::FromPacked(name[0] == 'p' ? kBrown : kWhite));
      }
    });
    PerformSteps(run, "--select " + select + " --tool 60 --set NewFingerSize=4 --press OK");
    run.Do([&] {
      const IVGShapeRange parts = ActiveDocument().Selection().Shape(1).Members();
      ASSERT_EQ(parts.Count(), 2) << select;
      // Shape 1 is the frontmost, hence the white logo before the brown panel. The sticker was not
      // selected and has to stay in front of the result.
      EXPECT_EQ(parts.Shape(1).Fill().Color().Packed(), kWhite) << select;
      EXPECT_EQ(parts.Shape(2).Fill().Color().Packed(), kBrown) << select;
      EXPECT_EQ(ActiveDocument().SelectableShapes().Shape(1).Name(), "sticker") << select;
    });
  }
}

TEST(FingerSize, LogosThatStayLieInFrontOfTheirPanels) {
  ToolRun run;
  run.Do([] {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    for (const int x : {0, 100, 200}) {
      layer.CreateRectangle(x, 0, x + 20, 3).SetName("panel" + std::to_string(x));
      // Each logo is created after its panel and before the next one, so it lies between the two
      // in the stack.
      if (x > 0) layer.CreateRectangle(x, 0, x + 2, 2).SetName("logo");
    }
  });
  PerformSteps(run, "--select panel0,panel100,panel200 --tool 60 --set NewFingerSize=4 --press OK");
  run.Do([] {
    std::vector<std::pair<std::string, int>> found;
    for (const IVGShape& shape : ActiveDocument().SelectableShapes())
      found.emplace_back(shape.Name(), shape.Members().Count());
    // From front to back: the panel at 200 gets a group of its own, because the unselected logo at
    // 100 lies between it and the others. The panels at 0 and 100 have nothing between them and
    // share a group.
    EXPECT_EQ(found, (std::vector<std::pair<std::string, int>>{
                         {"logo", 0}, {"", 1}, {"logo", 0}, {"", 2}}));
    EXPECT_EQ(ActiveDocument().Selection().Count(), 2);
  });
}

}  // namespace

}  // namespace boxes
