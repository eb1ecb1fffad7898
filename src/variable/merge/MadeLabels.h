// The labels that merges have made. A later merge begins in the same cells, and would hide them.
#pragma once

#include <set>

#include "host/IVGShape.h"

namespace variable {

bool HoldsText(const IVGShape& shape);  // is one, or a group with one

class MadeLabels {
 public:
  void Add(const IVGShapeRange& labels);
  // Whether one of the new labels lies on an earlier one, or on a part of it that is left. Those of
  // an earlier day are known by their parts. The template has the same ones, and is no label.
  bool LieUnder(const IVGShapeRange& labels, const IVGShapeRange& original) const;

 private:
  std::set<ShapeId> shapes_;  // the labels and their parts, which may have been ungrouped since
};

}  // namespace variable
