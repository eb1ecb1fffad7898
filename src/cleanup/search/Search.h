// Selects the shapes that resemble a master shape, lie inside it, or have a size within a range.
#pragma once

#include <optional>

#include "base/Progress.h"
#include "host/IVGShape.h"

namespace cleanup {

enum class SearchMode { kSameFill, kSameOutline, kSameSize, kInside, kAdvanced, kSizeRange };

// Fill, outline and size are those that the shape had when it became the master.
struct SearchMaster {
  IVGShape MasterShape;
  std::optional<IVGFill> MasterFill;
  std::optional<IVGOutline> MasterOutline;
  double MasterWidth = 0, MasterHeight = 0;  // mm

  static SearchMaster OfSelectedShape();
  std::optional<VGShapeType> Type() const;  // There is none while the shape does not exist.
  bool Allows(SearchMode mode) const;       // It has what this search needs.
};

struct SearchCriteria {
  bool UseFillColor = true, UseOutlineColor = true, UseOutlineWidth = false;
  bool UseShapeSize = false, UseShapeType = false;
  bool UseCurveNodeCount = false, UseCurvePathCount = false;
  bool UseInsideGroups = false, UseActiveLayerOnly = false;
  double RangeMinWidth = 0, RangeMaxWidth = 1000, RangeMinHeight = 0, RangeMaxHeight = 1000;
};

// Looks through the selection when it holds several shapes, else through the whole document. A
// search that is stopped selects what it has found so far.
void RunSearch(SearchMode mode, const SearchMaster& master, const SearchCriteria& criteria,
               Progress& progress);

}  // namespace cleanup
