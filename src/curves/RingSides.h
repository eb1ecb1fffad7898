// Where areas touch in a point and along an edge, the polygon clipper sometimes takes an outer ring
// for a hole, or joins an outer ring and a hole into one. What it returns still bounds the right
// area when it fills even-odd.
#pragma once

#include <polyclipping/clipper.hpp>

// Turns such rings, and divides joined ones, so that each has the area to its left.
ClipperLib::Paths WithAreaOnLeft(ClipperLib::Paths rings);
