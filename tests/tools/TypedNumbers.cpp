// Whoever types a number beside an unticked box or another choice means it.
#include <gtest/gtest.h>

#include <QWidget>

#include "Examples.h"
#include "desk/FrontWindow.h"
#include "desk/ToolRun.h"

namespace {

TEST(TypedNumbers, TickTheirBoxes) {
  const struct {
    int tool;
    const char *number, *box;
  } cases[] = {{53, "SBSlidingLidHoleSize", "SBSlidingLid"},  {53, "FLockSize", "FLockAdd"},
               {53, "FCompensateToolD", "FCompansate"},       {37, "BBCY", "BBUC"},
               {32, "M1EdgeMaxLength", "M1UseEdgeMaxLength"}, {32, "M1ToolMillingD", "M1UseToolsD"},
               {24, "PassAngleRight", "PassAngleRightCB"}};
  for (const auto& [tool, number, box] : cases) {
    ToolRun run;
    run.Open(Example("shop-sign.svg"));
    run.Select("panel");
    run.Tool(tool);
    run.Do([&] { FrontWindow()->findChild<QWidget*>(number)->setFocus(); });
    EXPECT_EQ(run.Get(box), "0");
    run.Key("Up");
    EXPECT_EQ(run.Get(box), "1") << box;
    run.CloseWindows();
  }
}

}  // namespace
