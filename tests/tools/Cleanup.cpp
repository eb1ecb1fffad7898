// The usual jobs of the tools in src/cleanup.
#include "tools/EveryTool.h"

USUAL_JOBS(Cleanup,
           {.name = "ConnectPaths",
            .example = "loose-lines.svg",
            .prepare = "--select all",
            .steps = "--tool 17 --press OK"},
           {.name = "SetSize",
            .example = "letters-to-cut.svg",
            .prepare = "--select arrow,disc,bracket",
            .steps = "--tool 41 --set T_PanelSetSizeMax=1 --press Button3"},
           {.name = "ReferenceScale",
            .example = "letters-to-cut.svg",
            .prepare = "--select arrow,disc",
            .steps = "--tool 48 --set OVal=10 --set NVal=25 --press Apply"});
