// The usual jobs of the effects.
#include "tools/EveryTool.h"

namespace {

UsualJob OnLetters(const std::string& name, const std::string& selection,
                   const std::string& steps) {
  return {name, "letters-to-cut.svg", "--select " + selection, steps};
}

}  // namespace

USUAL_JOBS(Effects, OnLetters("ShadowOnWall", "disc,bracket", "--tool 31:1 --press Apply"),
           OnLetters("ShadowOnFloor", "disc,bracket", "--tool 31:2 --press Apply"),
           OnLetters("Extrude", "disc,bracket", "--tool 31:3 --press Apply"),
           OnLetters("AdvancedContour", "disc,bracket", "--tool 31:4 --press Apply"),
           OnLetters("MagicTrim", "disc,disc-2", "--tool 31:5 --set Offset=50 --press Apply"),
           OnLetters("Slice", "disc,bracket", "--tool 31:6 --press Apply"),
           OnLetters("ProcessCorners", "bracket,bracket-2", "--tool 31:7 --press Apply"),
           OnLetters("RandomCopy", "disc", "--tool 31:8 --press Apply"),
           OnLetters("CircleFill", "disc", "--tool 31:9 --press OK"),
           {.name = "Puzzle", .steps = "--tool 31:10 --set SeparateCheckBox=1 --press OK"},
           OnLetters("FitToPath", "disc,disc-2,bracket", "--tool 31:11 --press Apply"));
