// The cut/plot tool's dealings with the drawing: it reads the selection, and marks what was cut.
#pragma once

#include <optional>

#include "base/Progress.h"
#include "output/plot/PlotJob.h"

namespace output {

// Leaves the drawing as it was, and tells the user of shapes that can't be cut and, if wanted, of
// duplicates. None when there is nothing to cut, or the user has stopped it.
std::optional<PlotJob> ReadPlotJob(bool showDuplicates, Progress& progress);

// Lays a crossed-out veil over the selection, so that nobody cuts it a second time.
void MarkPlottedArea(const PlotJob& job);

}  // namespace output
