#include "shell/Tools.h"

#include <map>

#include "shell/ZelkAboutForm.h"
#include "ui/Settings.h"

static const ToolList tools{{8, ShowCommonSettings}};

namespace {

// Lists register while the plug-in is loaded, in any order: the table makes itself at the first.
std::map<int, ToolEntry>& Table() {
  static std::map<int, ToolEntry> table;
  return table;
}

}  // namespace

ToolList::ToolList(std::initializer_list<ToolEntry> tools) {
  for (const ToolEntry& tool : tools) Table().emplace(tool.id, tool);
}

Launcher LauncherOf(int tool) {
  const auto found = Table().find(tool);
  if (found == Table().end()) return nullptr;
  const auto& [id, start, older] = found->second;
  return older && ReadSetting(CommonSettings, "Main", "FunctionsSet", 7) != 7 ? older : start;
}
