// Outlines with a gap, across which a fill goes on.
#pragma once

#include <span>
#include <vector>

#include "model/ShapesClass.h"

// Of paths that are filled together, the open ones whose fill covers what lies behind their gap. An
// open path on a filled area is a line that is engraved there, and straight ones enclose nothing.
std::vector<std::size_t> FilledBehindGap(std::span<const TZelkOnePath* const> paths);

// Closes these paths, for tools to which the fill counts. The drawing keeps their gaps.
void CloseFilledPaths(TZelkOneShape& shape);
