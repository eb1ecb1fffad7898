// The commands of the desk's own menus.
#include "tools/EveryTool.h"

namespace {

UsualJob OnLetters(const std::string& name, const std::string& selection,
                   const std::string& command) {
  return {name, "letters-to-cut.svg", "--select " + selection, "--do " + command};
}

}  // namespace

USUAL_JOBS(Desk, OnLetters("Delete", "disc,bracket", "Delete"),
           OnLetters("Group", "disc,bracket", "Group"),
           OnLetters("Ungroup", "disc,bracket --do Group", "Ungroup"),
           OnLetters("Combine", "disc,bracket", "Combine"),
           OnLetters("BreakUp", "8,R", "'Break apart'"),
           {.name = "Convert",
            .example = "name-plate.svg",
            .prepare = "--select all",
            .steps = "--do 'Convert to curves'"});
