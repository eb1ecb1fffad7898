// Finds curves that lie on top of each other, whatever their nodes and direction.
#pragma once

#include <functional>

#include "base/Progress.h"
#include "model/ZelkMath.h"

namespace cleanup {

struct DuplicateRule {
  double tolerance = 0.001;
  bool eachPath = false;  // Paths are compared in place of whole shapes.
};

struct CurveExtent {
  double Length = 0;
  TRectDbl Size;
};

// Marks every curve that repeats an earlier unmarked one, so each has a twin that stays. Only where
// the extents agree is `coincide` asked whether the two curves lie on each other.
std::vector<bool> MarkDuplicates(const std::vector<CurveExtent>& curves, double tolerance,
                                 const std::function<bool(std::size_t, std::size_t)>& coincide,
                                 Progress& progress);

// Warns when the selection will be converted, and ends the work when it holds no curve even then.
// The drawing stays as it is.
void CheckCurvesToCompare();

// Tells how many duplicates the selection has, and deletes or shows them as the user answers.
void FindDuplicates(const DuplicateRule& rule, Progress& progress);

}  // namespace cleanup
