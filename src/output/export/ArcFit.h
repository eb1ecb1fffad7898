// Replaces curves by what machines understand: points within a tolerance first, then the longest
// arcs through them that follow each other without a kink. No arc runs across a node of the curve.
#pragma once

#include "base/Progress.h"
#include "output/export/DxfModel.h"

namespace output {

// Both return false when the user has stopped them. The first also moves the origin.
bool FlattenDxfCurves(TData& model, const ExportSettings& settings, Progress& progress);
bool FitDxfArcs(TData& model, const ExportSettings& settings, Progress& progress);

}  // namespace output
