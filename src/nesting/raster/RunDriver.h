// Finds the order in which shapes are placed best.
#pragma once

#include <chrono>
#include <random>
#include <vector>

#include "base/Progress.h"
#include "nesting/raster/NestingData.h"

namespace nesting {

// Places the shapes of the job, group by group, on the sheets of `layout` and on new ones. What the
// user fixed stays where it is. Told to stop by `progress`, it keeps the best it has.
//
// The search timer counts from `start`. While a search runs, `progress` may set `skipSearch`: then
// no further order is tried.
void NestRun(const NestingJob& job, const std::vector<std::vector<int>>& groups, Layout& layout,
             Progress& progress,
             std::chrono::steady_clock::time_point start = std::chrono::steady_clock::now(),
             const bool& skipSearch = false);

// Swaps each shape with another one near it, within about half of the order.
void ShuffleChunk(std::vector<int>& order, std::mt19937& random);

}  // namespace nesting
