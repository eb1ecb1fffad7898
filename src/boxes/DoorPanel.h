// The outline of a door panel, and in it the line of its raised or routed field.
#pragma once

#include "model/ShapesClass.h"

namespace boxes {

enum class DoorMethod { kArch, kRectangle, kLines };
enum class DoorCorner { kCoved, kRounded, kChamfered };

// Margins are measured from the panel's edges.
struct ArchedField {
  double side = 50;
  double bottom = 50;
  double apex = 30;      // from the top
  double shoulder = 50;  // from the top
  double shoulderWidth = 50;
};
struct InsetField {
  double side = 50;
  double end = 50;  // at the top and at the bottom
  double radius = 25;
  DoorCorner corner = DoorCorner::kCoved;
};
struct CrossingLines {
  double side = 50;
  double end = 50;
};

struct DoorPanel {
  double width = 1000;
  double height = 1000;
  DoorMethod method = DoorMethod::kArch;
  ArchedField arch = {};
  InsetField inset = {};
  CrossingLines lines = {};
};

// A black rectangle whose lower left corner is (0, 0), and the field in red. Margins of more than
// half the panel give crossed lines.
TZelkShapes BuildDoor(const DoorPanel& door);

}  // namespace boxes
