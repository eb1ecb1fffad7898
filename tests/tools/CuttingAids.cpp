// The usual jobs of the tools in src/cutaids.
#include "tools/EveryTool.h"

USUAL_JOBS(CuttingAids, {.name = "Strips", .steps = "--tool 25 --press OK"},
           {.name = "Grid", .steps = "--tool 26 --press OK"},
           {.name = "CropMarks",
            .example = "stickers.svg",
            .prepare = "--select all",
            .steps = "--tool 27 --press OK"});
