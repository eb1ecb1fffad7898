// The usual jobs of the eyelets and of liquid acrylic.
#include "tools/EveryTool.h"

USUAL_JOBS(Banners,
           {.name = "Eyelets",
            .example = "shop-sign.svg",
            .prepare = "--select panel",
            .steps = "--tool 37 --press OK"},
           {.name = "OlderEyelets",
            .example = "shop-sign.svg",
            .prepare = "--tool 8 --set FunctionsSetCB=Zelk6 --press OK --select panel",
            .steps = "--tool 37 --set BandCB=#3 --press OK"},
           {.name = "LiquidAcrylic",
            .example = "letters-to-cut.svg",
            .prepare = "--select arrow",
            .steps = "--tool 58 --press 'Create outside' --press 'Create holes' --press OK",
            .exportsFirst = true});
