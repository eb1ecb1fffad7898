// Finds curves that lie on top of each other. Only their lengths and boxes are compared.
#pragma once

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
  friend bool operator==(const CurveExtent&, const CurveExtent&) = default;
};

// Marks every curve that agrees with an earlier one. Among paths, the earlier one must itself be
// unmarked.
std::vector<bool> MarkDuplicates(const std::vector<CurveExtent>& curves, const DuplicateRule& rule,
                                 Progress& progress);

// Warns when the selection will be converted, and ends the work when it holds no curve even then.
// The drawing stays as it is.
void CheckCurvesToCompare();

// Tells how many duplicates the selection has, and deletes or shows them as the user answers.
void FindDuplicates(const DuplicateRule& rule, Progress& progress);

}  // namespace cleanup
