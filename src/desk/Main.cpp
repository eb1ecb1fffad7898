// zelkdesk: a window to draw in, or, with steps, a run without a person.
#include <QLocale>
#include <QScreen>
#include <cstdio>
#include <cstdlib>

#include "base/Paths.h"
#include "desk/BesideWindows.h"
#include "desk/MainWindow.h"
#include "desk/PlugIn.h"
#include "desk/Steps.h"
#include "desk/ToolRun.h"
#include "ui/Desktop.h"
#include "ui/Dialogs.h"

namespace {

void PrintHelp() {
  std::printf(
      "zelkdesk [--home DIR] [--locale NAME] [FILE] [STEP...]\n\n"
      "Opens a drawing (.svg, .cdr, .cmx) in a window. With steps it performs them in order,\n"
      "without a display, and ends; the exit code is 1 when a step could not be done.\n\n"
      "  --home DIR         settings and other files of the plug-in lie here\n"
      "  --locale NAME      numbers and dates as there, such as de_DE\n\n");
  for (const Step& step : AllSteps()) {
    const std::string call = std::string(step.name) + ' ' + (step.argument ? step.argument : "");
    std::string help = step.help;
    for (std::size_t at = 0; (at = help.find('\n', at)) != std::string::npos; ++at) {
      help.insert(at + 1, 33, ' ');
    }
    std::printf("  %-30s %s\n", call.c_str(), help.c_str());
  }
  std::printf("\nMessages are printed as they appear: \"message error: Select shapes.\"\n");
}

struct CommandLine {
  std::string home;
  std::string locale;
  std::string file;
  std::vector<PlannedStep> steps;
  bool help = false;
};

CommandLine Read(int argc, char** argv) {
  CommandLine line;
  const std::vector<std::string> all(argv + 1, argv + argc);
  std::span<const std::string> words = all;
  const auto take = [&] {
    const std::string word = words.front();
    words = words.subspan(1);
    return word;
  };
  while (!words.empty()) {
    const std::string& word = words.front();
    if (word == "--help" || word == "-h") {
      take();
      line.help = true;
    } else if (word == "-session") {  // by a desktop that opens its former programs; Qt reads it
      words = words.subspan(std::min<std::size_t>(words.size(), 2));
    } else if (word == "--home" || word == "--locale") {
      take();
      if (words.empty()) throw StepError(word + " needs a value.");
      (word == "--home" ? line.home : line.locale) = take();
    } else if (word.starts_with('-')) {
      line.steps.push_back(TakeStep(words));
    } else if (!line.file.empty()) {
      throw StepError("Only one drawing can be opened: " + word);
    } else {
      line.file = take();
    }
  }
  return line;
}

int Fail(const std::string& where, const std::exception& error) {
  std::fprintf(stderr, "error: %s%s\n", where.c_str(), error.what());
  return 1;
}

int Perform(const CommandLine& line) {
  std::string at = line.file.empty() ? "" : line.file + ": ";
  try {
    KeepTools();
    ToolRun run(ToolRun::Folder::kAsIs);
    run.onMessage = [](const std::string& message) { Print("message " + message); };
    if (!line.file.empty()) run.Open(line.file);
    for (const PlannedStep& planned : line.steps) {
      at = planned.Text() + ": ";
      planned.Perform(run);
    }
    run.Finish();
    return 0;
  } catch (const std::exception& error) {
    return Fail(at, error);
  }
}

int ShowWindow(const CommandLine& line, int argc, char** argv) {
  if (!std::getenv("DISPLAY") && !std::getenv("WAYLAND_DISPLAY") &&
      !std::getenv("QT_QPA_PLATFORM")) {
    throw StepError("There is no display. Steps work without one (see zelkdesk --help).");
  }
  FilterQtMessages();
  // On Wayland Qt can't place windows, so it takes X11 where it can. Programs that the desk starts
  // choose for themselves.
  const bool choosesX11 = std::getenv("DISPLAY") && qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM");
  if (choosesX11) qputenv("QT_QPA_PLATFORM", "xcb;wayland");
  GuardedApplication application(argc, argv);
  if (choosesX11) qunsetenv("QT_QPA_PLATFORM");
  InstallDialogs();
  KeepTools();
  MainWindow window;
  window.onClosed = [] { QCoreApplication::quit(); };  // also with a tool's window still open
  window.resize(window.size().boundedTo(window.screen()->availableSize() * 0.95));
  window.show();
  if (!line.file.empty()) window.OpenFile(line.file);
  return QApplication::exec();
}

}  // namespace

int main(int argc, char** argv) {
  try {
    const CommandLine line = Read(argc, argv);
    if (line.help) {
      PrintHelp();
      return 0;
    }
    if (!line.home.empty()) SetProductFolder(line.home);
    InstallDesktop(line.locale.empty() ? QLocale::system()
                                       : QLocale(QString::fromStdString(line.locale)));
    if (line.steps.empty()) return ShowWindow(line, argc, argv);
    return RunBesideWindows(argc, argv, [&] { return Perform(line); });
  } catch (const std::exception& error) {
    return Fail("", error);
  }
}
