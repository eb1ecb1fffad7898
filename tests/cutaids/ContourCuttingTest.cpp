#include "cutaids/ContourCutting.h"

#include <gtest/gtest.h>

#include <random>

#include "desk/Steps.h"
#include "desk/ToolRun.h"
#include "host/IVGDocument.h"

namespace cutaids {

namespace {

IVGShape Sticker(double width) {
  const IVGShape image =
      ActiveDocument().ActiveLayer().CreateEllipse(0.1 + width / 2, 15, width / 2, 10);
  image.SetName("image");
  return image;
}

// The boxes of a block's shapes of one kind, measured from the corner of its marks.
std::vector<TRectDbl> BoxesIn(const IVGShape& block, std::string_view name) {
  std::vector<TRectDbl> boxes;
  const TRectDbl marks = block.Members().Shape(1).Box();
  for (const IVGShape& shape : block.Members().AllShapes()) {
    const TRectDbl box = shape.Box();
    if (shape.Name() != name) continue;
    boxes.push_back({box.Left - marks.Left, box.Top - marks.Bottom, box.Right - marks.Left,
                     box.Bottom - marks.Bottom});
  }
  return boxes;
}

TEST(ContourCutting, PrintAndCutCoincideByTheirMarksInEveryBlock) {
  ToolRun run;
  for (int method = 0; method < 8; ++method) {
    run.Do([&] {
      const IVGLayer layer = ActiveDocument().ActiveLayer();
      if (layer.Shapes().Count() > 0) layer.Shapes().Delete();
      TContourCuttingJob job{.ImageShape = Sticker(30),
                             .ContourShape = layer.CreateRectangle(0.1, 25, 30.1, 5),
                             .BlockWidth = 130,
                             .BlockHeight = 65,
                             .CopyCount = 27,
                             .Marks = {.method = static_cast<CropMethod>(method)}};
      job.ContourShape.SetName("contour");
      Progress unseen;
      LayoutContourCutting(job, unseen);

      std::vector<std::vector<TRectDbl>> printed, cut;
      TRectDbl count, print;
      for (const IVGShape& block : layer.Shapes()) {
        if (block.Type() == VGShapeType::Curve) {
          count = block.Box();
        } else if (const auto images = BoxesIn(block, "image"); !images.empty()) {
          printed.push_back(images);
          print = block.Box();
        } else {
          cut.push_back(BoxesIn(block, "contour"));
        }
      }
      ASSERT_EQ(printed.size(), 2u);
      EXPECT_EQ(printed[0].size(), 3u);
      EXPECT_EQ(printed[1].size(), 12u);
      EXPECT_LT(
          Distance({count.Left, count.Bottom}, {print.Left, print.Bottom + 1.5 * print.Height()}),
          1e-9);
      for (std::size_t block = 0; block < 2; ++block) {
        ASSERT_EQ(cut.at(block).size(), printed[block].size());
        for (std::size_t i = 0; i < cut[block].size(); ++i) {
          EXPECT_LT(Distance(cut[block][i].Centre(), printed[block][i].Centre()), 1e-9) << method;
        }
      }
    });
  }
}

TEST(ContourCutting, BlocksOfAnySizeStandClearOfEachOther) {
  ToolRun run;
  std::minstd_rand random(3);
  const auto upTo = [&](int most) { return static_cast<int>(random() % most) + 1; };
  for (int i = 0; i < 40; ++i) {
    run.Do([&] {
      Progress unseen;
      LayoutContourCutting({.ImageShape = Sticker(upTo(60)),
                            .ContourShape = {},
                            .UseCells = true,
                            .Columns = upTo(4),
                            .Rows = upTo(3),
                            .CopyCount = upTo(30),
                            .CopyGap = upTo(6) - 1.0,
                            .Marks = {.method = static_cast<CropMethod>(i % 8)}},
                           unseen);
      const IVGShapeRange blocks = ActiveDocument().ActiveLayer().Shapes();
      for (const IVGShape& block : blocks) {
        for (const IVGShape& other : blocks)
          EXPECT_TRUE(block == other || !RectsOverlap(block.Box(), other.Box(), 3)) << i;
      }
      blocks.Delete();
    });
  }
}

TEST(ContourCutting, RoundingLosesNoColumnAndTouchingCopiesShareTheirCuts) {
  ToolRun run;
  const struct {
    double width, gap, block;
    bool cells;
    std::size_t columns;
  } cases[] = {{21.4, 0, 0, true, 3},
               {21.2, 0, 63.6, false, 3},
               {20, 3.3, 43.3, false, 2},
               {20.00001, 0, 60, false, 3}};
  for (const auto& one : cases) {
    run.Do([&] {
      Progress unseen;
      LayoutContourCutting({.ImageShape = Sticker(one.width),
                            .ContourShape = {},
                            .BlockWidth = one.block,
                            .BlockHeight = 50,
                            .UseCells = one.cells,
                            .Columns = 3,
                            .Rows = 2,
                            .FillBlock = true,
                            .CopyGap = one.gap,
                            .Marks = {}},
                           unseen);
      const IVGShapeRange blocks = ActiveDocument().ActiveLayer().Shapes();
      EXPECT_EQ(BoxesIn(blocks.Shape(1), "image").size() + BoxesIn(blocks.Shape(2), "image").size(),
                2 * one.columns);
      const IVGShape cuts = ActiveDocument().Selection().Shape(1).Members().Shape(2);
      EXPECT_EQ(one.gap == 0 ? cuts.Curve().SubPaths().Count() : cuts.Members().Count(),
                one.gap == 0 ? 3 + 4 : 4);
      blocks.Delete();
    });
  }
}

TEST(ContourCutting, TheWindowNeedsItsShapesAndUndoesOnlyItsOwnRun) {
  ToolRun run;
  run.Do([] { Sticker(60); });
  PerformSteps(
      run,
      "--tool 33 --press Apply --select image --press ButtonImageAssign --press "
      "ButtonContourAssign "
      "--press Apply --undo 2 --press ButtonImageAssign --set VBlockWidth=50 --press Apply");
  EXPECT_EQ(run.Messages(),
            (std::vector<std::string>{"error: Assign shapes first.", "error: Assign shapes first.",
                                      "error: Cannot put any object in specified block."}));
  const std::vector<std::string> assigned = run.Shapes();
  PerformSteps(run, "--set VBlockWidth=500 --press Apply --press Undo --press Undo");
  EXPECT_EQ(run.Shapes(), assigned);
  run.Press("Apply");
  run.Do([] { Sticker(5); });
  const std::vector<std::string> edited = run.Shapes();
  run.Press("Undo");
  EXPECT_EQ(run.Shapes(), edited);
}

TEST(ContourCutting, AnotherApplyReplacesTheSheetAlsoInAChangedDrawing) {
  ToolRun run;
  run.Do([] {
    Sticker(30);
    ActiveDocument().ActiveLayer().CreateEllipse(20, 15, 18, 12).SetName("contour");
  });
  const auto count = [&](const char* copies) {
    run.Set("VBlockCopyCount", copies);
    run.Press("Apply");
    int printed = 0, cut = 0;
    run.Do([&] {
      for (const IVGShape& shape : ActiveDocument().ActiveLayer().Shapes().AllShapes()) {
        printed += shape.Name() == "image";
        cut += shape.Name() == "contour";
      }
    });
    EXPECT_EQ(printed, cut);
    return printed;
  };
  PerformSteps(run,
               "--tool 33 --select image --press ButtonImageAssign --select contour "
               "--press ButtonContourAssign");
  EXPECT_EQ(count("6"), 6);
  EXPECT_EQ(count("4"), 4);
  run.Do([] { ActiveDocument().ActiveLayer().Shapes().Move(7, 3); });
  EXPECT_EQ(count("5"), 5);
  run.Press("Undo");
  EXPECT_EQ(count("3"), 3);
  EXPECT_TRUE(run.Messages().empty());
  // The contours would no longer fit what is printed.
  run.Do([] { ActiveDocument().ActiveLayer().Shapes().Shape(1).Scale(-1, 1); });
  count("2");
  EXPECT_EQ(run.Messages(), std::vector<std::string>{"error: Assign shapes first."});
}

}  // namespace

}  // namespace cutaids
