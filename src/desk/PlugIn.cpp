#include "desk/PlugIn.h"

#include <QCoreApplication>
#include <QLibrary>
#include <stdexcept>

namespace {

struct PlugIn {
  void (*launch)(int tool);
  void (*launchPro)(int tool, int subIndex);
};

PlugIn LoadPlugIn() {
  QLibrary library(QCoreApplication::applicationDirPath() + "/Zelk25x64");
  const auto launch = reinterpret_cast<void (*)(int)>(library.resolve("ZelkLauncher"));
  const auto launchPro = reinterpret_cast<void (*)(int, int)>(library.resolve("ZelkLauncherPro"));
  if (!launch || !launchPro) {
    const std::string reason = library.errorString().toStdString();
    // A function of C++ is missing: an update has replaced the plug-in alone.
    if (reason.find(": _Z") != std::string::npos)
      throw std::runtime_error("The tools do not fit the rest of Zelk, so install all of it anew.");
    throw std::runtime_error("The plug-in can't be loaded: " + reason);
  }
  return {launch, launchPro};
}

}  // namespace

void StartTool(int id, int subIndex) {
  static const PlugIn plugIn = LoadPlugIn();
  if (subIndex == -1) {
    plugIn.launch(id);
  } else {
    plugIn.launchPro(id, subIndex);
  }
}
