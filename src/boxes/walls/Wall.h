// The wall of one run, laid flat: fingers along both edges, locks at its ends, and relief cuts
// where it must bend. Its origin is its lower left corner.
#pragma once

#include "boxes/walls/Run.h"

namespace boxes {

// Adds the wall's outline and its relief cuts, and returns its length from corner to corner.
double BuildStrip(TZelkOneCurve& walls, TNodeSimple origin, const Run& run,
                  const std::vector<Period>& periods, const FingerShapeOptions& options);

void AddWallNumber(TZelkOneCurve& legend, TNodeSimple origin, int number,
                   const FingerShapeOptions& options);

}  // namespace boxes
