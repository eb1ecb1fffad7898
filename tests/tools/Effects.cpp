// The usual jobs of the effects.
#include "tools/EveryTool.h"

namespace {

UsualJob Effect(const std::string& name, const std::string& selection, const std::string& steps) {
  return {name, "letters-to-cut.svg", "--select " + selection, steps};
}

}  // namespace

USUAL_JOBS(Effects, Effect("ShadowOnWall", "disc,bracket", "--tool 31:1 --press Apply"),
           Effect("ShadowOnFloor", "disc,bracket", "--tool 31:2 --press Apply"),
           Effect("Extrude", "disc,bracket", "--tool 31:3 --press Apply"),
           Effect("AdvancedContour", "disc,bracket", "--tool 31:4 --press Apply"),
           Effect("MagicTrim", "disc,disc-2", "--tool 31:5 --set Offset=50 --press Apply"),
           Effect("Slice", "disc,bracket", "--tool 31:6 --press Apply"),
           Effect("ProcessCorners", "bracket,bracket-2", "--tool 31:7 --press Apply"),
           Effect("RandomCopy", "disc", "--tool 31:8 --press Apply"),
           Effect("CircleFill", "disc", "--tool 31:9 --press OK"),
           {.name = "Puzzle", .steps = "--tool 31:10 --set SeparateCheckBox=1 --press OK"},
           Effect("FitToPath", "disc,disc-2,bracket", "--tool 31:11 --press Apply"));
