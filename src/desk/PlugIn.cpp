#include "desk/PlugIn.h"

#include <fcntl.h>

#include <QCoreApplication>
#include <QLibrary>
#include <filesystem>
#include <stdexcept>

namespace fs = std::filesystem;

namespace {

struct PlugIn {
  void (*launch)(int tool);
  void (*launchPro)(int tool, int subIndex);
};

std::string InstalledFile() {
  return QCoreApplication::applicationDirPath().toStdString() + "/libZelk25x64.so";
}

// The file that was installed when the desk started. Its name leads to it also when an update has
// put another in its place.
struct OwnFile {
  std::string name =
      "/proc/self/fd/" + std::to_string(open(InstalledFile().c_str(), O_RDONLY | O_CLOEXEC));
  fs::file_time_type time = Time();

  fs::file_time_type Time() const {
    std::error_code missing;
    return fs::last_write_time(name, missing);
  }
  bool IsReplaced() const {
    std::error_code missing;
    return fs::exists(name) && !fs::equivalent(name, InstalledFile(), missing);
  }
};

const OwnFile& TheOwnFile() {
  static const OwnFile file;
  return file;
}

PlugIn LoadPlugIn() {
  const OwnFile& own = TheOwnFile();
  if (own.Time() != own.time)
    throw std::runtime_error("Zelk has been updated. Save the drawing, and start Zelk again.");
  // Where it can, the plug-in learns its true name, by which it updates itself.
  QLibrary library(own.IsReplaced() ? QString::fromStdString(own.name)
                                    : QCoreApplication::applicationDirPath() + "/Zelk25x64");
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

void KeepTools() { TheOwnFile(); }

void StartTool(int id, int subIndex) {
  static const PlugIn plugIn = LoadPlugIn();
  if (subIndex == -1) {
    plugIn.launch(id);
  } else {
    plugIn.launchPro(id, subIndex);
  }
}
