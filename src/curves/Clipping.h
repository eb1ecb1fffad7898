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
  Positive,      // what the paths run round more often to the left than to the right
};

struct Boundary {
  CurvePath path;           // starts and runs like the given path from which its first part comes
  int source = 0;           // the index of that path
  bool areaOnLeft = false;  // of the direction in which the path runs
};
std::vector<Boundary> BoundariesOf(std::span<const OwnedPath> paths, Cover cover);

// Paths whose boxes touch, directly or through others, as indexes: only these can change each
// other. Many small areas are found much sooner than one large one.
std::vector<std::vector<int>> Neighbourhoods(std::span<const OwnedPath> paths);
