/*
 * Checks the outlines that BuildDoor returns, and then drives the whole tool from its presets to
 * the door in the document. In both geometry tests Shape[1] holds the field within the frame as
 * its first path.
 */
#include "boxes/DoorPanel.h"

#include <gtest/gtest.h>

#include <numbers>

#include "desk/Steps.h"
#include "desk/ToolRun.h"
#include "host/IVGDocument.h"

namespace boxes {

namespace {

TEST(DoorPanel, TheArchRisesFromItsShouldersToItsApex) {
  const TZelkOnePath field = BuildDoor({}).Shape[1].Curve.Path[0];
  EXPECT_TRUE(field.Closed());
  EXPECT_EQ(field.BoundBox(), MakeRect({50, 50}, {950, 970}));
  // Shoulder, apex and shoulder with two nodes between each, mirrored about x = 500: 212 and 788
  // both lie 288 from it.
  const TNodeSimple arch[] = {{100, 950}, {212, 962.6}, {340, 970}, {500, 970},
                              {660, 970}, {788, 962.6}, {900, 950}};
  for (int i = 0; i < 7; ++i) EXPECT_LT(Distance(field.ArrayOfNodes(6 + i), arch[i]), 1e-9) << i;
}

TEST(DoorPanel, EachKindOfCornerTakesItsShareOfTheField) {
  // Shares of a square as wide as the corner: a cove removes a quarter disc, rounding removes what
  // lies outside one, a chamfer half.
  constexpr double kQuarterDisc = std::numbers::pi / 4;
  for (const auto& [corner, lost] : {std::pair{DoorCorner::kCoved, kQuarterDisc},
                                     {DoorCorner::kRounded, 1 - kQuarterDisc},
                                     {DoorCorner::kChamfered, 0.5}}) {
    // Frame widths of 50 and 100 leave 600 - 2 * 50 = 500 by 900 - 2 * 100 = 700. A corner of 40
    // has a square of 1600, so four chamfers take 3200.
    const DoorPanel door{600, 900, DoorMethod::kRectangle, {}, {50, 100, 40, corner}};
    EXPECT_NEAR(BuildDoor(door).Shape[1].Curve.Path[0].Area(), 500 * 700 - 4 * lost * 1600, 20);
  }
}

TEST(DoorPanel, APresetKeepsTheSizesAndTheMethod) {
  ToolRun run;
  run.Do([] { ActiveDocument().ActiveLayer().CreateRectangle(5, 5, 405, 705).AddToSelection(); });
  PerformSteps(
      run,
      "--tool 56 --answer Kitchen --press Add --press 'Get from document' "
      "--set 'MethodPage=Method 3' --set m3a=70 --set ecUnits=CM --press Cancel --tool 56");
  // The tool was left with Cancel, yet the preset kept the later changes; 70 reads as 7 since the
  // units became CM.
  EXPECT_EQ(run.Get("preset_CB"), "Kitchen");
  EXPECT_EQ(run.Get("Method"), "Method 3");
  EXPECT_EQ(run.Get("m3a"), "7.0000");
  run.Press("OK");
  run.Do([] {
    const IVGShapeRange door = ActiveDocument().Selection().Shape(1).Members();
    // The rectangle lay at (5, 5), but only its size of 400 by 700 was taken.
    EXPECT_EQ(door.Box(), MakeRect({0, 0}, {400, 700}));
    EXPECT_EQ(door.Shape(1).Curve().SubPaths().Count(), 4);
    EXPECT_EQ(door.Shape(1).Outline().Color().Hex(), "#ff0000");
  });
}

}  // namespace

}  // namespace boxes
