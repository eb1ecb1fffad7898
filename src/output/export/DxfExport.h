// Writes the outlines of the selection to a DXF or HPGL file. The drawing stays as it is.
#pragma once

#include <filesystem>
#include <optional>

#include "base/Progress.h"
#include "output/export/DxfModel.h"

namespace output {

// Returns what was written, or nothing when the user has stopped it. After a failure, which is
// thrown, a file of that name is what it was before.
std::optional<TData> ExportSelection(const std::filesystem::path& file,
                                     const ExportSettings& settings, Progress& progress);

}  // namespace output
