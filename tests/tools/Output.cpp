// The usual jobs of the tools in src/output.
#include "tools/EveryTool.h"

USUAL_JOBS(Output,
           {.name = "CutPlot",
            .example = "shop-sign.svg",
            .prepare = "--select all",
            .steps = "--tool 1 --set PrinterName=FILE --set PageControl1=Prepress --set MarkPlot=1 "
                     "--answer {folder}/sign.plt --press ButtonPLOT",
            .writes = "sign.plt"});
