// The usual jobs of the tools in src/costing.
#include "tools/EveryTool.h"

USUAL_JOBS(Costing,
           {.name = "Perimeter",
            .example = "shop-sign.svg",
            .prepare = "--select all",
            .steps = "--tool 2",
            .shows = "Perimeter"},
           {.name = "Area",
            .example = "letters-to-cut.svg",
            .prepare = "--select arrow,disc",
            .steps = "--tool 3",
            .shows = "Object area"});
