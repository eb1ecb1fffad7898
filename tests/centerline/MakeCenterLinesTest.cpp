// The centre-line tool as a person uses it.
#include "centerline/MakeCenterLines.h"

#include <gtest/gtest.h>

#include "desk/ToolRun.h"
#include "drawing/binding/HostTest.h"
#include "host/IVGDocument.h"

namespace centerline {

namespace {

using Texts = std::vector<std::string>;

// An open line, which has no centre line, and the letters.
void DrawAndSelect(ToolRun& run, std::string_view letters) {
  run.Do([&] {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    layer.CreateLine(0, 0, 100, 50);
    double x = 0;
    for (const char letter : letters)
      layer.CreateText(x += 150, 0, {&letter, 1}, "DejaVu Sans", 400);
  });
  run.Select("all");
}

TEST(MakeCenterLines, AddsAndSelectsOneCurveForEachShapeThatHasALine) {
  ToolRun run;
  DrawAndSelect(run, "OT");
  const Texts before = run.Shapes();
  run.Tool(14);
  EXPECT_EQ(run.Messages(), Texts{});
  EXPECT_EQ(run.Steps().front(), "Zelk Make center line");
  EXPECT_EQ(run.Shapes().size(), 5);
  run.Do([] {
    const IVGShapeRange lines = ActiveDocument().Selection();
    ASSERT_EQ(lines.Count(), 2);
    for (const IVGShape& line : lines) {
      const bool ofO = line.Box().Left < 300;
      EXPECT_EQ(line.Curve().View().paths.size(), ofO ? 1 : 2);
      EXPECT_EQ(line.Curve().View().paths.front().closed, ofO);
    }
  });
  run.Undo();
  EXPECT_EQ(run.Shapes(), before);
}

TEST(MakeCenterLines, GivesDotsAShortLineWhereTheyBelongToLetters) {
  ToolRun run;
  run.Do([] {
    double x = -200;
    const auto text = [&](std::string_view letters) {
      return ActiveDocument().ActiveLayer().CreateText(x += 200, 0, letters, "DejaVu Sans", 400);
    };
    const auto curves = [&](std::string_view letters) {
      const IVGShape shape = text(letters);
      shape.ConvertToCurves();
      return shape;
    };
    text("ö"), curves("ö"), text(".."), curves("..");
    IVGShapeRange({curves("1"), curves("..")}).Group();
    const IVGShape word = text("i   i"), disc = curves("•");
    disc.Move(-120, 0);  // into the gap, where it may be a hole or a heart
    IVGShapeRange({word, disc}).Group();
    text("•").Rotate(12);
  });
  run.Select("all");
  run.Do([] { HostTest::SetUserSettings(VGUnit::Inch, VGReferencePoint::Centre); });
  run.Tool(14);
  run.Do([] {
    HostTest::SetUserSettings(VGUnit::Millimetre, VGReferencePoint::Centre);
    std::vector<int> dots(9);
    for (const IVGShape& line : ActiveDocument().Selection()) {
      for (const CurvePath& path : line.Curve().View().paths) {
        const double length = path.nodes.back().position.X - path.nodes.front().position.X;
        const bool canBeSeen = length > 3 && length < 15 && path.nodes.size() == 2;
        dots[static_cast<std::size_t>(path.nodes.front().position.X / 200)] += canBeSeen ? 1 : 0;
      }
    }
    EXPECT_EQ(dots, (std::vector{2, 2, 2, 0, 0, 2, 2, 0, 1}));
  });
}

TEST(MakeCenterLines, TellsWhyItDrawsNothing) {
  ToolRun run;
  run.Tool(14);
  EXPECT_EQ(run.Messages(), Texts{"error: Select shapes."});

  DrawAndSelect(run, "");
  const Texts before = run.Shapes(), steps = run.Steps();
  run.Tool(14);
  EXPECT_EQ(
      run.Messages(),
      Texts{"error: No center line found. Select closed shapes with strokes, such as letters."});
  EXPECT_EQ(run.Shapes(), before);
  EXPECT_EQ(run.Steps(), steps);
}

TEST(MakeCenterLines, LeavesNothingWhenStopped) {
  ToolRun run;
  DrawAndSelect(run, "OT");
  const Texts before = run.Shapes(), steps = run.Steps();
  run.Do([] {
    Progress stopping([](int) { return false; });
    MakeCenterLines(stopping);
  });
  EXPECT_EQ(run.Shapes(), before);
  EXPECT_EQ(run.Steps(), steps);
}

}  // namespace

}  // namespace centerline
