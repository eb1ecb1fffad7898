// Which closed paths lie inside which.
#pragma once

#include <span>
#include <vector>

#include "model/ShapesClass.h"

// A point this near to a path lies on it, and so not inside.
inline constexpr double kOnPath = 0.001;

// Looks from a point to the left and counts the crossings with a closed path. Pass every segment
// that Reaches; the others change nothing.
class InsideProbe {
 public:
  explicit InsideProbe(TNodeSimple point) : point_(point) {}
  TRectDbl Reaches() const {
    return {-kNothing, point_.Y + kOnPath, point_.X + kOnPath, point_.Y - kOnPath};
  }
  void Pass(const TZelkOneSegment& segment);
  bool Inside() const { return odd_ && !onPath_; }

 private:
  TNodeSimple point_;
  bool odd_ = false;
  bool onPath_ = false;
};

// For each path, how many others lie around its first point. 0 for open paths.
std::vector<int> NestingDepth(std::span<const TZelkOnePath* const> paths);
