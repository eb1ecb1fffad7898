// Places one shape against another, and lines shapes up in a row or a column.
#pragma once

namespace cleanup {

// Where the moved shape lies along one axis of the reference. Low is left, or the bottom.
enum class Stand {
  kOutsideLow,
  kOnLowEdge,
  kInsideLow,
  kCentre,
  kInsideHigh,
  kOnHighEdge,
  kOutsideHigh
};

struct Alignment {
  Stand x, y;
};

// Tags 1 to 25 count five rows of five places from the upper left. Tags 26 to 33 go the same way
// through the corners and the middles of the edges.
Alignment AlignmentOf(int tag);

// The shape selected last is the reference, and the other one moves.
void AlignToReference(int tag);

enum class Direction { kHorizontal = 1, kVertical };

struct Distribution {
  double distance = 0;
  double length = 1000;
  bool useLength = false;  // The shapes are spread over the length, whatever the distance.
  bool withOutline = false;
  bool orderBySelection = false;
};

void DistributeSelection(const Distribution& distribution, Direction direction);

}  // namespace cleanup
