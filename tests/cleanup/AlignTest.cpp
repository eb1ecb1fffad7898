#include "cleanup/CleanupTest.h"

namespace cleanup {

namespace {

using Align = CleanupTest;

TEST_F(Align, MovesTheShapeSelectedFirst) {
  DrawRectangle("moved", 500, 500, 510, 504);
  Perform("--tool 39 --set PageControl1=Align --press T_PanelSB1");
  EXPECT_EQ(run.Messages(), Texts{"error: Select two shapes."});
  DrawRectangle("fixed", 0, 0, 100, 60);
  const std::pair<int, TNodeSimple> centres[] = {
      {1, {-5, 62}}, {3, {50, 62}}, {7, {5, 58}},    {13, {50, 30}}, {19, {95, 2}}, {25, {105, -2}},
      {26, {0, 60}}, {29, {0, 30}}, {30, {100, 30}}, {32, {50, 0}},  {33, {100, 0}}};
  for (const auto& [tag, centre] : centres) {
    run.Press("T_PanelSB" + std::to_string(tag));
    ExpectNear(Box("moved").Centre(), centre);
  }
}

TEST_F(Align, Distributes) {
  const struct {
    const char* steps;
    TNodeSimple a, b, c;  // the lower left corners
    std::size_t messages = 0;
  } cases[] = {
      {"--set Distance=5 --press T_PanelDistrBH", {0, 50}, {15, 0}, {40, 20}},
      {"--press T_PanelDistrBV", {0, 30}, {100, 0}, {200, 15}},
      {"--set T_PanelDistrOutline=1 --press T_PanelDistrBH", {1, 50}, {18, 0}, {45, 20}},
      {"--set T_PanelDistrOutline=0 --set T_PanelDistrLengthEnabled=1 --set T_PanelDistrLength=100 "
       "--press T_PanelDistrBH",
       {0, 50},
       {30, 0},
       {70, 20}},
      {"--set T_PanelDistrLength=40 --press T_PanelDistrBH", {0, 50}, {0, 0}, {10, 20}, 1},
      {"--set T_PanelDistrLength=60 --set T_PanelDistrOrderSelection=1 --press T_PanelDistrBH",
       {50, 50},
       {30, 0},
       {0, 20}}};
  DrawRectangle("a", 0, 50, 10, 60);
  DrawRectangle("b", 100, 0, 120, 10);
  DrawRectangle("c", 200, 20, 230, 30);
  for (const char* name : {"a", "b", "c"})
    With(name, [](IVGShape shape) { shape.Outline().SetWidth(2); });
  run.Tool(39);
  for (const auto& [steps, a, b, c, messages] : cases) {
    SCOPED_TRACE(steps);
    Perform(steps);
    for (const auto& [name, corner] : {std::pair("a", a), {"b", b}, {"c", c}})
      ExpectNear(TNodeSimple{Box(name).Left, Box(name).Bottom}, corner);
    EXPECT_EQ(run.Messages().size(), messages);
    run.Undo();
  }
}

}  // namespace

}  // namespace cleanup
