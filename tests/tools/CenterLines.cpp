// The usual job of the tool in src/centerline.
#include "tools/EveryTool.h"

USUAL_JOBS(CenterLines, {.name = "MakeCenterLine",
                         .example = "letters-to-cut.svg",
                         .prepare = "--select all",
                         .steps = "--tool 14"});
