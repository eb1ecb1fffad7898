// Rounds the corners of curves with one radius.
#pragma once

#include "curves/CurveData.h"

namespace cad {

// The "Enroute" methods ask on which side of its own path a corner's arc lies. The others ask on
// which side of the material, so they swap the two sides in a hole.
enum class FilletMethod { kAll, kInsideOfPath, kOutsideOfPath, kInside, kOutside };

struct FilletSettings {
  double radius = 0.1;
  FilletMethod method = FilletMethod::kAll;
  bool force = false;     // Segments that are too short for the radius are swallowed.
  int threshAngle = 170;  // degrees; a blunter angle is no corner
  int factor = 3;         // A fillet eats no more than so many radii of each side.
};

// Corners that have no room for the radius stay as they are.
CurveData FilletShape(const CurveData& curve, const FilletSettings& settings);

// Tells the user when the selection holds anything but curves.
void FilletSelection(const FilletSettings& settings);

}  // namespace cad
