// The window with a button for every CAD command, and the table that gives each command its number.
#include <QFrame>
#include <algorithm>
#include <cassert>
#include <stdexcept>

#include "cad/Launchers.h"
#include "cad/panel/Commands.h"
#include "shell/Tools.h"
#include "ui/Form.h"
#include "ui/PageClicks.h"
#include "ui/ToolIcon.h"
#include "ui/WaitForm.h"

namespace cad {

namespace {

enum Way { kDirect, kBehindWaitWindow, kWithClicks };

struct Command {
  int number;
  void (*run)();
  Way way;
  const char* caption = "";  // It is empty for a command that has no button.
  // The picture is made of two SVG paths: what the user has drawn, and what the command does.
  const char* given = "";
  const char* made = "";
};

template <int tool>
void StartTool() {
  LauncherOf(tool)(-1);
}

// The numbers are the sub-indices by which users' macros start the commands.
constexpr Command kCommands[] = {
    {0, CadCutFromCurve, kBehindWaitWindow, "Cut from curve", "M3 20h7M16 20h13", "M13 10v16"},
    {1, CadBreakToEqualParts, kBehindWaitWindow, "Break to equal parts", "M3 16h5M13 16h6M24 16h5",
     "M10.5 9v14M21.5 9v14"},
    {2, CadDeleteSegment, kWithClicks, "Delete segment", "M4 27 9 12M23 12l5 15",
     "M12 8l8 8M20 8l-8 8"},
    {3, CadExtractSegment, kWithClicks, "Extract segment", "M4 28 9 14M23 14l5 14", "M9 6h14"},
    {4, CadDuplicatePath, kWithClicks, "Duplicate path", "M4 12h16v16H4z", "M12 4h16v16H12z"},
    {5, CadDeletePath, kWithClicks, "Delete path", "M4 4h24v24H4z", "M11 11l10 10M21 11 11 21"},
    {6, CadExtractPath, kWithClicks, "Extract path", "M13 10H3v19h19V19", "M18 3h11v11H18z"},
    {7, CadShowHoles, kBehindWaitWindow, "Show holes", "M4 4h24v24H4z", "M11 11h10v10H11z"},
    {8, [] { ShowNodesTool(NodesPage::kInformation); }, kDirect, "Two points information",
     "M3 23h5v5H3zM24 4h5v5h-5zM8 23 24 9", "M12 26h15V13"},
    {9, CadMakeTangent, kDirect, "Make tangent", "M5 27C5 5 27 5 27 27", "M3 9h26"},
    {10, CadMakePerpendicular, kDirect, "Make perpendicular", "M4 28C4 12 28 12 28 28", "M16 4v24"},
    {11, CadMakeBisector, kDirect, "Make bisector", "M5 4v23h23", "M5 27 24 8"},
    {12, CadConnectTwoNodes, kDirect, "Connect two points", "M3 23h5v5H3zM24 4h5v5h-5z",
     "M8 23 24 9"},
    {13, [] { ShowNodesTool(NodesPage::kMove); }, kDirect, "Move point", "M4 13h6v6H4z",
     "M14 16h14m-5-5 5 5-5 5"},
    {14, IsometricLeft, kBehindWaitWindow, "Isometric: left", "M5 9l11-6 11 6v14l-11 6",
     "M5 9l11 7v13L5 23z"},
    {15, IsometricTop, kBehindWaitWindow, "Isometric: top", "M5 9v14l11 6 11-6V9",
     "M5 9l11-6 11 6-11 7z"},
    {16, IsometricRight, kBehindWaitWindow, "Isometric: right", "M27 9 16 3 5 9v14l11 6",
     "M27 9l-11 7v13l11-6z"},
    {17, CadRotateByPickedAngle, kWithClicks, "Pick angle", "M28 26H4L24 7",
     "M21 26a17 17 0 0 0-5-11"},
    {18, CadMirror, kWithClicks, "Mirror", "M16 3v26M12 8v16H3z", "M20 8v16h9z"},
    {19, CadBreakApart, kBehindWaitWindow, "Break apart", "M3 4h11v11H3z",
     "M19 6h10v9H19zM9 20h14v9H9z"},
    {20, RunForceFilletTool, kDirect, "Force fillet", "M4 4h24v24H4z",
     "M14 9h4q5 0 5 5v4q0 5-5 5h-4q-5 0-5-5v-4q0-5 5-5"},
    {21, StartFilletCurve, kDirect, "Fillet curve", "M5 28v-9M19 5h9", "M5 19A14 14 0 0 1 19 5"},
    {22, RunNodeExtensionTool, kDirect, "Node extension", "M13 29V13h16", "M13 13V4l-9 9z"},
    {23, RunHotWireTool, kDirect},
    {24, MakeFirstPoint, kBehindWaitWindow, "Set first point", "M13 8h14v19H8V13", "M4 4h8v8H4z"},
    {25, CadChangeDirection, kBehindWaitWindow, "Change curve direction", "M4 10h24m-5-5 5 5-5 5",
     "M28 22H4m5-5-5 5 5 5"},
    {26, StartTool<52>, kDirect},
    {27, StartTool<53>, kDirect},
    {28, StartTool<54>, kDirect},
    {29, RunCreateDimensionsTool, kDirect, "Create dimensions", "M4 4h24v13H4z",
     "M4 21v8M28 21v8M4 25h24"},
    {30, StartTool<55>, kDirect},
    {31, RunSandwichGroup, kDirect, "Sandwich group", "M8 11h6v10H8zM19 11h5v10h-5z",
     "M3 6h26v20H3z"},
    {32, RunSetCurveDirectionTool, kDirect, "Set curve direction", "M26 16A10 10 0 1 1 16 6",
     "M16 6h6m-4-4 4 4-4 4"},
    {33, RunFlangeTool, kDirect, "Flange", "M9 9h14v14H9z",
     "M9 9l2-6h10l2 6 6 2v10l-6 2-2 6H11l-2-6-6-2V11z"},
    {34, RunShapeBuilder, kDirect, "Create shapes", "M3 4h14v11H3z",
     "M29 22a7 7 0 0 1-14 0 7 7 0 0 1 14 0"},
    {35, StartCenterOfMass, kBehindWaitWindow, "Center of mass", "M3 28 16 3l13 25z",
     "M12 20h8M16 16v8"},
    {36, StartCombinePages, kBehindWaitWindow, "Page combiner", "M7 11h7v10H7zM18 11h7v10h-7z",
     "M3 6h26v20H3z"},
    {37, StartNumbering, kBehindWaitWindow, "Numbering", "M4 4h24v24H4z", "M13 13l4-3v12"},
};

const Command* FindCommand(int number) {
  const auto* found = std::ranges::find(kCommands, number, &Command::number);
  return found == std::end(kCommands) ? nullptr : found;
}

QIcon PictureOf(const Command& command) {
  return Sketch(std::string("<path d='") + command.given + "'/><path class='new' d='" +
                command.made + "'/>");
}

// Refusals and failures of the drawing come with a sentence for the user.
void RunCadCommand(const Command& command) {
  try {
    if (command.way != kBehindWaitWindow) return command.run();
    RunInWaitForm({.title = "CAD tools"}, [&](Progress&) { command.run(); });
  } catch (const std::runtime_error& error) {
    ShowError(error.what());
  }
}

}  // namespace

class TRER2014Fm : public TForm {
 public:
  TRER2014Fm() : TForm("CAD tools", {.saveOn = SaveOn::kNever, .keepsPlace = true}) {
    auto* pages = Pages("PageControl1");
    AddButtons(Page(pages, "Curves editor"), {{"C_ChangeDirection", 25},
                                              {"C_CutFromCurve", 0},
                                              {"C_BreakToParts", 1},
                                              {"C_DeleteSegment", 2},
                                              {"C_ExtractSegment", 3},
                                              {"C_DuplicatePath", 4},
                                              {"C_DeletePath", 5},
                                              {"C_ExtractPath", 6},
                                              {"C_ShowHoles", 7},
                                              {"Button11", 32}});
    AddButtons(Page(pages, "Nodes editor"), {{"N_MakeFirstPoint", 24},
                                             {"N_TwoPoints", 8},
                                             {"N_Tangent", 9},
                                             {"N_Perpendicular", 10},
                                             {"N_Bisector", 11},
                                             {"N_Connect", 12},
                                             {"N_Move", 13},
                                             kSeparator,
                                             {"N_Extension", 22}});
    AddButtons(Page(pages, "Tools"), {{"T_IsoLeft", 14},
                                      {"T_IsoTop", 15},
                                      {"T_IsoRight", 16},
                                      kSeparator,
                                      {"T_PickAngle", 17},
                                      {"T_Mirror", 18},
                                      {"Button1", 19},
                                      {"Button6", 35},
                                      kSeparator,
                                      {"Button2", 20},
                                      {"Button3", 21},
                                      kSeparator,
                                      {"Button8", 29},
                                      {"Button10", 31},
                                      {"Button7", 36},
                                      {"Button12", 33},
                                      {"Button5", 34},
                                      {"Button9", 37},
                                      {"Button4", 22}});
    pages->setUsesScrollButtons(false);
    pages->setCurrentIndex(pages->count() - 1);
    Buttons(Close);
  }

 private:
  struct CommandButton {
    const char* name;
    int command;
  };
  static constexpr CommandButton kSeparator{nullptr, 0};

  void AddButtons(Rows page, std::initializer_list<CommandButton> buttons) {
    for (const CommandButton& button : buttons) {
      if (!button.name) {
        page.Separator();
        continue;
      }
      const Command* command = FindCommand(button.command);
      assert(command);
      page.Button(button.name, command->caption, PictureOf(*command),
                  [this, command] { Start(*command); });
    }
  }

  // While a command waits for clicks, no second one may be started.
  void Start(const Command& command) {
    if (command.way != kWithClicks) return RunCadCommand(command);
    WorkOnPage(*this, [&] { RunCadCommand(command); });
  }
};

void StartCadTools(int subIndex) {
  constexpr int kNumbers = 256;  // A command's number is one byte.
  if (subIndex < 0) {
    OpenKept<TRER2014Fm>();
  } else if (const Command* command = FindCommand(subIndex % kNumbers)) {
    RunCadCommand(*command);
  }
}

}  // namespace cad
