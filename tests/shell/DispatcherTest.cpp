// Tools of our own, started by number and from the toolbar. (The plug-in's own tools stand in the
// library; here the shell is part of the program.)
#include <gtest/gtest.h>

#include <QMenu>
#include <QScreen>
#include <QToolButton>

#include "base/IniFile.h"
#include "base/Paths.h"
#include "base/ToolNames.h"
#include "desk/ToolRun.h"
#include "drawing/binding/HostTest.h"
#include "shell/Tools.h"
#include "ui/Form.h"
#include "ui/Settings.h"

// With C linkage the linker compares names only, so these parameters must be kept equal to those
// of the definitions by hand.
extern "C" void ZelkLauncher(int tool);
extern "C" void ZelkLauncherPro(int tool, int subIndex);

namespace {

// Tools are plain functions without a place for a test's data, so they note their calls here. The
// fixture empties the list before each test.
std::vector<std::string> calls;

void Area(int subIndex) { calls.push_back("area " + std::to_string(subIndex)); }
void Volume(int subIndex) { calls.push_back("volume " + std::to_string(subIndex)); }
void Effects(int subIndex) { calls.push_back("effects " + std::to_string(subIndex)); }
void Eyelets2021(int) { calls.push_back("new eyelets"); }
void Eyelets(int) { calls.push_back("old eyelets"); }
void Fail(int) { throw std::invalid_argument("abc"); }
void FailOddly(int) { throw 1; }

// Nothing names this list again: constructing it is what makes the tools known to the launcher.
// Where an entry has two functions, the first is the new generation and the second the old one.
const ToolList tools{{3, Area},  {55, Volume},   {31, Effects}, {37, Eyelets2021, Eyelets},
                     {57, Fail}, {56, FailOddly}};

class DispatcherTest : public testing::Test {
 protected:
  DispatcherTest() { calls.clear(); }
  void Launch(int tool, int subIndex = -1) {
    run.Do([=] { ZelkLauncherPro(tool, subIndex); });
  }

  ToolRun run;
};

using Lines = std::vector<std::string>;

TEST_F(DispatcherTest, StartsToolsByTheLowBitsOfTheirNumber) {
  run.Do([] { ZelkLauncher(3); });
  Launch(31, 9);
  // 287 is 31 with a higher bit set, so it starts the same tool. The 61 below is in no entry:
  // nothing is called, yet it becomes the current tool.
  Launch(256 + 31, 5);
  Launch(61);
  EXPECT_EQ(calls, (Lines{"area -1", "effects 9", "effects 5"}));
  EXPECT_EQ(CurrentTool, 61);
  EXPECT_EQ(run.Window(), "");
  for (const char* folder : {"C:/Zelk/ini", "C:/Zelk/Zelk/ini", "C:/Zelk/temp"})
    EXPECT_TRUE(std::filesystem::is_directory(ProductPath(folder))) << folder;
}

TEST_F(DispatcherTest, TheFunctionsSetChoosesTheGeneration) {
  // Going back to 7 at the end shows that the setting is read at each start and not kept from the
  // first.
  for (const int set : {7, 6, 7}) {
    IniWriteInteger(CommonSettings, "Main", "FunctionsSet", set);
    Launch(37);
  }
  Launch(3);
  EXPECT_EQ(calls, (Lines{"new eyelets", "old eyelets", "new eyelets", "area -1"}));
}

TEST_F(DispatcherTest, WarnsWhereAScaledDrawingMisleads) {
  run.Do([] { HostTest::SetScale(10); });
  const struct {
    int tool, subIndex;
    bool warns;
  } cases[] = {{3, -1, true}, {31, 9, false}, {28, -1, false}, {101, -1, false}};
  for (const auto& one : cases) {
    Launch(one.tool, one.subIndex);
    // Messages hands over what has come since it was last asked, so a warning from one case is not
    // counted in the next.
    EXPECT_EQ(run.Messages().size(), one.warns ? 1u : 0u) << one.tool;
  }
  EXPECT_EQ(calls, (Lines{"area -1", "effects 9"}));
}

TEST_F(DispatcherTest, TellsWhichToolFailed) {
  Launch(57);
  EXPECT_EQ(run.Messages(), Lines{"error: Function error: 57\rinvalid_argument(abc)"});
  EXPECT_EQ(run.Window(), "");
  // This tool throws an int, which carries no text to show; the toolbar opens instead of a message
  // with the tool's name.
  Launch(56);
  EXPECT_EQ(run.Window(), "Zelk") << "the toolbar";
}

TEST_F(DispatcherTest, ToolbarButtonsRememberTheToolChosenLast) {
  Launch(-1);
  run.Press("Volume calculator");
  run.Press("ToolButton3");
  run.Press("Shadow floor");
  run.Press("ToolButton5");
  // A button repeats the tool that was last chosen from its menu, but not the sub-index: Shadow
  // floor starts effects with 2, its button then with -1.
  EXPECT_EQ(calls, (Lines{"volume -1", "volume -1", "effects 2", "effects -1"}));
}

TEST_F(DispatcherTest, TheKeyboardReachesTheMenusOfTheToolbar) {
  Launch(-1);
  for (const char* key : {"Tab", "Tab", "Down", "Down", "Down", "Return"}) run.Key(key);
  EXPECT_EQ(calls, Lines{"area -1"});
}

TEST_F(DispatcherTest, OnASmallScreenAListOpensBesideItsButton) {
  Launch(-1);
  const auto coversButton = [&](QPoint toolbar) {
    QToolButton* button = nullptr;
    run.Do([&] {
      QApplication::activeWindow()->move(toolbar);
      button = QApplication::activeWindow()->findChild<QToolButton*>("ToolButton6");
      button->showMenu();
    });
    // Starts as true, so the test also fails if the list is never looked at.
    bool covers = true;
    run.Do([&] {
      const QRect list = button->menu()->geometry();
      EXPECT_TRUE(button->screen()->geometry().contains(list));
      covers = list.contains(button->mapToGlobal(button->rect().center()));
    });
    run.Key("Escape");
    return covers;
  };
  EXPECT_FALSE(coversButton({480, 350}));
  EXPECT_FALSE(coversButton({-240, 350})) << "at the left edge";
}

TEST_F(DispatcherTest, ToolbarOpensOnceAndWhereItWasClosed) {
  QPoint place;
  const auto look = [&] { run.Do([&] { place = QApplication::activeWindow()->pos(); }); };
  const auto move = [&](int x) { run.Do([=] { QApplication::activeWindow()->move(x, 70); }); };
  Launch(-5);
  run.Do([] { EXPECT_EQ(QApplication::activeWindow()->size(), QSize(400, 40)); });
  look();
  const QPoint middle = place;
  move(30);
  Launch(-1);
  look();
  EXPECT_EQ(place, QPoint(30, 70));
  // The toolbar is 400 wide and would reach to 1700. A place that is partly off the screen is not
  // used again, so it opens in the middle next time.
  move(1300);  // partly outside
  run.Key("Escape");
  EXPECT_EQ(run.Window(), "") << "there is no second one";
  Launch(-1);
  look();
  EXPECT_EQ(place, middle);
}

}  // namespace
