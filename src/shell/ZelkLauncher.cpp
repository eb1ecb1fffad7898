// The plug-in's two exported functions.
#include "base/ToolNames.h"
#include "shell/Tools.h"

extern "C" {

[[gnu::visibility("default")]] void ZelkLauncherPro(int tool, int subIndex) {
  CurrentTool = tool & 255;
  if (const Launcher start = LauncherOf(CurrentTool)) start(subIndex);
}

[[gnu::visibility("default")]] void ZelkLauncher(int tool) { ZelkLauncherPro(tool, -1); }
}
