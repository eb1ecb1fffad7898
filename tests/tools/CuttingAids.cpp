// The usual jobs of the tools in src/cutaids.
#include "tools/EveryTool.h"

USUAL_JOBS(CuttingAids, {.name = "Strips", .steps = "--tool 25 --press OK"},
           {.name = "Grid", .steps = "--tool 26 --press OK"},
           {.name = "CropMarks", .example = "stickers.svg", .prepare = "--select all", .steps = "--tool 27 --press OK"},
           {.name = "ContourCutting", .example = "shop-sign.svg", .prepare = "--tool 33 --select and --press ButtonImageAssign", .steps = "--press Apply"},
           {.name = "AutoWeeding", .example = "shop-sign.svg", .prepare = "--select Linden,Rye", .steps = "--tool 6 --press Button1 --press 'Apply result'"},
           {.name = "ClickWeeding", .example = "shop-sign.svg", .prepare = "--select Linden", .steps = "--tool 6 --click 300,180 --click 300,220 --press Button2"},
           {.name = "Bridges", .example = "letters-to-cut.svg", .prepare = "--select arrow,disc", .steps = "--tool 49 --press Auto"},
           {.name = "Carrier", .example = "shop-sign.svg", .prepare = "--select Linden,Rye", .steps = "--tool 38 --set FGapX=5 --press OK"});
