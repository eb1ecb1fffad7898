// The parts of a box of flat sheets that hold each other by fingers, laid out for cutting.
#pragma once

#include "boxes/CutLine.h"

namespace boxes {

struct FingerBox {
  double width = 100;  // of the floor
  double height = 100;
  double depth = 100;      // from the floor up
  bool innerSize = false;  // the sizes are those of the room inside
  int dividers = 0;
  double fingerWidth = 20;  // below 1: straight edges
  double thickness = 3;

  bool withoutCover = false;
  bool slidingLid = false;  // runs in grooves of the sides and the back
  double grooveSize = 3;
  bool lidHole = false;
  double holeSize = 30;

  // Round tools leave inner corners round: with relief they cut a little beyond.
  bool compensatesTool = false;
  double toolDiameter = 1;
  ToolRelief relief = ToolRelief::kDown;
  bool compensatesKerf = false;
  double halfKerf = 0;

  bool locks = false;  // bulges of the fingers, for a tight fit
  double lockSize = 0.1;
  bool overcuts = false;  // round holes in the inner corners
  double overcutSize = 0.1;
};

// Refuses a box that can't be made. The floor's lower left corner is (0, 0).
TZelkShapes GenerateBox(const FingerBox& box);

}  // namespace boxes
