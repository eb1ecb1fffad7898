#include "cutaids/Strips.h"

#include <gtest/gtest.h>

#include "curves/CurveText.h"
#include "desk/ToolRun.h"
#include "host/IVGDocument.h"

namespace cutaids {

namespace {

TEST(Strips, DrawsEachPattern) {
  const struct {
    StripPattern pattern;
    const char* lines;
  } cases[] = {
      {StripPattern::kSnake, "M 0 0 L 100 0 L 100 5 L 0 5 L 0 10 L 100 10"},
      {StripPattern::kGrid,
       "M 0 0 L 100 0 M 100 5 L 0 5 M 0 10 L 100 10 M 0 0 L 0 10 M 100 0 L 100 10"},
      {StripPattern::kLines, "M 0 0 L 100 0 M 100 5 L 0 5 M 0 10 L 100 10"},
  };
  for (const auto& one : cases)
    EXPECT_EQ(TextOf(StripLines({.pattern = one.pattern, .width = 100, .height = 5, .count = 2})),
              one.lines);
}

TEST(Strips, FillsAHeightWithWholeStrips) {
  EXPECT_EQ(StripsThatFit(100, 3), 33);
  EXPECT_EQ(StripsThatFit(66, 1.1), 60);
}

TEST(Strips, QuantityAndHeightFollowEachOther) {
  ToolRun run;
  run.Tool(25);
  run.Set("Method", "Simple lines");
  run.Set("Width", "100");
  run.Set("Height", "3");
  EXPECT_EQ(run.Get("LF"), "150.00");
  run.Set("Fill", "1");
  run.Set("LF", "7");
  EXPECT_EQ(run.Get("Quantity"), "2");
  run.Press("OK");
  EXPECT_EQ(run.Steps(), std::vector<std::string>{"Zelk Create lines"});
  run.Do([] {
    const IVGCurve drawn = ActiveDocument().ActiveLayer().Shapes().Shape(1).Curve();
    EXPECT_EQ(TextOf(drawn.View()), "M 0 0 L 100 0 M 100 3 L 0 3 M 0 6 L 100 6");
  });
}

TEST(Strips, RefusesToFillWithTooManyLinesOrNone) {
  ToolRun run;
  run.Tool(25);
  run.Set("Fill", "1");
  run.Set("LF", "100");
  for (const char* height : {"0.01", "200"}) {
    run.Set("Height", height);
    run.Press("OK");
    EXPECT_EQ(run.Messages(),
              std::vector<std::string>{"error: The height to fill must hold 1 to 5000 lines."});
  }
  EXPECT_TRUE(run.Steps().empty());
  run.Press("Cancel");
}

}  // namespace

}  // namespace cutaids
