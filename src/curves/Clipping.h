// Finds the boundary of what closed paths cover together. The polygon clipper decides on finely
// flattened outlines which parts of them it is made of; those parts come back as curves: whole and
// bit for bit where they were not cut, else cut exactly where they cross.
#pragma once

#include <span>
#include <vector>

#include "curves/CurveData.h"

struct OwnedPath {
  const CurvePath* path = nullptr;  // closed
  int owner = 0;                    // the paths of one owner fill even-odd
};

enum class Cover {
  Union,         // of all owners
  Difference,    // owner 0 without the others
  Intersection,  // owner 0 within the union of the others
  Positive,      // where the winding number, counted counter-clockwise, is above 0
  NonZero,       // where the winding number is not 0
};

struct Boundary {
  CurvePath path;           // starts and runs like the given path from which its first part comes
  int source = 0;           // the index of that path
  bool areaOnLeft = false;  // seen in the direction of the path
};
std::vector<Boundary> BoundariesOf(std::span<const OwnedPath> paths, Cover cover);

// Groups the indexes of paths whose boxes touch, directly or through others. Only paths of one
// group can change each other, and many small jobs are done much sooner than one large one.
std::vector<std::vector<int>> Neighbourhoods(std::span<const OwnedPath> paths);
