// Puts the width and the height beside the selection, or beside each of its shapes or paths.
#pragma once

#include "base/Progress.h"

namespace cad {

enum class DimensionSide { kOutside, kInside };
enum class DimensionScope { kSelection, kGroup, kShape, kPath };
enum class DimensionUnit { kMillimetre, kMetre, kInch };

struct DimensionSettings {
  DimensionSide side = DimensionSide::kOutside;
  DimensionScope scope = DimensionScope::kSelection;
  DimensionUnit unit = DimensionUnit::kMillimetre;
};

// The dimensions form one group, which joins the selection.
void CreateDimensions(const DimensionSettings& settings, Progress& progress);

}  // namespace cad
