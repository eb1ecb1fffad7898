/*
 * Runs the shadow effects 1 to 3 on simple shapes and measures what they leave. Exact areas and
 * boxes are worked out by hand for a square; the other tests check the stacking, the width of the
 * relief around text and a sharp point, and that a fully hidden shadow leaves the drawing alone.
 * Index 1 is the front shape, so 3 minus the index of the shadow gives the shape it belongs to.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "curves/CurveMeasure.h"
#include "effects/Scene.h"

namespace effects {

namespace {

TEST(Shadows, OfASquareInEveryMode) {
  struct Case {
    std::string steps;
    bool behind;
    double area, left, right, top;
  };
  const std::string bare = " --set RelifCB=0 --set ContourCB=0";
  const std::string parallel = "3 --set Perspective=0 --set OffsetDX=50 --set OffsetDY=0";
  // At 60 degrees a depth of 200 rises only 100, while the top edge moves sideways by this amount,
  // about 235.
  const double lean = 200 * std::tan(std::sin(std::numbers::pi / 3));
  const double leaning = 100 * lean / 2;  // the triangle that shows beside the square
  // Effect 1 moves the shadow by 10, which leaves an overlap of 90 by 90. The relief widens the
  // room cut out for the square, and the contour grows both outlines: 1 + 1 makes each 104 wide,
  // overlapping by 94, with a hole of 102. The leaning shadow has an area of 10000 and hides a
  // triangle 100 wide and 10000 / lean high behind the square.
  const Case cases[] = {
      {"1" + bare, false, 100 * 100 - 90 * 90, 10, 110, 110},
      {"1 --set ContourCB=0 --set ReliefVal=0.4", false, 100 * 100 - 90.4 * 90.4, 10, 110, 110},
      {"1 --set RelifCB=0", true, 2 * 102 * 102 - 92 * 92, -1, 111, 111},
      {"1", false, 2 * 104 * 104 - 94 * 94 - 102 * 102, -2, 112, 112},
      {"2 --set NakAngle=0 --set Depth=150" + bare, false, 100 * 50, 0, 100, 150},
      {"2 --set NakAngle=60 --set Depth=200" + bare, false, 10000 - 10000 * 2500 / leaning, 100,
       100 + lean, 100},
      {"2 --set NakAngle=-60 --set Depth=200" + bare, false, 10000 - 10000 * 2500 / leaning, -lean,
       0, 100},
      {parallel + bare, true, 50 * 100, 100, 150, 100},
      {parallel + " --set ContourCB=0", true, 40 * 100, 110, 150, 100},
      {parallel + " --set RelifCB=0", true, 120 * 120 + 49 * 118, -10, 159, 110},
      {parallel, false, 140 * 140 + 49 * 138 - 120 * 120, -20, 169, 120},
      {"3 --set OffsetDX=200 --set OffsetDY=0 --set Depth=50" + bare, true, 75 * 75, 100, 175,
       100}};
  for (const Case& test : cases) {
    SCOPED_TRACE(test.steps);
    Scene scene;
    scene.DrawBox("square", 0, 0, 100, 100);
    scene.Perform("--select all --tool 31:" + test.steps + " --press Apply --key Escape");
    ASSERT_EQ(scene.Count(), 2);
    const int shadow = test.behind ? 2 : 1;
    EXPECT_NEAR(AreaOf(scene.Curve(shadow)), test.area, 0.1);
    ExpectBox(scene.Box(3 - shadow), 0, 0, 100, 100);
    const TRectDbl box = scene.Box(shadow);
    // The bottom is given as its own expected value, so only the other three sides are compared.
    ExpectBox(box, test.left, box.Bottom, test.right, test.top);
    scene.Do([&] {
      const IVGShape shape = ActiveDocument().ActiveLayer().Shapes().Shape(shadow);
      EXPECT_EQ(shape.Fill().Style(), (FillStyle{VGFillType::Uniform, IVGColor::Rgb(0, 0, 0)}));
      EXPECT_EQ(shape.Outline().Type(), VGOutlineType::None);
    });
  }
}

TEST(Shadows, LieUnderWhatLiesOnTheShapes) {
  for (const std::string effect : {"1", "2"}) {
    for (const std::string boxes : {"", " --set ContourCB=0", " --set RelifCB=0"}) {
      Scene scene;
      for (const char* name : {"plate", "square", "badge"}) scene.DrawBox(name, 0, 0, 100, 100);
      // Only the middle one of three equal squares is selected. Its shadow may lie above or below
      // it, but must stay between the badge and the plate.
      scene.Perform("--select square --tool 31:" + effect + boxes + " --press Apply --key Escape");
      ASSERT_EQ(scene.Count(), 4);
      EXPECT_EQ(scene.Names().front(), "badge");
      EXPECT_EQ(scene.Names().back(), "plate");
    }
  }
}

TEST(Shadows, TheReliefIsNowhereNarrowerThanAsked) {
  for (const std::string effect : {"1", "2", "3"}) {
    for (const std::string band : {"0", "1"}) {
      Scene scene;
      scene.Do([] { ActiveDocument().ActiveLayer().CreateText(0, 0, "Wag&8", {}, 300); });
      // A point 80 high on a base of 2 is where a relief is most easily cut short.
      scene.Draw("spike", "M -40 0 L -39 80 L -38 0 Z");
      scene.Perform("--select all --tool 31:" + effect +
                    " --set ReliefVal=2 --set ContourCB=" + band + " --press Apply --key Escape");
      // Text and spike must end up as one entry beside the shadow, so that Curve returns the paths
      // of both.
      ASSERT_EQ(scene.Count(), 2);
      const int shadowAt = effect == "3" && band == "0" ? 2 : 1;  // A bare solid lies behind.
      const CurveData shadow = scene.Curve(shadowAt), word = scene.Curve(3 - shadowAt);
      for (const CurvePath& path : shadow.paths) {
        for (int i = 0; i < path.SegmentCount(); ++i) {
          // The end of a segment is left out because the next one starts there. The limit of 1.99
          // leaves 0.01 for rounding in a relief of 2.
          for (const double t : {0.0, 0.2, 0.5, 0.8}) {
            ASSERT_EQ(PlaceOf(word, PointOf(SegmentOf(path, i), t), 1.99), VGPlace::Outside)
                << effect << ' ' << band;
          }
        }
      }
    }
  }
}

TEST(Shadows, AHiddenShadowLeavesNoHelperBehind) {
  // In the first case the relief of 20 reaches beyond a shadow that is moved by only 10. The
  // contour is off below, as it would show around the shape.
  for (const std::string steps : {"1 --set ReliefVal=20", "2 --set NakAngle=0", "3"}) {
    Scene scene;
    scene.DrawBox("square", 0, 0, 100, 100);
    scene.Perform("--select all --tool 31:" + steps + " --set ContourCB=0");
    const Lines before = scene.Shapes();
    scene.Perform("--press Apply --key Escape");
    EXPECT_EQ(scene.Shapes(), before);
    EXPECT_EQ(scene.Messages(), Lines{"error: The shapes and their relief hide the whole shadow."});
  }
}

}  // namespace

}  // namespace effects
