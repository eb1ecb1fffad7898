// Whoever types a number beside an unticked box or another choice means it.
#include <gtest/gtest.h>

#include <QWidget>
#include <map>
#include <string>
#include <utility>
#include <vector>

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

// From this control on: a line break stands for Tab, > for Shift+Tab, < for Backspace.
void Type(ToolRun& run, const char* first, std::string_view keys) {
  const std::map<char, const char*> names{
      {'\n', "Tab"}, {'>', "Shift+Tab"}, {'<', "Backspace"}, {' ', "Space"}, {'.', "Period"}};
  run.Do([&] { FrontWindow()->findChild<QWidget*>(first)->setFocus(); });
  for (const char key : keys) {
    const auto name = names.find(key);
    run.Key(name == names.end() ? std::string(1, key) : name->second);
  }
}

TEST(TypedNumbers, LandWhereTabStopsWithoutThemAndZeroChoosesNothing) {
  const struct {
    const char* selection;
    int tool;
    const char *first, *keys;
    std::vector<std::pair<const char*, const char*>> expected;
  } cases[] = {{"panel",
                7,
                "emMW",
                "1000\n\n600\n3\n5\n",
                {{"emFillE", "0"}, {"emCC", "3"}, {"emDist", "5.00"}}},
               {"panel", 7, "emMW", "1000\n \n600\n5\n", {{"emFillE", "1"}, {"emDist", "5.00"}}},
               {"panel", 7, "emCC", "3\n5>>700\n", {{"emFillE", "0"}}},
               {"panel", 41, "SpecWidth", "50\n40\n0\n0\n", {{"T_PanelSetSizeSpec", "1"}}},
               {"panel", 53, "FCompensateToolD", "0\n", {{"FCompansate", "0"}}},
               {"panel", 53, "FCompensateToolD", "0.5<<", {{"FCompansate", "0"}}},
               {"panel",
                53,
                "FCompensateToolD",
                "3\n\n\n0\n\n0.2\n",
                {{"FCompansate", "1"}, {"FLockSize", "0.20"}}},
               {"panel",
                53,
                "FCompensateToolD",
                "3\n\n\n0.1\n",
                {{"FCompansate", "1"}, {"FCompensateLaser", "0"}}},
               {"panel",
                53,
                "FCompensateToolD",
                "3\n>0\n\n\n0.1\n",
                {{"FCompansate", "0"}, {"FCompensateLaser", "1"}}},
               {"panel", 24, "PassAngleLeft", "90\n", {{"PassAngleLeftCB", "0"}}},
               {"panel", 24, "PV", "0\n", {{"PT", "0.00"}}},
               {"panel", 38, "StrokesLeft", "5\n", {{"RemoveInters", "0"}}},
               {"all", 38, "StrokesLeft", "5\n", {{"RemoveInters", "1"}}}};
  for (const auto& [selection, tool, first, keys, expected] : cases) {
    ToolRun run;
    run.Open(Example("shop-sign.svg"));
    run.Select(selection);
    run.Tool(tool);
    Type(run, first, keys);
    for (const auto& [control, value] : expected)
      EXPECT_EQ(run.Get(control), value) << control << " after " << keys;
    run.CloseWindows();
  }
}

TEST(TypedNumbers, ChooseForTheNextWindowOnlyWhatWasMeant) {
  ToolRun run;
  run.Open(Example("stickers.svg"));
  run.Select("cut-24");
  run.Tool(7);
  Type(run, "emMH", "600\n");
  run.Press("OK");
  run.Tool(7);
  EXPECT_EQ(run.Get("emFillE"), "1");
  Type(run, "emMH", "600\n3\n");
  EXPECT_EQ(run.Get("emCC"), "3");
  run.Press("Cancel");
  run.Tool(7);
  run.Set("emCC", run.Get("emCC"));
  EXPECT_EQ(run.Get("emFillE"), "0") << "A step means its count.";
  run.Press("Cancel");
  run.Tool(38);
  Type(run, "StrokesLeft", "5\n");
  run.Press("OK");
  run.Tool(38);
  Type(run, "RemoveInters", "\n7\n");
  EXPECT_EQ(run.Get("StrokesLeft"), "7.00") << "Tab passes over Strokes as in the first window.";
  run.Press("OK");
  run.Select("all");
  run.Tool(38);
  EXPECT_EQ(run.Get("RemoveInters"), "1") << "It was unticked for one shape.";
  run.Set("RemoveInters", "0");
  run.Press("OK");
  run.Tool(38);
  EXPECT_EQ(run.Get("RemoveInters"), "0") << "It was unticked for several.";
  run.CloseWindows();
}

}  // namespace
