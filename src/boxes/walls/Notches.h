// The notches of a floor, into which the fingers of its walls go.
#pragma once

#include "boxes/walls/Run.h"

namespace boxes {

struct Notch {
  TZelkOnePath line;  // from the start of the finger into the material, and back to its end
  const Run* run;
  bool curve;  // as in TOneFinger
};

Notch NotchOf(const Period& period, const Run& run, const ChordIndex& edge,
              const FingerShapeOptions& options);

// Refuses notches that run into each other: the floor would fall apart. They come in the order of
// their paths.
void CheckNotches(const std::vector<Notch>& notches, const FingerShapeOptions& options);

// Refuses the job because a finger stands too near to the end of its wall, and says what to change.
[[noreturn]] void RefuseFinger(const Run& run, bool curve, const FingerShapeOptions& options);

}  // namespace boxes
