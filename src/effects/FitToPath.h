// Places the selected shapes, in the order of selecting, along the curve that was selected last.
#pragma once

#include "base/Progress.h"

namespace effects {

// The steps from centre to centre are equal, or the gaps between the shapes' widths.
enum class Distribution { kCentres, kGaps };
enum class FitRotation { kNone, kAlongCurve, kRandom };
enum class FitDistance { kAuto, kSet };  // Auto spreads the shapes over the whole guide.

struct FitSettings {
  Distribution distribution = Distribution::kCentres;
  bool useRotationCentre = false;
  FitRotation rotation = FitRotation::kNone;
  FitDistance distance = FitDistance::kAuto;
  double distanceValue = 50;
};

// A stopped job leaves nothing.
void FitToPath(const FitSettings& settings, Progress& progress);

}  // namespace effects
