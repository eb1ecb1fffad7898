#include "shell/Tools.h"

#include <map>

namespace {

// Lists register while the plug-in is loaded, in any order: the table makes itself at the first.
std::map<int, Launcher>& Table() {
  static std::map<int, Launcher> table;
  return table;
}

}  // namespace

ToolList::ToolList(std::initializer_list<ToolEntry> tools) {
  for (const ToolEntry& tool : tools) Table()[tool.id] = tool.start;
}

Launcher LauncherOf(int tool) {
  const auto found = Table().find(tool);
  return found == Table().end() ? nullptr : found->second;
}
