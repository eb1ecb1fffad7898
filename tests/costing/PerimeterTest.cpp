#include <gtest/gtest.h>

#include <QApplication>
#include <algorithm>

#include "desk/ToolRun.h"
#include "host/IVGDocument.h"

namespace costing {

namespace {

TEST(Perimeter, PricesTheLengthAsItIsShown) {
  ToolRun run;
  run.Do([] {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    layer.CreateRectangle(0, 0, 100, 50).SetName("plate");
    layer.CreateLine(0, 0, 1234.6, 0).SetName("line");
  });
  run.Select("plate");
  run.Tool(2);
  EXPECT_EQ(run.Messages(),
            std::vector<std::string>{"warning: Selection was converted to curves!"});
  EXPECT_EQ(run.Steps().front(), "Zelk Convert to curves");
  const auto steps = run.Steps();

  const struct {
    const char *shapes, *unit, *price, *length, *cost;
  } cases[] = {
      {"plate", "mm", "0.5", "300", "150.00"}, {"plate", "M", "10", "0.300", "3.00"},
      {"line", "mm", "1", "1235", "1235.00"},  {"line", "mm.mm", "1", "1234.60", "1234.60"},
      {"line", "CM", "2", "123.46", "246.92"}, {"line", "inch", "1", "48.61", "48.61"},
      {"none", "inch", "1", "0.00", "0.00"},
  };
  for (const auto& one : cases) {
    run.Select(one.shapes);
    run.Press("Update");
    run.Set("Units", one.unit);
    run.Set("Price", one.price);
    EXPECT_EQ(run.Get("Perimeter"), one.length) << one.unit;
    EXPECT_EQ(run.Get("Cost"), one.cost) << one.unit;
  }
  EXPECT_EQ(run.Messages(), std::vector<std::string>{"error: Select shapes."});
  EXPECT_EQ(run.Steps(), steps);

  run.Select("plate,line");
  run.Press("Update");
  run.Set("Price", "2");
  run.Key("Return");  // presses nothing
  run.Press("More");
  EXPECT_EQ(run.Get("Perimeter"), "60.42");
  EXPECT_EQ(run.Get("Path count"), "2");

  run.Select("plate");
  run.Tool(2);  // once more: the old figures don't stay beside the new ones
  EXPECT_EQ(run.Get("Perimeter"), "11.81");
  EXPECT_EQ(run.Get("Price"), "2.00");
  run.Do([] {
    EXPECT_EQ(std::ranges::count_if(QApplication::topLevelWidgets(), &QWidget::isVisible), 1);
  });
}

}  // namespace

}  // namespace costing
