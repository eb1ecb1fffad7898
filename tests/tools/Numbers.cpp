// The numbers by which the toolbar and the users' macros start tools.
#include <gtest/gtest.h>

#include "Examples.h"
#include "base/IniFile.h"
#include "desk/ToolRun.h"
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
