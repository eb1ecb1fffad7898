// The commands of the desk's own menus.
#include "tools/EveryTool.h"

namespace {

UsualJob Command(const std::string& name, const std::string& selection,
                 const std::string& command) {
  return {name, "letters-to-cut.svg", "--select " + selection, "--do " + command};
}

}  // namespace

USUAL_JOBS(Desk, Command("Delete", "disc,bracket", "Delete"),
           Command("Group", "disc,bracket", "Group"),
           Command("Ungroup", "disc,bracket --do Group", "Ungroup"),
           Command("Combine", "disc,bracket", "Combine"),
           Command("BreakUp", "8,R", "'Break apart'"),
           {.name = "Convert",
            .example = "name-plate.svg",
            .prepare = "--select all",
            .steps = "--do 'Convert to curves'"});
