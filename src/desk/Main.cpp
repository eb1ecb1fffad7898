// zelkdesk: a window to draw in, or, with steps, a run without a person.
#include <QLocale>
#include <QScreen>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <optional>

#include "base/Numbers.h"
#include "base/Paths.h"
#include "base/Utf8.h"
#include "desk/BesideWindows.h"
#include "desk/MainWindow.h"
#include "desk/ToolRun.h"
#include "ui/Desktop.h"
#include "ui/Dialogs.h"

namespace {

// ---- Steps -------------------------------------------------------------------------------------

void Print(std::string line) {
  for (std::size_t at = 0; (at = line.find_first_of("\r\n", at)) != std::string::npos; at += 2) {
    const bool both = line.compare(at, 2, "\r\n") == 0;
    line.replace(at, both ? 2 : 1, "\\n");
  }
  std::printf("%s\n", line.c_str());
  std::fflush(stdout);
}

std::pair<std::string, std::string> SplitAt(const std::string& text, char separator) {
  const std::size_t at = text.find(separator);
  if (at == std::string::npos) throw StepError(std::string("A \"") + separator + "\" is missing.");
  return {text.substr(0, at), text.substr(at + 1)};
}

int Whole(const std::string& text) {
  const std::optional<int> number = ReadInteger(text);
  if (!number) throw StepError("\"" + text + "\" is no whole number.");
  return *number;
}

std::vector<double> Numbers(std::string_view text, std::size_t count) {
  const std::vector<std::string> parts = SplitText(text, ',');
  std::vector<double> numbers;
  for (const std::string& part : parts) {
    if (const std::optional<double> number = ReadNumber(part)) numbers.push_back(*number);
  }
  if (numbers.size() != count || parts.size() != count) {
    throw StepError("It takes " + std::to_string(count) + " numbers with commas between.");
  }
  return numbers;
}

void StartTool(ToolRun& run, const std::string& tool) {
  const std::size_t colon = tool.find(':');
  if (colon == std::string::npos) return run.Tool(Whole(tool));
  run.Tool(Whole(tool.substr(0, colon)), Whole(tool.substr(colon + 1)));
}

void Click(ToolRun& run, std::string place) {
  // Which keys are held makes no difference to any tool.
  for (const std::string key : {",shift", ",ctrl"}) {
    if (place.ends_with(key)) place.resize(place.size() - key.size());
  }
  const std::vector<double> point = Numbers(place, 2);
  run.ClickPage(point[0], point[1]);
}

void Drag(ToolRun& run, const std::string& corners) {
  const std::vector<double> point = Numbers(corners, 4);
  run.DragPage(point[0], point[1], point[2], point[3]);
}

// With no tool's window open, the picture shows the desk itself.
void Shoot(ToolRun& run, const std::string& file) {
  if (!run.Window().empty()) return run.Shot(file);
  std::unique_ptr<MainWindow> window;
  run.Do([&] {
    window = std::make_unique<MainWindow>();
    window->show();
  });
  run.Do([&] {
    window->View().repaint();
    window->View().FinishPainting();
  });
  run.Shot(file);
  run.Do([&] { window.reset(); });
}

struct Step {
  const char* name;
  const char* argument;  // null: none
  const char* help;
  void (*perform)(ToolRun& run, const std::string& argument);
};

const Step kSteps[] = {
    {"--select", "all|none|NAME,...", "select shapes of the open page, by name in this order",
     [](ToolRun& run, const std::string& names) { run.Select(names); }},
    {"--tool", "ID[:SUB]", "start a tool of the plug-in",
     [](ToolRun& run, const std::string& tool) { StartTool(run, tool); }},
    {"--set", "NAME=VALUE",
     "change a control of the window in front: type a text, choose an item by its\n"
     "text or as #2, tick with 1 and 0, turn to a tab",
     [](ToolRun& run, const std::string& text) {
       const auto [name, value] = SplitAt(text, '=');
       run.Set(name, value);
     }},
    {"--press", "NAME", "press a button or choose a menu item, by name or caption",
     [](ToolRun& run, const std::string& name) { run.Press(name); }},
    {"--key", "NAME", "press a key, such as Escape or Ctrl+A",
     [](ToolRun& run, const std::string& name) { run.Key(name); }},
    {"--answer", "TEXT",
     "the answer for the next message, input box or file dialog: Yes, No, OK,\n"
     "Cancel, or a text",
     [](ToolRun& run, const std::string& text) { run.Answer(text); }},
    {"--click", "X,Y[,ctrl][,shift]", "the next click that a tool asks for on the page, in mm",
     [](ToolRun& run, const std::string& place) { Click(run, place); }},
    {"--drag", "X1,Y1,X2,Y2", "the next drag that a tool asks for on the page, in mm",
     [](ToolRun& run, const std::string& corners) { Drag(run, corners); }},
    {"--get", "NAME", "print NAME=value of a control of the window in front",
     [](ToolRun& run, const std::string& name) { Print(name + '=' + run.Get(name)); }},
    {"--controls", nullptr,
     "print name, kind, value and state of every control of the window in front,\n"
     "separated by tabs",
     [](ToolRun& run, const std::string&) {
       for (const std::string& control : run.Controls()) Print(control);
     }},
    {"--shot", "FILE.png", "save a picture of the window in front",
     [](ToolRun& run, const std::string& file) { Shoot(run, file); }},
    {"--undo", "N", "undo steps, empty ones included",
     [](ToolRun& run, const std::string& steps) { run.Undo(Whole(steps)); }},
    {"--redo", "N", "redo steps",
     [](ToolRun& run, const std::string& steps) { run.Redo(Whole(steps)); }},
    {"--steps", nullptr, "print the names of the undo steps, newest first",
     [](ToolRun& run, const std::string&) {
       for (const std::string& step : run.Steps()) Print(step);
     }},
    {"--shapes", nullptr, "print every shape, front to back, as one JSON object a line",
     [](ToolRun& run, const std::string&) {
       for (const std::string& shape : run.Shapes()) Print(shape);
     }},
    {"--save", "FILE", "write the drawing, as .svg, .png or .cmx",
     [](ToolRun& run, const std::string& file) { run.Save(file); }},
};

void PrintHelp() {
  std::printf(
      "zelkdesk [--home DIR] [--locale NAME] [FILE] [STEP...]\n\n"
      "Opens a drawing (.svg, .cdr, .cmx) in a window. With steps it performs them in order,\n"
      "without a display, and ends; the exit code is 1 when a step could not be done.\n\n"
      "  --home DIR         settings and other files of the plug-in lie here\n"
      "  --locale NAME      numbers and dates as there, such as de_DE\n\n");
  for (const Step& step : kSteps) {
    const std::string call = std::string(step.name) + ' ' + (step.argument ? step.argument : "");
    std::string help = step.help;
    for (std::size_t at = 0; (at = help.find('\n', at)) != std::string::npos; ++at) {
      help.insert(at + 1, 33, ' ');
    }
    std::printf("  %-30s %s\n", call.c_str(), help.c_str());
  }
  std::printf("\nMessages are printed as they appear: \"message error: Select shapes.\"\n");
}

// ---- The command line --------------------------------------------------------------------------

struct PlannedStep {
  const Step* step;
  std::string argument;
  std::string Text() const {
    return argument.empty() ? step->name : std::string(step->name) + ' ' + argument;
  }
};

struct CommandLine {
  std::string home;
  std::string locale;
  std::string file;
  std::vector<PlannedStep> steps;
  bool help = false;
};

CommandLine Read(int argc, char** argv) {
  CommandLine line;
  for (int i = 1; i < argc; ++i) {
    const std::string word = argv[i];
    const auto next = [&]() -> std::string {
      if (i + 1 == argc) throw StepError(word + " needs a value.");
      return argv[++i];
    };
    const auto step = std::find_if(std::begin(kSteps), std::end(kSteps),
                                   [&](const Step& one) { return word == one.name; });
    if (step != std::end(kSteps)) {
      line.steps.push_back({step, step->argument ? next() : ""});
    } else if (word == "--help" || word == "-h") {
      line.help = true;
    } else if (word == "--home") {
      line.home = next();
    } else if (word == "--locale") {
      line.locale = next();
    } else if (word.starts_with('-')) {
      throw StepError("There is no step " + word + " (see zelkdesk --help).");
    } else if (!line.file.empty()) {
      throw StepError("Only one drawing can be opened: " + word);
    } else {
      line.file = word;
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
    ToolRun run(ToolRun::Folder::kAsIs);
    run.onMessage = [](const std::string& message) { Print("message " + message); };
    if (!line.file.empty()) run.Open(line.file);
    for (const PlannedStep& planned : line.steps) {
      at = planned.Text() + ": ";
      planned.step->perform(run, planned.argument);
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
  GuardedApplication application(argc, argv);
  InstallDialogs();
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
