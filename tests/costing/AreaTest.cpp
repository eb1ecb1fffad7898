#include "costing/Area.h"

#include <gtest/gtest.h>

#include "costing/NetArea.h"
#include "desk/ToolRun.h"
#include "host/IVGDocument.h"

namespace costing {

namespace {

TZelkOneShape Ring() {
  TZelkOneShape ring;
  ring.Curve.AddPathRectangle({10, 20}, {110, 120});
  ring.Curve.AddPathRectangle({30, 40}, {50, 60});
  return ring;
}

TEST(Area, MeasuresInSixWays) {
  TZelkShapes shapes;
  shapes.AddShape(Ring());
  EXPECT_EQ(CalculateAreas(shapes), (AreaValues{9600, 10000, 400, 10000, 9600, 480}));
  EXPECT_EQ(CalculateShapeArea(Ring()), 9600);

  TZelkShapes line;
  line.AddShapeLine({0, 0}, {30, 40});
  const AreaValues open = CalculateAreas(line);
  EXPECT_EQ(open[0], 0);
  EXPECT_EQ(open[3], 1200);
  EXPECT_EQ(open[5], 0);
  EXPECT_EQ(CalculateAreas({}), AreaValues{});
}

// A fine grid tells what is left where the paths of one curve overlap, touch or cross themselves.
TEST(Area, CountsOverlappingPathsAsTheyFill) {
  const auto box = [](double left, double bottom, double right, double top) {
    return TZelkOnePath::CreatePathRectangle({left, top, right, bottom});
  };
  const TNodeSimpleArr star{{200, 0}, {500, 900}, {800, 0}, {0, 600}, {1000, 600}, {200, 0}};
  const TNodeSimpleArr hourglass{{0, 0}, {400, 400}, {0, 400}, {400, 0}, {0, 0}};
  const std::vector<std::vector<TZelkOnePath>> curves{
      {box(0, 0, 600, 600), box(500, 500, 1100, 1100)},
      {box(0, 0, 900, 900), box(50, 50, 800, 600), box(100, 300, 850, 850)},
      {box(0, 0, 900, 100), box(100, -300, 800, 600)},
      {box(0, 0, 400, 400), box(0, 100, 200, 300)},
      {PathThrough(star)},
      {PathThrough(hourglass)}};
  for (const std::vector<TZelkOnePath>& paths : curves) {
    TZelkOneShape shape;
    for (const TZelkOnePath& path : paths) shape.Curve.AddPath(path);
    const double counted = CalculateShapeArea(shape, true);
    EXPECT_NEAR(CalculateShapeArea(shape), counted, 0.01 * counted);
  }
}

TEST(Area, ConvertsToThreeDecimals) {
  const AreaValues measured{92903.04, 62.5, 0.0625, 0.5015, 0, 304.8};
  const struct {
    const char* unit;
    AreaValues shown;
  } cases[] = {
      {"mm", {92903.04, 62.5, 0.062, 0.502, 0, 304.8}},  // halves go to the even neighbour
      {"M", {0.093, 0.0000625, 0.00000006, 0.0000005, 0, 0.305}},
      {"inch", {144, 0.097, 0, 0.001, 0, 12}},
      {"dm", {9.29, 0.006, 0, 0, 0, 3.048}},
      {"cm", {929.03, 0.625, 0.001, 0.005, 0, 30.48}},
      {"feet", {1, 0.001, 0, 0, 0, 1}},
  };
  for (const auto& one : cases)
    EXPECT_EQ(ConvertAreas(measured, *FindUnit(one.unit)), one.shown) << one.unit;
}

TEST(Area, FollowsTheSelectionAndLeavesTheDrawingAlone) {
  ToolRun run;
  run.Tool(3);
  EXPECT_EQ(run.Messages(), std::vector<std::string>{"error: Select shapes."});
  EXPECT_EQ(run.Window(), "");

  run.Do([] {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    layer.CreateRectangle(0, 0, 100, 50).SetName("plate");
    layer.CreateRectangle(0, 0, 10, 10).SetName("label");
    layer.CreateRectangle(0, 0, 2, 2).SetName("dot");
  });
  run.Select("plate");
  const auto steps = run.Steps(), shapes = run.Shapes();
  run.Tool(3);
  run.Set("Units", "cm");
  EXPECT_EQ(run.Get("Object area"), "50");
  EXPECT_EQ(run.Get("Bitmap area"), "50");
  EXPECT_EQ(run.Get("Perimeter"), "30");
  EXPECT_EQ(run.Steps(), steps);
  EXPECT_EQ(run.Shapes(), shapes);

  run.Select("label");
  run.Press("Update");
  EXPECT_EQ(run.Get("Object area"), "1");
  run.Select("dot");
  run.Press("Update");
  run.Set("Units", "M");
  EXPECT_EQ(run.Get("Object area"), "0.000004");
  run.Select("none");
  run.Press("Update");
  EXPECT_EQ(run.Get("Object area"), "0");
  EXPECT_EQ(run.Messages(), std::vector<std::string>{"error: Select shapes."});
}

}  // namespace

}  // namespace costing
