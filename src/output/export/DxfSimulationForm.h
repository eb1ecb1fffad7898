// The window that replays an export: over the curves it draws the arcs and lines of the file.
#pragma once

#include "output/export/DxfModel.h"

namespace output {

void ShowExportSimulation(const TData& model);  // nothing when the file has no line in it

}  // namespace output
