#include "nesting/multiply/Multiply.h"

#include <gtest/gtest.h>

#include "bridge/WriteShapes.h"
#include "nesting/Letters.h"
#include "nesting/RandomJobs.h"
#include "nesting/Windows.h"

namespace nesting {

namespace {

using Texts = std::vector<std::string>;

// These three work in the windows' thread. Copies have the name of their source.
IVGShapeRange Named(std::string_view name) {
  IVGShapeRange shapes;
  for (const IVGShape& shape : ActiveDocument().SelectableShapes().AllShapes())
    if (shape.Name() == name && shape.Type() != VGShapeType::Group) shapes.Add(shape);
  return shapes;
}

void ExpectOnTheBlock(const TRectDbl& copies, const TRectDbl& source, const MultiplyBlock& block) {
  EXPECT_GT(copies.Left, source.Left - 0.002);
  EXPECT_GT(copies.Bottom, source.Bottom - 0.002);
  EXPECT_LT(copies.Width(), block.width + 0.002);
  EXPECT_LT(copies.Height(), block.height + 0.002);
}

void ExpectBoxesApart(const IVGShapeRange& copies, double distance) {
  for (const IVGShape& a : copies) {
    for (const IVGShape& b : copies)
      ASSERT_TRUE(a == b || !RectsOverlap(a.Box(), b.Box(), distance - 1e-6));
  }
}

TEST(Multiply, TheSimpleMethodMakesItsGrid) {
  const struct {
    const char* what;
    MultiplyBlock block;
    SimpleMultiply options;
    int copies;
    TNodeSimple extent;
  } cases[] = {
      {"an exact fill", {304, 154, true, 1, 2}, {.fixAngle = true}, 9, {304, 154}},
      {"turned holds more", {160, 210, true}, {}, 6, {150, 200}},
      {"a tie is not turned", {200, 200, true}, {}, 8, {200, 200}},
      {"a tie by the gap too", {206, 104, true, 1, 2}, {}, 4, {202, 102}},
      {"it fits only turned", {50, 100, true, 1, 2}, {}, 1, {50, 100}},
      {"fewer than a row", {1000, 0, false, 3}, {}, 3, {300, 50}},
      {"rows of 3, 3 and 1", {320, 0, false, 7}, {.fixAngle = true}, 7, {300, 150}},
      {"turned is lower", {160, 0, false, 3}, {}, 3, {150, 100}},
      {"a strip", {260, 260, true, 1, 1}, {.twoDirections = true}, 12, {252, 254}},
      {"one row gets no strip", {160, 60, true}, {.twoDirections = true}, 1, {100, 50}},
  };
  for (const auto& job : cases) {
    SCOPED_TRACE(job.what);
    ToolRun run;
    DrawBoxes(run, {{100, 50}});
    run.Do([&] {
      Progress unseen;
      MultiplyBox(job.block, job.options, unseen);
      const IVGShapeRange copies = Named("box1");
      EXPECT_EQ(copies.Count(), job.copies);
      EXPECT_LT(Distance({copies.Box().Width(), copies.Box().Height()}, job.extent), 1e-6);
      ExpectBoxesApart(copies, job.block.distance);
      EXPECT_EQ(ActiveDocument().SelectableShapes().Count(), 1);
    });
  }
}

TEST(Multiply, EveryArmOfACrossIsDrawnOnce) {
  ToolRun run;
  DrawBoxes(run, {{100, 50}});
  run.Do([] {
    Progress unseen;
    MultiplyBox({320, 0, false, 6, 4}, {.fixAngle = true, .crosses = true, .crossSize = 5}, unseen);
    double length = 0;
    for (const IVGShape& cross : Named("")) length += cross.Curve().Length();
    EXPECT_NEAR(length, 2 * 5 * (3 * 3 + 4 * 2), 1e-6);  // Each side of a cell has two arms.
    EXPECT_EQ(Named("").Box(), (TRectDbl{-2, 106, 310, -2}));
    const IVGShapeRange rows = ActiveDocument().Selection().Shape(1).Members();
    ASSERT_EQ(rows.Count(), 2);
    EXPECT_EQ(rows.Shape(1).Members().Count(), 3);
  });
}

TEST(Multiply, PreservedLayersKeepTheCopiesUngroupedAndSelected) {
  ToolRun run;
  DrawBoxes(run, {{100, 50}});
  run.Do([] {
    const IVGLayer own = ActiveDocument().ActiveLayer();
    ActiveDocument().ActivePage().EnsureLayer("Other").Activate();
    Progress unseen;
    MultiplyBox({260, 260, true, 1, 1}, {.preserveLayers = true, .twoDirections = true}, unseen);
    EXPECT_EQ(own.Shapes().Count(), 12);
    EXPECT_EQ(ActiveDocument().Selection().Count(), 12);
  });
}

TEST(Multiply, OutlinesKeepTheirDistanceAndStayOnTheBlock) {
  for (unsigned seed = 0; seed < 60; ++seed) {
    SCOPED_TRACE(seed);
    Draw draw(seed);
    ToolRun run;
    run.Do([&] {
      const IVGShape letter = *CreateShapeInDocument(Letter(
          "EHILTVXODi" [seed % 10], { 7, 3 }, 20 + draw.Below(200) / 10.0));
      letter.Rotate(draw.Of({0, 0, 30, 45, 100}));
      letter.SetName("letter");
      letter.AddToSelection();
      const TRectDbl source = letter.Box();
      const MultiplyBlock block{170, 150, true, 1, draw.Of({0.0, 0.5, 1.0, 2.9, 8.0})};
      Progress unseen;
      MultiplyShape(block, {draw.OneIn(3), true, static_cast<RowShift>(draw.Below(3))}, unseen);
      const IVGShapeRange copies = Named("letter");
      EXPECT_GE(copies.Count(), 6);
      ExpectOnTheBlock(copies.Box(), source, block);
      copies.Select();
      EXPECT_GT(LeastGap(OutlinesOfDrawing()), block.distance - 1e-6);
    });
  }
}

TEST(Multiply, TrianglesInterlockAndCirclesShiftTheirRows) {
  const auto count = [](bool circle, ComplexMultiply options) {
    ToolRun run;
    int copies = 0;
    run.Do([&] {
      TZelkOneShape shape;
      if (circle)
        shape.Curve.AddPathCircle({}, 20);
      else
        shape.Curve.AddPolyLineFromNodesArray(TNodeSimpleArr{{0, 0}, {40, 0}, {20, 40}, {0, 0}});
      CreateShapeInDocument(shape)->AddToSelection();
      Progress unseen;
      MultiplyShape({500, 500, true, 1, 0.5}, options, unseen);
      copies = Named("").Count();
    });
    return copies;
  };
  EXPECT_EQ(count(true, {.rowShift = RowShift::kNo}), 12 * 12);
  EXPECT_GT(count(true, {}), 12 * 12);
  EXPECT_GT(count(false, {}), 22 * 12);
  EXPECT_LT(count(false, {.fixAngle = true}), 18 * 12);
}

TEST(Multiply, TheComplexMethodStacksBoxesAndGoesOnToFurtherSheets) {
  for (const auto& [distance, sheets, height] : {std::tuple{0.0, 2, 200.0}, {5.0, 7, 163.0}}) {
    ToolRun run;
    DrawBoxes(run, {{100, 50}});
    run.Do([&] {
      Progress unseen;
      MultiplyShape({200, 200, false, distance > 0 ? 21 : 16, distance}, {}, unseen);
      const IVGShapeRange groups = ActiveDocument().SelectableShapes();
      ASSERT_EQ(groups.Count(), sheets);
      for (const IVGShape& group : groups) EXPECT_NEAR(group.Box().Height(), height, 1e-3);
      ExpectBoxesApart(groups, 100);
      ExpectBoxesApart(Named("box1"), distance);
    });
  }
}

TEST(Multiply, AComplexFillReachesTheTopOfTheBlockHoweverManyCopiesThatTakes) {
  const struct {
    TNodeSimpleArr outline;
    MultiplyBlock block;
  } cases[] = {{{{0, 0}, {3, 0}, {3, 3}, {0, 3}, {0, 0}}, {810, 810, true}},  // 72,900 copies
               {{{0, 0}, {150, 150}}, {1000, 1000, true, 1, 2}}};  // Dozens share one box.
  for (const auto& [outline, block] : cases) {
    ToolRun run;
    run.Do([&] {
      TZelkOneShape shape;
      shape.Curve.AddPolyLineFromNodesArray(outline);
      const IVGShape source = *CreateShapeInDocument(shape);
      source.AddToSelection();
      const double height = source.Box().Height();
      Progress unseen;
      MultiplyShape(block, {}, unseen);
      EXPECT_GT(ActiveDocument().SelectableShapes().Box().Height(),
                block.height - height - block.distance);
    });
  }
}

TEST(Multiply, RefusalsLeaveTheDrawingAndTheWindow) {
  const struct {
    TNodeSimple size;
    const char* width;
    const char* message;
  } cases[] = {{{300, 300}, "200", "error: Shapes does not fit sheet size"},
               {{3, 3}, "10000", "error: Bad parameters."},
               {{0, 30}, "200", "error: Bad parameters."}};
  for (const auto& job : cases) {
    for (const char* method : {"Simple", "Complex"}) {
      ToolRun run;
      DrawBoxes(run, {job.size});
      const Texts shapes = run.Shapes(), steps = run.Steps();
      run.Tool(7);
      run.Set("MethodCB", method);
      run.Set("emFillE", "1");
      run.Set("emMW", job.width);
      run.Set("emMH", "10000");
      run.Press("OK");
      const Texts messages = run.Messages();
      ASSERT_EQ(messages.size(), 1u) << method;
      EXPECT_TRUE(messages[0].starts_with(job.message)) << messages[0];
      run.Press("Cancel");
      EXPECT_EQ(run.Shapes(), shapes);
      EXPECT_EQ(run.Steps(), steps);
    }
  }
}

TEST(Multiply, AStoppedRunChangesNothing) {
  ToolRun run;
  DrawBoxes(run, {{100, 50}});
  const Texts shapes = run.Shapes();
  run.Do([] {
    const auto halfWay = [](int percent) { return percent < 50; };
    Progress first(halfWay), second(halfWay);
    MultiplyBox({.fill = true}, {}, first);
    MultiplyShape({.fill = true}, {}, second);
  });
  EXPECT_EQ(run.Shapes(), shapes);
}

}  // namespace

}  // namespace nesting
