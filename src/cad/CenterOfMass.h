// Finds and marks the point at which a flat part of even thickness balances.
#pragma once

#include "base/Progress.h"
#include "model/ShapesClass.h"

namespace cad {

enum class MassMethod { kHigh, kMiddle, kLow, kBitmap };
enum class MassMarker { kCircle, kCross };

struct CenterOfMassSettings {
  MassMethod method = MassMethod::kHigh;
  bool together = false;  // All shapes have one centre.
  MassMarker marker = MassMarker::kCircle;
  double markerSize = 5;
};

// Open lines have none. In the bitmap method, what they enclose has one, and so have closed ones
// without area.
TNodeSimpleArr CentersOfMass(TZelkShapes shapes, const CenterOfMassSettings& settings,
                             Progress& progress);

// Returns false when the selection could not be read, which the user has then been told.
bool MarkCenterOfMass(const CenterOfMassSettings& settings, Progress& progress);

}  // namespace cad
