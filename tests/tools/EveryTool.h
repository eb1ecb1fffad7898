// What every tool must do, tried on its usual job. Each trade lists its jobs in a file of its own:
//
//   USUAL_JOBS(CuttingAids, {.name = "Grid", .steps = "--tool 26 --press OK"});
#pragma once

#include <gtest/gtest.h>

#include <ostream>
#include <string>
#include <vector>

// Steps are written as for zelkdesk; "{folder}" in them is an empty folder for files.
struct UsualJob {
  std::string name;
  std::string example = {};  // a drawing in examples/; none: an empty page
  std::string prepare = {};  // the steps before the job, such as selecting; they never fail
  std::string steps;
  // A job changes the drawing, unless it has one of these results instead.
  std::string writes = {};  // a file in {folder}
  std::string shows = {};   // a control of the window in front, with a figure other than 0
  bool selects = false;     // a selection of more or fewer shapes
  bool reachesAllPages = false;
  // When the first call fails, the export of the selection, the tool reads the shapes directly and
  // may come to slightly other numbers. The test then lets the second call fail.
  bool exportsFirst = false;

  friend void PrintTo(const UsualJob& job, std::ostream* out) { *out << job.name; }
};

class EveryTool : public testing::TestWithParam<UsualJob> {};

#define USUAL_JOBS(trade, ...)                                                  \
  const std::vector<UsualJob> k##trade##Jobs{__VA_ARGS__};                      \
  INSTANTIATE_TEST_SUITE_P(trade, EveryTool, testing::ValuesIn(k##trade##Jobs), \
                           testing::PrintToStringParamName())
