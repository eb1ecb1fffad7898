#include "shell/Tools.h"

namespace output {

void StartCutPlotTool(int subIndex);  // plot/PlotForm.cpp
void StartDxfExport(int);  // export/DxfExportForm.cpp

static const ToolList tools{{1, StartCutPlotTool}, {46, StartDxfExport}};

}  // namespace output
