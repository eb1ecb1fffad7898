/*
 * Hands the shell a list that pairs four tool numbers with the start functions declared here and
 * defined beside their windows.
 */
#include "shell/Tools.h"

namespace output {

void StartCutPlotTool(int subIndex);  // plot/PlotForm.cpp
void StartDxfExport(int);             // export/DxfExportForm.cpp
void StartRouteOptimizer(int);        // route/RouteOptimizerForm.cpp
void StartGCodes(int);                // gcode/GCodesForm.cpp

static const ToolList tools{
    {1, StartCutPlotTool}, {46, StartDxfExport}, {52, StartRouteOptimizer}, {57, StartGCodes}};

}  // namespace output
