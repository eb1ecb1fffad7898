#include "cutaids/CropMarks.h"

#include <gtest/gtest.h>

#include <sstream>

#include "desk/ToolRun.h"
#include "drawing/binding/HostTest.h"

namespace cutaids {

namespace {

using Lines = std::vector<std::string>;

// Closed paths by their boxes, open ones by their points.
std::string TextOf(const TZelkOnePath& path) {
  std::ostringstream text;
  if (path.Closed()) {
    const TRectDbl& box = path.BoundBox();
    text << '[' << box.Left << ' ' << box.Bottom << ' ' << box.Right << ' ' << box.Top << ']';
  } else {
    text << path.Segment.front().StartNode.X << ' ' << path.Segment.front().StartNode.Y;
    for (const TZelkOneSegment& line : path.Segment)
      text << ", " << line.EndNode.X << ' ' << line.EndNode.Y;
  }
  return text.str();
}

TEST(CropMarks, StandWhereEachMethodWantsThem) {
  const struct {
    CropMarkSettings settings;
    Lines lowerLeft;  // what stands below and left of the middle of the work, or at it
  } cases[] = {
      {{.method = CropMethod::kStandard, .origin = true},
       {"0 -10, 0 0, -10 0", "20 -10, 25 -5, 30 -10"}},
      {{.method = CropMethod::kRoland, .size = 3, .mostDistance = 50},
       {"-10 -20, -10 -10, -20 -10", "-20 -20, -10 -10", "[-10 -10 0 0]", "[20 -10 30 0]",
        "[-10 20 0 30]"}},
      {{.method = CropMethod::kMimaki, .size = 4, .origin = true},
       {"[-4 -4 0 0]", "[23 -4 27 -2]"}},
      {{.method = CropMethod::kMimaki, .shape = MarkShape::kCircleAdditional, .origin = true},
       {"[-10 -10 0 0]", "[20 -10 30 0]"}},
      {{.method = CropMethod::kContourCutting, .gap = -1}, {"1 11, 1 1, 11 1"}},
      {{.method = CropMethod::kFotoba},
       {"[-3.5 0 -2 50]", "[0 -3.5 50 -2]", "[-6 0 -4.5 50]", "[0 -6 50 -4.5]"}},
      {{.method = CropMethod::kPrint, .gap = 5},
       {"-5 0, -15 0", "0 -5, 0 -15", "[-20 -20 -10 -10]", "-22.5 -15, -7.5 -15",
        "-15 -22.5, -15 -7.5"}},
      {{.method = CropMethod::kVersa},
       {"[0 -22.5 12.5 -10]", "[13.5 -18.75 28.5 -13.75]", "0 -4, 0 0, 3.8637 -1.03528"}},
      {{.method = CropMethod::kSimple}, {"[-10 -10 0 0]", "-7.5 -5, -2.5 -5", "-5 -7.5, -5 -2.5"}},
  };
  for (const auto& one : cases) {
    Lines lowerLeft;
    for (const CropMarkGroup& marks : CropMarksRound({0, 50, 50, 0}, one.settings)) {
      for (const CropMark& mark : marks) {
        for (const TZelkOnePath& path : mark.curve.Path) {
          const TNodeSimple centre = path.BoundBox().Centre();
          if (centre.X <= 25 && centre.Y <= 25) lowerLeft.push_back(TextOf(path));
        }
      }
    }
    EXPECT_EQ(lowerLeft, one.lowerLeft);
  }
}

TEST(CropMarks, StandAsFarOutOnAllSides) {
  for (int method = 0; method < 8; ++method) {
    for (const double gap : {-5.0, 5.0}) {
      TRectDbl all = TRectDbl::Empty();
      for (const CropMarkGroup& marks :
           CropMarksRound({0, 60, 100, 0}, {.method = static_cast<CropMethod>(method), .gap = gap}))
        for (const CropMark& mark : marks) all.Grow(mark.curve.BoundBox());
      EXPECT_NEAR(all.Left, 100 - all.Right, 1e-9) << method;
      EXPECT_NEAR(all.Bottom, 60 - all.Top, 1e-9) << method;
    }
  }
}

TEST(CropMarks, FillLongEdges) {
  const struct {
    double width;
    std::size_t marks;
  } cases[] = {{90.00001, 4}, {240, 4 + 2 * 2}, {289.99999, 4 + 2 * 3}};
  for (const auto& one : cases) {
    const auto groups =
        CropMarksRound({0, 20, one.width, 0}, {.method = CropMethod::kMimaki, .mostDistance = 100});
    EXPECT_EQ(groups.front().size(), one.marks);
  }
}

class CropMarksTool : public testing::Test {
 protected:
  CropMarksTool() {
    HostTest::FixedFont(true);
    run.Do([] {
      HostTest::SetFileName("a.svg");
      ActiveDocument().ActiveLayer().CreateRectangle(0, 0, 100, 50);
      ActiveDocument().ActiveLayer().CreateRectangle(200, 0, 240, 40);
    });
    run.Select("all");
    run.Tool(27);
  }
  ~CropMarksTool() override { HostTest::FixedFont(false); }

  TRectDbl LabelInFront() {
    TRectDbl box;
    run.Do(
        [&] { box = ActiveDocument().ActiveLayer().Shapes().Shape(1).Members().Shape(2).Box(); });
    return box;
  }

  ToolRun run;
};

TEST_F(CropMarksTool, MarksEachShapeInOneUndoStep) {
  run.Set("Process each", "Shape");
  run.Press("OK");
  EXPECT_EQ(run.Steps().front(), "Zelk Create simple cropmarks");
  run.Do([] {
    const IVGShapeRange shapes = ActiveDocument().ActiveLayer().Shapes();
    ASSERT_EQ(shapes.Count(), 4);
    EXPECT_EQ(shapes.Shape(1).Box(), (TRectDbl{-10, 60, 110, -10}));
    EXPECT_EQ(shapes.Shape(2).Box(), (TRectDbl{190, 50, 250, -10}));
    EXPECT_EQ(shapes.Shape(1).Outline().Style().width, 0.5);
  });
  run.Undo();
  EXPECT_EQ(run.Shapes().size(), 2u);
}

TEST_F(CropMarksTool, OffersTheTimeOnceAnotherMethodIsChosen) {
  EXPECT_THROW(run.Set("Add time", "1"), StepError);
  run.Set("Method", "Roland");
  run.Set("Add time", "1");
  run.Press("OK");
}

TEST_F(CropMarksTool, WritesTheFileNameWhereNoMarksStand) {
  run.Set("Method", "Mimaki (Suma)");
  run.Set("Add filename", "1");
  run.Press("OK");
  EXPECT_NEAR(LabelInFront().Top, -1, 1e-9);
  EXPECT_NEAR(LabelInFront().Bottom, -9, 1e-9);

  run.Tool(27);
  run.Set("Add if distance bigger then", "100");
  run.Press("OK");
  EXPECT_NEAR(LabelInFront().Top, -11, 1e-9);

  run.Tool(27);
  run.Set("Method", "Standard");
  run.Set("Add time", "1");
  run.Set("Process each", "Shape");
  run.Press("OK");
  EXPECT_NEAR(LabelInFront().Width(), 80, 1e-9) << "as wide as there is room";

  run.Tool(27);
  run.Set("Origin", "1");
  run.Press("OK");
  EXPECT_LT(LabelInFront().Top, -10);
}

TEST_F(CropMarksTool, RefusesMarksThatNobodyCouldRead) {
  run.Set("Method", "Roland");
  run.Set("Gap", "-30");
  run.Press("OK");
  EXPECT_EQ(run.Messages(), Lines{"error: The gap leaves no room between the marks."});
  run.Set("Gap", "0");
  run.Set("Add if distance bigger then", "0.1");
  run.Press("OK");
  EXPECT_EQ(run.Messages(), Lines{"error: Marks would overlap. Allow a larger distance."});
  EXPECT_EQ(run.Shapes().size(), 2u);
  run.Key("Escape");
}

}  // namespace

}  // namespace cutaids
