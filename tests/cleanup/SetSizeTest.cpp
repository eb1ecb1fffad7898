#include "cleanup/SetSize.h"

#include <gtest/gtest.h>

#include "desk/ToolRun.h"
#include "host/IVGDocument.h"

namespace cleanup {

namespace {

using Sizes = std::vector<ShapeSize>;

TEST(SetSize, FollowsTheRule) {
  const SizeRule largest, smallest{.source = SizeSource::kSmallest},
      given{.source = SizeSource::kGiven, .given = {50, 30}},
      own{.source = SizeSource::kOwn, .growth = {5, -2}}, locked{.lockRatio = true},
      ownLocked{.source = SizeSource::kOwn, .growth = {5, -2}, .lockRatio = true};
  const struct {
    const char* what;
    SizeRule rule;
    Sides sides;
    Sizes old, changed;
  } cases[] = {
      {"largest width", largest, Sides::kWidth, {{10, 4}, {30, 5}}, {{30, 4}, {30, 5}}},
      {"smallest height", smallest, Sides::kHeight, {{10, 4}, {30, 5}}, {{10, 4}, {30, 4}}},
      {"sides of two shapes", largest, Sides::kBoth, {{10, 40}, {30, 20}}, {{30, 40}, {30, 40}}},
      {"given", given, Sides::kBoth, {{10, 40}, {99, 99}}, {{50, 30}, {50, 30}}},
      {"own", own, Sides::kBoth, {{10, 40}, {30, 20}}, {{15, 38}, {35, 18}}},
      {"own in ratio", ownLocked, Sides::kWidth, {{10, 40}, {5, 1}}, {{15, 60}, {10, 2}}},
      {"width in ratio", locked, Sides::kWidth, {{10, 5}, {20, 20}}, {{20, 10}, {20, 20}}},
      {"height in ratio", locked, Sides::kHeight, {{10, 5}, {20, 20}}, {{40, 20}, {20, 20}}},
      {"both ignore the ratio", locked, Sides::kBoth, {{10, 5}, {20, 20}}, {{20, 20}, {20, 20}}},
      {"length of a line", locked, Sides::kWidth, {{10, 0}, {20, 20}}, {{20, 0}, {20, 20}}},
      {"no thickness of a line", locked, Sides::kHeight, {{10, 0}, {20, 20}}, {{10, 0}, {20, 20}}},
  };
  for (const auto& one : cases) {
    const Sizes changed = NewSizes(one.old, one.rule, one.sides);
    for (std::size_t i = 0; i < one.old.size(); ++i) {
      EXPECT_EQ(changed[i].width, one.changed[i].width) << one.what;
      EXPECT_EQ(changed[i].height, one.changed[i].height) << one.what;
    }
  }
}

TRectDbl BoxOfShape(ToolRun& run, int index) {
  TRectDbl box;
  run.Do([&] { box = ActiveDocument().ActiveLayer().Shapes().Shape(index).Box(); });
  return box;
}

TEST(SetSize, ATypedSizeCounts) {
  ToolRun run;
  run.Tool(41);
  run.Key("Up");  // in the first number
  EXPECT_EQ(run.Get("T_PanelSetSizeSpec"), "1");
}

TEST(SetSize, StaysOpenAndKeepsTheChosenEdges) {
  ToolRun run;
  run.Do([] {
    ActiveDocument().ActiveLayer().CreateRectangle(0, 0, 10, 10);
    ActiveDocument().ActiveLayer().CreateRectangle(100, 0, 130, 20);
  });
  run.Tool(41);
  run.Press("Update size");
  EXPECT_EQ(run.Steps().size(), 2u) << "nothing is selected";

  run.Select("all");
  run.Set("Reference position", "Right");
  run.Press("Update only width");
  EXPECT_EQ(run.Steps().front(), "Zelk Set size");
  EXPECT_EQ(BoxOfShape(run, 2), (TRectDbl{-20, 10, 10, 0}));

  run.Set("T_PanelSetSizeSpec", "1");
  run.Set("Units", "cm");
  run.Set("SpecWidth", "4");
  run.Set("SpecHeight", "6");
  run.Set("Reference position", "Bottom");
  run.Press("Update size");
  EXPECT_EQ(BoxOfShape(run, 1), (TRectDbl{95, 60, 135, 0}));
  run.Undo();
  EXPECT_EQ(BoxOfShape(run, 1), (TRectDbl{100, 20, 130, 0}));

  run.Set("T_PanelSetSizeDelta", "1");
  run.Set("SpecDY", "-1");
  const std::vector<std::string> before = run.Shapes();
  run.Press("Update only height");
  EXPECT_EQ(run.Messages(), std::vector<std::string>{"error: Width and height must be above 0."});
  EXPECT_EQ(run.Shapes(), before);
}

TEST(SetSize, OutlinesBelongToTheirPictureButMachinesNeedTheirWidths) {
  ToolRun run;
  run.Do([] {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    const IVGColor red = IVGColor::Rgb(255, 0, 0);
    IVGShapeRange parts;
    for (const double width : {4.0, 0.5, 0.1, 8.0}) {
      parts.Add(layer.CreateRectangle(0, 0, 100, 50));
      parts.Shape(parts.Count()).Outline().SetWidth(width);
    }
    parts.Shape(4).SetName("zelk12");
    const IVGShape group = parts.Group();
    group.AddContour(VGSide::Outside, 0.001, VGCorner::Round, 2, red, red);
    const IVGShape step = group.Effect().Members().Shape(1);

    const auto resize = [](const IVGShape& shape, double width, double height) {
      IVGShapeRange({shape}).Select();
      SetSelectionSize({.source = SizeSource::kGiven, .given = {width, height}}, Sides::kBoth,
                       VGReferencePoint::Centre);
    };
    const auto expectWidths = [&](std::vector<double> widths, const char* what) {
      for (int i = 1; i <= parts.Count(); ++i)
        EXPECT_NEAR(parts.Shape(i).Outline().Width(), widths[i - 1], 1e-9) << what;
      EXPECT_EQ(step.Outline().Width(), 0.2) << what;
    };
    resize(group, 200, 100);
    expectWidths({4, 0.5, 0.1, 8}, "bare lines");
    parts.Shape(1).Fill().SetColor(red);
    resize(group, 400, 50);
    expectWidths({4, 0.5, 0.1, 8}, "the same area");
    resize(group, 0.4, 0.2);
    EXPECT_GT(parts.Shape(2).Outline().Width(), 0.1) << "A laser would cut it.";
    resize(group, 0.4, 0.001);
    resize(group, 800, 400);
    expectWidths({16, 2, 0.1, 8}, "made too small in between");
    resize(parts.Shape(1), 10, 10);
    expectWidths({16, 2, 0.1, 8}, "a single part");

    const struct {
      const char* what;
      IVGShape face;
      double width;
    } cases[] = {{"photo", layer.CreateRectangle(0, 0, 9, 9).ConvertToBitmap(72), 2},
                 {"plain text", layer.CreateText(0, 0, "12", "DejaVu Sans", 20), 1}};
    for (const auto& [what, face, width] : cases) {
      const IVGShape line = layer.CreateRectangle(0, 0, 100, 50);
      line.Outline().SetWidth(1);
      const IVGShape sign = IVGShapeRange({face, line}).Group();
      resize(sign, 2 * sign.Box().Width(), 2 * sign.Box().Height());
      EXPECT_NEAR(line.Outline().Width(), width, 1e-9) << what;
    }
  });
}

}  // namespace

}  // namespace cleanup
