// The usual jobs of the tools in src/nesting.
#include "tools/EveryTool.h"

USUAL_JOBS(Nesting, {.name = "Nesting",
                     .example = "shop-sign.svg",
                     .prepare = "--select Linden,and,Rye,hole",
                     .steps = "--tool 0 --press Apply --press OK"});
