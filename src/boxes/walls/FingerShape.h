// A box on a floor of any shape: the floor with notches along its edge, and for each run of the
// edge between sharp corners a flat wall whose fingers fit them.
#pragma once

#include "model/ShapesClass.h"

namespace boxes {

struct FingerShapeOptions {
  double thickness = 4;
  double depth = 50;  // the height of the walls, fingers included
  bool locks = true;  // a tab and a notch where two walls meet

  bool reliefCuts = true;  // They let a wall bend.
  int cutsPerQuarter = 2;  // of a period on a curve
  int dashes = 1;
  double dashGap = 1;

  bool fingers = true;
  double minFinger = 10;
  double maxFinger = 20;
  int bendingPercent = 0;  // 0: a bent wall is as long as its shorter face, 100: as the longer one
  bool separateFingers = false;  // The notches become pieces beside the unchanged floor.

  double cornerAngle = 30;  // degrees; a turn of so many or more ends a wall
  bool processCorners = true;
  bool keepShapes = false;  // Else each outer contour with its holes is a floor of its own.
  bool legend = false;

  bool Valid() const { return minFinger <= maxFinger && 2 * thickness < depth; }
};

// The floors, finely flattened.
TZelkShapes RegroupShapes(TZelkShapes loaded, bool keepShapes);

// The pieces lie below the floors. One run that is too short for a finger refuses the whole job.
TZelkShapes GenerateFingerJoints(const TZelkShapes& floors, const FingerShapeOptions& options);

}  // namespace boxes
