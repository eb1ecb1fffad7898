// The usual jobs of the tools in src/nesting.
#include "tools/EveryTool.h"

USUAL_JOBS(
    Nesting,
    {.name = "Nesting",
     .example = "shop-sign.svg",
     .prepare = "--select Linden,and,Rye,hole",
     .steps = "--tool 0 --press Apply --press OK"},
    {.name = "OlderNesting",
     .example = "shop-sign.svg",
     .prepare = "--tool -1 --press ToolButton8 --set FunctionsSetCB=Zelk6 --press OK "
                "--select Linden,and,Rye,hole",
     .steps =
         "--tool 0 --set PageControl1=Layout --set BlockWindowsSize=0 --press Apply --press OK"},
    {.name = "MultiplySimple",
     .example = "stickers.svg",
     .prepare = "--select sale",
     .steps = "--tool 7 --set emCC=30 --set emCrossE=1 --set emCrossW=3 --press OK"},
    {.name = "MultiplyComplex",
     .example = "shop-sign.svg",
     .prepare = "--select Rye",
     .steps = "--tool 7 --set emCC=12 --set emDist=3 --set MethodCB=Complex --press OK"},
    {.name = "RectangleNesting",
     .example = "shop-sign.svg",
     .prepare = "--select Linden,and,Rye,hole",
     .steps = "--tool 10 --set Media_OutLine=1 --press OK"});
