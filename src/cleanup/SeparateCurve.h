// Breaks long outlines into open pieces, by bands of one height or by their length.
#pragma once

#include "base/Progress.h"
#include "curves/CurveData.h"

namespace cleanup {

enum class SeparateMethod { kBlockHeight, kCurveLength };

struct Separation {
  SeparateMethod method = SeparateMethod::kBlockHeight;
  double blockSize = 1000;  // the height of a band, or the length of a piece
  bool leaveOriginal = false;
};

// The bands begin at the bottom of `whole`, the box of all curves that are separated together.
CurveData SeparatedCurve(const CurveData& curve, const Separation& separation,
                         const TRectDbl& whole);

// Every selected curve stays one shape. The work is an undo step of its own.
void RunCurveSeparation(const Separation& separation, Progress& progress);

}  // namespace cleanup
