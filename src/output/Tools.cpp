#include "shell/Tools.h"

namespace output {

void StartCutPlotTool(int subIndex);  // plot/PlotForm.cpp

static const ToolList tools{{1, StartCutPlotTool}};

}  // namespace output
