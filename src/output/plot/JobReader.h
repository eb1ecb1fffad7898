// Turns curves of the drawing into the records of a plot job.
#pragma once

#include <filesystem>

#include "model/ShapesClass.h"
#include "output/plot/PlotJob.h"

namespace output {

// Replaces the records by the paths of a CMX file, and warns of clipped regions, which are left
// out. False, and the records stay, when the file is missing or damaged: half a job is no job.
bool LoadCMXFile(const std::filesystem::path& file, TCMXRecords& records);

// The same records from shapes that were read directly.
TCMXRecords RecordsOf(const TZelkShapes& shapes);

}  // namespace output
