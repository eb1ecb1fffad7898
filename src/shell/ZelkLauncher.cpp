// The plug-in's two exported functions.
#include "shell/ZelkLauncher.h"

#include "base/Message.h"
#include "base/Paths.h"
#include "base/ToolNames.h"
#include "base/TypeName.h"
#include "bridge/HostState.h"
#include "shell/Tools.h"
#include "shell/Updates.h"
#include "shell/ZelkMainForm.h"

namespace {

void MakeFolders() {
  for (const char* folder : {"C:/Zelk/ini", "C:/Zelk/Zelk/ini", "C:/Zelk/temp"}) {
    std::error_code ignored;  // whoever writes there tells what is wrong
    std::filesystem::create_directories(ProductPath(folder), ignored);
  }
}

// A drawing's scale means nothing to the settings, nor to the tools that clean curves up.
bool MeasuresTheDrawing(int tool) {
  constexpr int kAbout = 8, kSmartDivider = 15, kConnectOpenPaths = 17, kShowIntersection = 20,
                kFindDuplicates = 21, kReduceNodes = 28, kRemoveDuplicateEdges = 35;
  switch (tool) {
    case kAbout:
    case kSmartDivider:
    case kConnectOpenPaths:
    case kShowIntersection:
    case kFindDuplicates:
    case kReduceNodes:
    case kRemoveDuplicateEdges:
      return false;
    default:
      return tool <= 100;
  }
}

void LaunchTool(int tool, int subIndex) {
  MakeFolders();
  try {
    if (tool >= 0) return DispatchTool(tool, subIndex);
  } catch (...) {
    // An error of unknown type has no message. The toolbar opens, so that the user can choose
    // again.
  }
  OpenToolbar();
}

}  // namespace

void DispatchTool(int tool, int subIndex) {
  tool &= 255;
  try {
    CheckForUpdates(UpdateCheck::kScheduled);
    CurrentTool = tool;
    if (subIndex == -1 && MeasuresTheDrawing(tool)) CheckDocumentScale();
    if (const Launcher start = LauncherOf(tool)) start(subIndex);
  } catch (const std::exception& error) {
    ShowError("Function error: " + std::to_string(tool) + "\r" + TypeName(typeid(error)) + "(" +
              error.what() + ")");
  }
}

extern "C" {

[[gnu::visibility("default")]] void ZelkLauncherPro(int tool, int subIndex) {
  LaunchTool(tool, subIndex);
}

[[gnu::visibility("default")]] void ZelkLauncher(int tool) { LaunchTool(tool, -1); }
}
