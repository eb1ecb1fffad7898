// Groups or combines each selected shape with those that lie on it.
#pragma once

#include "base/Progress.h"

namespace cad {

enum class SandwichQuality { kOutlines, kBoxes };
enum class SandwichMethod { kGroup, kCombine };

struct SandwichSettings {
  SandwichQuality quality = SandwichQuality::kOutlines;
  SandwichMethod method = SandwichMethod::kGroup;
};

void SandwichGroup(const SandwichSettings& settings, Progress& progress);

}  // namespace cad
