/*
 * Tests the panel behind tool 32, which turns the outlines of a shape into strips, in its newer
 * form and in the older one of the Zelk6 function set. The fixture draws and selects a frame; the
 * tests drive the panel with step strings and then measure the shapes it leaves on the cut and
 * mill layers or on the active layer. The expected lengths start from the frame's perimeter of
 * 1400, changed by what corners, overlaps and material thickness add or take. One test puts small
 * SVG letters in place of the frame.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "ScratchFolder.h"
#include "desk/Steps.h"
#include "desk/ToolRun.h"
#include "drawing/Drawing.h"
#include "drawing/files/Files.h"
#include "host/IVGDocument.h"

namespace letters {

namespace {

using std::numbers::pi;

// A frame of 400 by 300, selected, whose outer path starts at (0, 0) and runs clockwise.
class EdgeRoll : public testing::Test {
 protected:
  EdgeRoll() {
    run.Do([this] {
      const IVGCurve curve = IVGCurve::Create();
      const IVGSubPath outer = curve.AddSubPath(0, 0);
      for (const auto [x, y] : TNodeSimpleArr{{0, 300}, {400, 300}, {400, 0}})
        outer.AppendLine(x, y);
      // Closing adds the fourth side, from (400, 0) back to the start.
      outer.SetClosed(true);
      frame = ActiveDocument().ActiveLayer().CreateCurve(curve);
      frame.SetName("frame");
      frame.AddToSelection();
    });
  }

  void Perform(const std::string& steps) { PerformSteps(run, steps); }
  // The function set has to be chosen before tool 32 opens, since that decides which panel comes
  // up.
  void OpenOlder() { Perform("--tool 8 --set FunctionsSetCB=Zelk6 --press OK --tool 32"); }

  // Returns one box per path of the curves on that layer, sorted by the left edge, so a test can
  // count on strips[0] being the leftmost however they were drawn.
  std::vector<TRectDbl> Boxes(const char* layer) {
    std::vector<TRectDbl> boxes;
    run.Do([&] {
      for (const IVGShape& shape :
           ActiveDocument().ActivePage().EnsureLayer(layer).Shapes().AllShapes()) {
        if (shape.Type() != VGShapeType::Curve) continue;
        for (const IVGSubPath& path : shape.Curve().SubPaths()) boxes.push_back(path.Box());
      }
    });
    std::ranges::sort(boxes, {}, &TRectDbl::Left);
    return boxes;
  }

  ToolRun run;
  IVGShape frame;
};

TEST_F(EdgeRoll, EditedNodesDecideWhereStripsStartBendAndEnd) {
  Perform(
      "--tool 32 --mouse PreviewImage=0,300 --press Helper0 --mouse PreviewImage=400,0 "
      "--press NodeTypeSharp --mouse PreviewImage=0,0,double --mouse PreviewImage=200,300,double "
      "--set M1MaterialBendKerf=0 --press OK");
  const auto strips = Boxes("Zelk_CutLayer32"), bends = Boxes("Zelk_MillLayer32");
  ASSERT_EQ(strips.size(), 2);
  // Each strip starts from half the perimeter, 400 + 300. The term 8 - 2 pi is what a corner
  // rounded with radius 4 saves: two legs of 4 less a quarter circle, about 1.72.
  EXPECT_NEAR(strips[0].Width(), 700 - 8 + 2 * pi - 4, 1e-6);
  EXPECT_NEAR(strips[1].Width(), 700 - 4, 1e-6);
  ASSERT_EQ(bends.size(), 1);
  EXPECT_NEAR(bends[0].Left, 396, 1e-6);
}

TEST_F(EdgeRoll, TheFaceIsAStepOfItsOwnThatGoesWhenTheStripsFail) {
  // Counted first, because only the difference matters and the fixture has already drawn the
  // frame.
  const std::size_t steps = run.Steps().size();
  Perform(
      "--tool 32 --set M1CreateFace=1 --set M1BendingRadius=10 --fail EnsureLayer:2 --press OK");
  EXPECT_EQ(run.Messages().size(), 1);
  // The run that fails must leave no step behind, so the face is gone along with the strips. The
  // run that succeeds adds two, one for the face and one for the strips.
  EXPECT_EQ(run.Steps().size(), steps);
  Perform("--press OK");
  EXPECT_EQ(run.Steps().size(), steps + 2);
  run.Do([] {
    const IVGShapeRange shapes = ActiveDocument().ActiveLayer().Shapes();
    ASSERT_EQ(shapes.Count(), 3);
    const IVGShape contour = shapes.Shape(1).Members().Shape(1).Members().Shape(1);
    // An outline set 4 inwards loses 8 * 4 = 32. Three corners are rounded with radius 10 - 4 = 6,
    // and each saves 12 - 3 pi, two legs of 6 less a quarter circle: about 1360.27 in all. The
    // next line is the same sum for radius 10 without the offset, about 1387.12.
    EXPECT_NEAR(contour.Curve().Length(), 1400 - 32 - 3 * (12 - 3 * pi), 0.05);
    EXPECT_NEAR(shapes.Shape(2).Curve().Length(), 1400 - 3 * (20 - 5 * pi), 0.05);
  });
}

TEST_F(EdgeRoll, ThePresetKeepsTheMethodAndANewAngleCountsNextTime) {
  Perform("--tool 32 --set 'MethodCB=Sharp edge' --set MainTHAngle=120.4 --press OK");
  EXPECT_EQ(Boxes("Zelk_CutLayer32").size(), 4);
  const std::string presets = ScratchFolder::Read("C:/Zelk/Zelk/ini/TEdgeRoll2021Fm/Profiles.ini");
  // Counts the stored settings by their equal signs; a setting added to or removed from the preset
  // changes this number.
  EXPECT_EQ(std::ranges::count(presets, '='), 25) << presets;
  Perform("--undo 1 --tool 32");
  EXPECT_EQ(run.Get("M2ExtendNodes"), "No");
  Perform("--press OK");
  // The panel was opened anew and no setting was touched, yet one strip comes instead of four: the
  // angle entered last time now counts.
  EXPECT_EQ(Boxes("Zelk_CutLayer32").size(), 1);
}

TEST_F(EdgeRoll, TheOlderSmoothEdgeTakesItsAngleAtOnce) {
  OpenOlder();
  // The angle changes after Apply and must still take effect. With 100 the right angles of the
  // frame give no mill line; with 30 further down, three of the four corners do.
  Perform("--set Features=#4 --press Apply --set MainTHAngle=100 --press OK");
  EXPECT_EQ(Boxes("Zelk_MillLayer32").size(), 0);
  Perform("--undo 1 --press Apply --set MainTHAngle=30 --set MaterialWidth=5 --press OK");
  EXPECT_EQ(run.Messages(),
            std::vector<std::string>{"error: Bending radius must be bigger than material width!"});
  EXPECT_EQ(Boxes("Zelk_MillLayer32").size(), 3);
}

TEST_F(EdgeRoll, TheOlderPanelDrawsAStripForEachFeature) {
  struct Case {
    const char* steps;
    double length, height;
  };
  const Case cases[] = {
      {"--set MainOverlap=25", 1425, 90},
      {"--set MainDrawRect=1", 1425, 90},
      {"--set Features=#2", 1400, 90},
      {"--set MaterialMethod2=1", 1480, 90},
      {"--set Features=#3 --set FlangeDirection=#3 --set LegendCB=#2", 1425, 130}};
  OpenOlder();
  for (const auto& [steps, length, height] : cases) {
    SCOPED_TRACE(steps);
    // The panel stays open between the cases, so a setting lasts: the overlap of 25 from the first
    // case is still in the 1400 + 25 = 1425 of the second.
    Perform(steps + std::string(" --press Apply"));
    run.Do([&] {
      const IVGShape group = ActiveDocument().ActiveLayer().Shapes().Shape(1);
      EXPECT_NEAR(group.Box().Top, -60, 1e-6);
      EXPECT_TRUE(std::ranges::any_of(group.Members(), [&](const IVGShape& part) {
        // The two errors are added up, so width and height must both fit in the same part.
        return std::abs(part.Box().Width() - length) + std::abs(part.Box().Height() - height) <
               0.01;
      }));
    });
    // Takes the group away again, so that the next case finds its own as the first shape.
    run.Undo();
  }
  Perform("--set Features=#2 --set MaterialMethod1=1 --set MaterialThickness=300 --press Apply");
  EXPECT_EQ(run.Messages().size(), 1);
}

// Letters are drawn with strokes of 10 by 50, and what they enclose has a wall of its own.
TEST_F(EdgeRoll, StrokesThatOverlapGetOneWall) {
  const std::string bar = "M0 0H50V10H0Z", stem = "M20 0H30V50H20Z";
  const std::string loop = "M0 30H50V0H0V50H10V10H40V20H0Z", red = "fill='red' ";
  const auto path = [](const std::string& d, const std::string& look) {
    return "<path " + look + " d='" + d + "'/>";
  };
  // The walls are the widths of the strips in ascending order, each as long as the outline it goes
  // around. Bar and stem together make a T with a perimeter of 2 * (50 + 50) = 200; apart, each
  // has 2 * (50 + 10) = 120. The loop adds its hole of 30 by 10, which makes 80.
  const struct {
    std::string what, letter;
    std::vector<int> walls;
    std::size_t messages = 0;
  } cases[] = {
      {"a T", path(bar + stem, red), {200}},
      {"with an outline", path(bar + stem, red + "stroke='blue'"), {200}},
      {"drawn in lines", path(bar + stem, "fill='none' stroke='red'"), {200}},
      {"a loop with an outline", path(loop, red + "stroke='blue'"), {80, 200}},
      {"a loop drawn in lines", path(loop, "fill='none' stroke='red'"), {80, 200}},
      {"two lines",
       "<g fill='none' stroke='red'>" + path(bar, "") + path(stem, "") + "</g>",
       {120, 120}},
      {"two colours", "<g>" + path(bar, red) + path(stem, "fill='blue'") + "</g>", {120, 120}},
      {"side by side", path(bar + "M50 0H60V50H50Z", red), {120, 120}},
      {"a hole where they overlap", path(bar + stem, red + "fill-rule='evenodd'"), {120, 120}, 1},
      {"a loop with such a hole", path(loop, red + "fill-rule='evenodd'"), {320}, 1},
      {"one in the other", path("M-9 -9H59V59H-9Z" + bar, red), {120, 272}},
      {"a fill with open sides",
       path("M0 0V50H60V0 M10 10V40H50V10", red + "stroke='blue'"),
       {140, 220}},
      {"a fill whose edge is broken in two",
       path("M0 25V0H60V25 M60 25V50H0V25", red + "stroke='blue'"),
       {110, 110}},
      {"one with two small gaps",
       path("M0 25V0H60V25 M60 26V50H0V25.5", red + "stroke='blue'"),
       {109, 110}},
      {"two with open sides side by side, on an arc",
       path("M0 50L5 0H35L40 50 M40.5 50L70.5 10L102.5 34L72.5 74", red + "stroke='blue'"),
       {170, 180}},
      {"a line with an open side", path("M0 0V50H60V0", "fill='none' stroke='red'"), {160}},
  };
  // The older set comes second, because choosing it lasts for the rest of the test.
  for (const bool older : {false, true}) {
    if (older) Perform("--tool 8 --set FunctionsSetCB=Zelk6 --press OK");
    for (const auto& [what, letter, walls, messages] : cases) {
      run.Do([&] {
        // The page of 100 mm has a view box of 100, so one unit of a path is one millimetre and
        // the lengths can be read off the path data.
        ReplaceDrawing(
            ReadSvg("<svg width='100mm' height='100mm' viewBox='0 0 100 100'>" + letter + "</svg>")
                .drawing);
      });
      Perform("--select all --tool 32");
      // Without material thickness a strip is exactly as long as its outline.
      if (!older) Perform("--set 'MethodCB=Without material thickness' --press OK");
      if (older) Perform("--press Apply --press Close");
      std::vector<int> came;
      run.Do([&] {
        const IVGPage page = ActiveDocument().ActivePage();
        for (const IVGShape& shape : page.SelectableShapes().AllShapes()) {
          const TRectDbl box = shape.Box();
          // The older panel draws its walls as rectangles, the newer one puts them on the cut
          // layer; either sign will do.
          const bool isWall =
              shape.Type() == VGShapeType::Rectangle || shape.Layer().Name() == "Zelk_CutLayer32";
          if (isWall && shape.Type() != VGShapeType::Group)
            came.push_back(static_cast<int>(std::round(box.Width())));
        }
      });
      EXPECT_EQ(run.Messages().size(), messages) << what;
      // The order in which the strips were drawn does not count.
      std::ranges::sort(came);
      EXPECT_EQ(came, walls) << what << (older ? ", older" : "");
    }
  }
}

TEST_F(EdgeRoll, TheOlderPanelSetsStartAndDirectionAndItsArrowsLeaveNothing) {
  OpenOlder();
  Perform("--set PageControl1=Tools --nodes frame=3,4 --press Button2 --press Button1");
  run.Do([this] {
    const IVGSubPath path = frame.Curve().SubPaths()(1);
    EXPECT_TRUE(path.Closed());
    EXPECT_EQ(path.Nodes().Count(), 4);
    // The path now starts at its former third node, (400, 300), and runs the other way: 100 along
    // the top side towards (0, 300) is (300, 300).
    EXPECT_EQ(path.PointAt(100), (TNodeSimple{300, 300}));
  });
  // Taken before the arrows are shown; shapes and steps must be the same once the message has been
  // answered.
  const auto before = std::pair(run.Shapes(), run.Steps());
  run.Press("Button3");
  EXPECT_EQ(run.Messages(), std::vector<std::string>{"information: OK."});
  EXPECT_EQ(std::pair(run.Shapes(), run.Steps()), before);
}

}  // namespace

}  // namespace letters
