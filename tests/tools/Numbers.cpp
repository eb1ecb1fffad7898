// The numbers by which the toolbar and the users' macros start tools.
#include <gtest/gtest.h>

#include "Examples.h"
#include "base/IniFile.h"
#include "desk/ToolRun.h"
#include "ui/Form.h"
#include "ui/Settings.h"

namespace {

// A tool that has started opens a window, says something or changes the drawing. Some do so only
// when shapes are selected, and some only when none are.
bool Answers(ToolRun& run, int tool, int subIndex) {
  bool answered = false;
  for (const char* selection : {"none", "E,R,O"}) {
    run.Open(Example("letters-to-cut.svg"));
    run.Select(selection);
    run.Tool(tool, subIndex);
    const std::vector<std::string> messages = run.Messages();
    for (const std::string& message : messages)
      EXPECT_FALSE(message.starts_with("error: Function error")) << message;
    answered = answered || !run.Window().empty() || !messages.empty() || !run.Steps().empty();
    run.CloseWindows();
  }
  return answered;
}

TEST(ToolNumbers, EachStartsItsToolInBothGenerations) {
  for (const int functionsSet : {7, 6}) {
    ToolRun run;
    IniWriteInteger(CommonSettings, "Main", "FunctionsSet", functionsSet);
    for (int tool = 0; tool <= 60; ++tool)
      EXPECT_TRUE(Answers(run, tool, -1)) << tool << " in set " << functionsSet;
  }
}

// Returns false when the window in front offers no such unit.
bool StoreUnit(ToolRun& run, int item) {
  bool stored = false;
  run.Do([&] {
    auto* form = qobject_cast<TForm*>(QApplication::activeWindow());
    for (UnitList* units : form ? form->findChildren<UnitList*>() : QList<UnitList*>()) {
      if (item >= units->count()) continue;
      units->setCurrentIndex(item);
      Q_EMIT units->activated(item);
      stored = true;
    }
    if (stored) form->SaveValues();
  });
  return stored;
}

TEST(ToolNumbers, EachOpensAgainInEveryUnit) {
  for (const int functionsSet : {7, 6}) {
    ToolRun run;
    IniWriteInteger(CommonSettings, "Main", "FunctionsSet", functionsSet);
    for (int tool = 0; tool <= 60; ++tool) {
      for (int unit = 1;; ++unit) {
        run.Open(Example("letters-to-cut.svg"));
        run.Select("E");
        run.Tool(tool);
        const std::string window = run.Window();
        if (!StoreUnit(run, unit)) break;
        if (tool == 1) run.Press("Knife way");  // only its work stores what Cut/plot shows
        run.CloseWindows();
        run.Messages();
        run.Tool(tool);
        EXPECT_EQ(run.Window(), window) << tool << " in set " << functionsSet;
        for (const std::string& message : run.Messages())
          EXPECT_FALSE(message.starts_with("error")) << tool << ": " << message;
        run.CloseWindows();
      }
      run.CloseWindows();
    }
  }
}

TEST(ToolNumbers, EachSubIndexStartsItsCommand) {
  const struct {
    int tool, first, last;
  } lists[] = {{0, 1, 1}, {10, 1, 1}, {31, 1, 11}, {43, 0, 37}};
  ToolRun run;
  for (const auto [tool, first, last] : lists) {
    for (int subIndex = first; subIndex <= last; ++subIndex)
      EXPECT_TRUE(Answers(run, tool, subIndex)) << tool << ":" << subIndex;
  }
}

}  // namespace
