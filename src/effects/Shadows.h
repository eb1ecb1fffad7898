// Flat black shadows for a group of shapes: on a wall, on the floor, or as the solid of a block.
// Each is one new curve, made in one undo step; the group stays as it is.
#pragma once

#include "base/Progress.h"
#include "host/IVGShape.h"

namespace effects {

struct ShadowEdge {
  bool relief = true;  // a gap between the shapes and their shadow
  double reliefWidth = 10;
  bool band = true;  // runs round the shapes, outside the gap, and merges with the shadow
  double bandWidth = 10;
};

struct WallShadow {
  double right = 10;
  double up = 10;
  ShadowEdge edge{.reliefWidth = 1, .bandWidth = 1};
};

struct FloorShadow {
  double angle = 45;   // degrees; a positive one leans to the right
  double depth = 100;  // percent of the shapes' height, before the angle squashes it
  ShadowEdge edge = {};
};

struct Extrusion {
  double centreX = 100;  // The vanishing point is given in percent of the shapes' width and height.
  double centreY = 100;
  double depth = 10;  // percent of the way to the vanishing point
  bool perspective = true;
  ShadowEdge edge = {};
};

// When they are stopped they throw WorkStopped.
void CastShadow(const IVGShape& source, const WallShadow& wall, Progress progress = {});
void CastShadow(const IVGShape& source, const FloorShadow& floor, Progress progress = {});
void CastShadow(const IVGShape& source, const Extrusion& extrusion, Progress progress = {});

}  // namespace effects
