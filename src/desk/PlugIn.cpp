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
    throw std::runtime_error("The plug-in can't be loaded: " + library.errorString().toStdString());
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
