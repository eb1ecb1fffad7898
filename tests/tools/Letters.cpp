// The usual jobs of the edge roll.
#include "tools/EveryTool.h"

namespace {

const std::string kOlder = "--tool 8 --set FunctionsSetCB=Zelk6 --press OK --select R,8";

}

USUAL_JOBS(Letters,
           {.name = "EdgeRoll",
            .example = "letters-to-cut.svg",
            .prepare = "--select O,D",
            .steps = "--tool 32 --set M1CreateFace=1 --press OK"},
           {.name = "FlatEdgeRoll",
            .example = "letters-to-cut.svg",
            .prepare = "--select R,8",
            .steps = "--tool 32 --set MethodCB=#3 --set M3FlangeDirection=Top --press OK"},
           {.name = "OlderEdgeRoll",
            .example = "letters-to-cut.svg",
            .prepare = kOlder,
            .steps = "--tool 32 --set Features=#3 --press Apply"},
           {.name = "OlderSmoothedEdgeRoll",
            .example = "letters-to-cut.svg",
            .prepare = kOlder + " --select O,D",
            .steps = "--tool 32 --set Features=#4 --press Apply --press OK"},
           {.name = "OlderEdgeRollDirection",
            .example = "letters-to-cut.svg",
            .prepare = kOlder,
            .steps = "--tool 32 --set PageControl1=Tools --press Button1"});
