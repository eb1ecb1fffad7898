// Runs a folder's tests beside the windows that they drive.
#include <gtest/gtest.h>

#include <cstdlib>

#include "Examples.h"
#include "desk/ToolRun.h"
#include "ui/Desktop.h"

std::string Example(const std::string& file) { return EXAMPLES + file; }

int main(int argc, char** argv) {
  // Tests write and read numbers with std::to_string and std::stod, which follow the user's locale.
  setenv("LC_ALL", "C.UTF-8", 1);
  testing::InitGoogleTest(&argc, argv);
  ToolRun::onLeftBehind = [](const std::string& what) { ADD_FAILURE() << what; };
  InstallClipboard();
  return RunBesideWindows(argc, argv, [] { return RUN_ALL_TESTS(); });
}
