// The usual jobs of the tools in src/output.
#include "tools/EveryTool.h"

USUAL_JOBS(Output,
           {.name = "CutPlot",
            .example = "shop-sign.svg",
            .prepare = "--select all",
            .steps = "--tool 1 --set PrinterName=FILE --set PageControl1=Prepress --set MarkPlot=1 "
                     "--answer {folder}/sign.plt --press ButtonPLOT",
            .writes = "sign.plt"},
           {.name = "DxfExport",
            .example = "shop-sign.svg",
            .prepare = "--select all",
            .steps = "--tool 46 --answer {folder}/sign.dxf --press Button2",
            .writes = "sign.dxf"},
           {.name = "GCodes",
            .example = "letters-to-cut.svg",
            .prepare = "--select R,8,disc",
            .steps = "--tool 57 --set JobDepth=6 --set JobContourMethod=#2 "
                     "--answer {folder}/letters.nc --press ButtonExport",
            .writes = "letters.nc"},
           {.name = "RouteOptimizer",
            .example = "letters-to-cut.svg",
            .prepare = "--select all",
            .steps = "--tool 52 --set FSequenceCB=Child-parent --set FLeaveOriginal=0 --press OK"});
