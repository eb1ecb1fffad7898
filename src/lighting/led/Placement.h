// What all ways of placing LEDs share: the chosen LED, spreading along a path, thinning out.
// Lengths are millimetres and angles degrees.
#pragma once

#include <span>
#include <vector>

#include "host/IVGShape.h"
#include "lighting/led/Catalog.h"
#include "model/ShapesClass.h"

namespace lighting {

enum class LEDRotation { kAlong, kAcross, kNone, kRandom };

struct TFilterLEDs {
  TSingleLED Entry = {};
  IVGShape DiodeShape = {};
  bool UseDiode = true;   // The LEDs are modules of the entry, and else copies of the shape.
  double LEDWidth = 0.1;  // The size is that of the module, the single diode or the shape.
  double LEDHeight = 0.1;
  bool DrawDiodes = true;
  bool FixIntersections = true;
  bool UseDiodeColor = true;  // Else a fill takes the colour of the artwork under each LED.
  LEDRotation Rotate = LEDRotation::kAlong;
  bool BetweenCenters = false;  // Else distances are measured between edges.

  // These turn the distances that the user gave into those between centres.
  double ColStep(double distance) const { return distance + (BetweenCenters ? 0 : LEDWidth); }
  double RowStep(double distance) const { return distance + (BetweenCenters ? 0 : LEDHeight); }
  // For overlaps and in the preview, an LED counts as a disc of this size.
  double Diameter() const { return std::min(LEDWidth, LEDHeight); }
};

struct TOneLED {
  TNodeSimple Centre;
  double Angle = 0;
  int CustomColor = kWhiteLED;
  std::size_t Letter = 0;  // which of the letters it lights
  TNodeSimple First = {};  // the first place of an LED in that letter
};
using TOneLEDArr = std::vector<TOneLED>;

// A slip in a distance can ask for more LEDs than the memory holds.
void RefuseTooMany(double count, double most = 2e6);

// The LED's turn in a row that runs in this direction.
double AngleOfLED(LEDRotation rotation, double direction);

// Every stretch between two corners gets an LED at both ends, and evenly between them as many as
// keep the distance `step`. A closed path without corners gets none when it is shorter than that.
void PlaceLEDsAlongPath(TOneLEDArr& placed, const TZelkOnePath& path, double step,
                        const TFilterLEDs& filter);

struct Disc {
  TNodeSimple centre;
  double radius = 0;
};
// Tells for each disc whether it keeps the gap to all earlier ones that stay.
std::vector<bool> DiscsThatStay(std::span<const Disc> discs, double gap);

// Of two LEDs whose centres are nearer than `distance`, the first stays.
void RemoveOverlappingLEDs(TOneLEDArr& placed, double distance);

}  // namespace lighting
