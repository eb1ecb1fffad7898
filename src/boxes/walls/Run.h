// The edge of a floor between two sharp corners, and where the fingers of its wall stand.
#pragma once

#include <optional>
#include <vector>

#include "boxes/walls/FingerShape.h"
#include "model/Sides.h"

namespace boxes {

inline constexpr int kFineDepth = 8;  // of the flattening

struct RunEnd {
  // By how many thicknesses the wall goes on beyond the corner: -1 at a convex right angle, where
  // it makes room for the next wall, and 1 at a concave one.
  double corner = 0;
  double allowance = 0;  // It keeps fingers out of a tip that is too narrow for them.
};

struct Run {
  TZelkOnePath line;
  bool materialLeft = false;  // of the direction of travel
  RunEnd start, end;
};

// Finds nearest points on a long path without walking all of it.
class ChordIndex {
 public:
  explicit ChordIndex(const TZelkOnePath& path);

  struct Hit {
    TNodeSimple position;
    double offset = 0;  // along the path
  };
  std::optional<Hit> Nearest(TNodeSimple point, double nearerThan) const;

 private:
  Sides chords_;
  std::vector<double> offsets_;  // of their ends
};

// One period of the joint, with a finger in its middle half. Positions count from the run's start.
struct TOneFinger {
  double Width = 0;
  bool Curve = false;
  double gOffset = 0;
  double gF1 = 0;
  double gF2 = 0;

  double End() const { return gOffset + Width; }
};
using TOneFingerArr = std::vector<TOneFinger>;

// The periods cover the run without gaps. On curves they are as wide as the bend allows.
TOneFingerArr LayOutFingers(const Run& run, const ChordIndex& edge,
                            const FingerShapeOptions& options);

struct Period {
  TOneFinger place;
  TZelkOnePath before, finger, after;  // its stretches of the run
};
std::vector<Period> SplitRunAtFingers(const Run& run, const TOneFingerArr& fingers);

}  // namespace boxes
