// Every tool's window on the screen of a small laptop, which is that of all runs without a display.
#include <gtest/gtest.h>

#include <QComboBox>

#include "Examples.h"
#include "desk/FrontWindow.h"
#include "desk/Steps.h"
#include "desk/ToolRun.h"
#include "ui/Settings.h"

namespace {

std::vector<std::string> WaysToWindows() {
  std::vector<std::string> ways = {"--tool 1 --press ButtonPrinterParameters",
                                   "--tool 4 --press SpeedButton1",
                                   "--tool 6 --press Button1",
                                   "--tool 11 --press Button1",
                                   "--tool 11 --press ButtonToggleForm",
                                   "--tool 24 --press Button1",
                                   "--tool 36 --press Manual",
                                   "--tool 50 --press ButtonResizeForm",
                                   "--tool 50 --press ButtonEditBase"};
  for (int tool = 0; tool <= 60; ++tool) ways.push_back("--tool " + std::to_string(tool));
  for (int effect = 1; effect <= 11; ++effect)
    ways.push_back("--tool 31:" + std::to_string(effect));
  for (const int command : {8, 20, 22, 29, 31, 32, 33, 34, 35, 36, 37})
    ways.push_back("--tool 43:" + std::to_string(command));
  for (const int older : {0, 32, 37})
    ways.push_back("--tool 8 --set FunctionsSetCB=Zelk6 --press OK --tool " +
                   std::to_string(older));
  return ways;
}

std::string FaultsOf(const QWidget& window) {
  std::string faults;
  if (window.width() > 1366) faults += "too wide; ";
  if (window.height() > 768) faults += "too high; ";
  // A window can also be made to fit by squeezing its rows.
  for (const QComboBox* list : window.findChildren<QComboBox*>()) {
    if (list->isVisible() && list->height() < list->minimumSizeHint().height())
      faults += list->objectName().toStdString() + " is squeezed; ";
  }
  return faults;
}

TEST(SmallScreen, HoldsEveryWindowAtTheSmallestAndTheLargestScale) {
  for (const int percent : {100, 200}) {
    for (const std::string& way : WaysToWindows()) {
      SCOPED_TRACE(way + " at " + std::to_string(percent) + " percent");
      ToolRun run;
      run.Do([=] { SetScaleFactor(percent); });
      run.Open(Example("letters-to-cut.svg"));
      run.Select("E,O");
      PerformSteps(run, way);
      std::string faults;
      run.Do([&] {
        if (const QWidget* window = FrontWindow()) faults = FaultsOf(*window);  // some have none
      });
      EXPECT_EQ(faults, "");
      run.CloseWindows();
    }
  }
}

}  // namespace
