// Work on all cores at once. What the work throws is thrown again here; the rest still ends first.
#pragma once

#include <functional>
#include <limits>

#include "base/Progress.h"

// Runs work(0) in this thread and work(1), work(2)... in others, one for each core but no more than
// `most`.
void OnAllCores(const std::function<void(int thread)>& work,
                int most = std::numeric_limits<int>::max());

// Runs work(0) to work(count - 1), in any order.
void ForAll(int count, const std::function<void(int index)>& work);

// This ForAll works in batches and moves the bar within its stretch. It returns false when stopped.
struct BarStretch {
  double from = 0, to = 1;
  double At(double part) const { return from + (to - from) * part; }
};
bool ForAll(int count, const std::function<void(int index)>& work, Progress& progress,
            BarStretch stretch = {});
