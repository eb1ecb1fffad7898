#include "output/plot/Hpgl.h"

#include <gtest/gtest.h>

#include <numbers>

#include "Curves.h"

namespace output {

namespace {

// With blanks for the ends of lines.
std::string Written(const PlotRun& run) {
  std::string text = JobText(run).bytes;
  for (std::size_t at; (at = text.find("\r\n")) != std::string::npos;) text.replace(at, 2, " ");
  return text;
}

TEST(Hpgl, WritesACommandForEveryPointOrForEveryCurve) {
  PlotRun run = RunOf({Square(0, 0)});
  EXPECT_EQ(Written(run), "IN; PU0,0; PD400,0; PD400,400; PD0,400; PD0,0; PU0,0; PU; ");
  EXPECT_EQ(JobText(run).PlotCutLength, 40);
  run.PlotParameters.OneComandPerCurve = true;
  EXPECT_EQ(Written(run), "IN; ;PU0,0; PD400,0 ,400,400 ,0,400 ,0,0 ;PU0,0; ;PU; ");
}

TEST(Hpgl, LiftsTheKnifeBetweenPassesOnlyOnOpenCurves) {
  PlotRun run = RunOf({Lines({{0, 0}, {1, 0}, {0, 0}}), Lines({{2, 0}, {3, 0}})});
  run.PlotJobTransform.PassCount = 2;
  run.PlotParameters.HPGL = {.IN_ = "IN", .PU = "U", .PD = "D", .END_ = "@", .DEV = ","};
  EXPECT_EQ(Written(run),
            "IN; U0,0; D40,0; D0,0; D40,0; D0,0; U80,0; D120,0; U80,0; D120,0; U0,0; U; @ ");
}

TEST(Hpgl, CorrectsTheScaleInThePlottersAxesAndRollsOn) {
  PlotRun run = RunOf({Lines({{0, 0}, {10, 20}})});
  TParameters& parameters = run.PlotParameters;
  parameters.ScaleFactorY = 110;
  parameters.RollDown = parameters.DrawDots = true;
  parameters.RollDownValue = 30;
  EXPECT_EQ(Written(run), "IN; PU0,0; PD400,880; PU0,2200; PD0,2200; PU; ");
  parameters.RotateAxis = true;
  EXPECT_EQ(Written(run), "IN; PU0,0; PD440,800; PU1760,0; PD1760,0; PU; ");
}

TEST(Hpgl, SwivelsTheKnifeAtCorners) {
  const struct {
    double degrees, length;
    const char* fromTheCorner;
  } cases[] = {{20, 10, "PD813,550; "},
               {45, 10, "PD428,428; PD711,711; "},
               {100, 10, "PD434,419; PD420,434; PD393,439; PD323,833; "},
               {-100, 10, "PD434,380; PD420,365; PD393,360; PD323,-33; "},
               {100, 0.12, "PD392,444; "}};
  for (const auto& [degrees, length, fromTheCorner] : cases) {
    const TNodeSimple corner{10, 10};
    const TNodeSimple end =
        RotatePoint(corner, {10 + length, 10}, degrees * std::numbers::pi / 180);
    PlotRun run = RunOf({Lines({{0, 10}, corner, end})});
    run.PlotParameters.KnifeOffset = 1;
    run.PlotParameters.ChangeFirstPointAngleCombo = FirstAngle::k0;
    EXPECT_EQ(Written(run),
              std::string("IN; PU32,400; PD440,400; ") + fromTheCorner + "PU0,0; PU; ");
  }
}

TEST(Hpgl, LetsTheCutterReadCropMarksAndDoesNotCutThem) {
  PlotRun run = RunOf({Square(0, 0), Square(490, 0), Square(0, 290), Square(490, 290),
                       Lines({{0, 100}, {10, 100}})});
  run.PlotParameters.CropMark = CropMarks::kRolandGx;
  EXPECT_EQ(Written(run),
            "\033E\033%-12345X@PJL RESET\n@PJL DO CROPMARK 200,200,19596,11596,4"
            "\n@PJL ENTER LANGUAGE = CAMMGL3\n\003;IN; PU0,4000; PD400,4000; PU0,0; PU; "
            "\n\033%-12345X@PJL RESET\n@PJL ENTER LANGUAGE = RESET\n");
}

TEST(Hpgl, MovesTheCarriageInOneLine) {
  TParameters plotter = RunOf({}).PlotParameters;
  plotter.RollDownStep = 8;
  EXPECT_EQ(RollDownText(plotter, 20, true), "IN;PU0,0;PU0,320;PU0,640;PU0,800;\r\n");
  EXPECT_EQ(MoveToPointText(plotter, {1.0125, 2}), "IN;PU40,80;\r\n");
  plotter.RotateAxis = plotter.WriteEndOnRollDown = true;
  plotter.HPGL.END_ = "@";
  plotter.ScaleFactorY = 150;
  EXPECT_EQ(RollDownText(plotter, 21, false), "IN;PU1240,0;@\r\n");
  EXPECT_EQ(MediaCheckText(plotter, 10000, 20000), "IN;PU0,0;PU0,40;PU120,40;PU120,0;PU0,0;@\r\n");
  plotter.DrawDots = true;
  EXPECT_TRUE(MediaCheckText(plotter, 10000, 20000)
                  .starts_with("IN;PU0,0;PD0,0;PU0,0;PU0,40;PD0,40;PU0,40;"));
}

}  // namespace

}  // namespace output
