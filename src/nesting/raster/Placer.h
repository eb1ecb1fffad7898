// Places shapes on sheets, one after the other.
#pragma once

#include <vector>

#include "nesting/raster/ExactSlide.h"
#include "nesting/raster/NestingData.h"

namespace nesting {

// Knows all shapes of a job at all their angles. Several threads may place shapes at once, each on
// a layout of its own.
class Placer {
 public:
  static constexpr int kAllAngles = 56;  // more than any shape has

  explicit Placer(const NestingJob& job);

  // Shapes about as large as one before them in the order start where that one was placed.
  void LinkTwins(const Layout& layout, const std::vector<int>& order);

  // Finds a place for the shape, on a new sheet if need be; false when there is none. Raises `cost`
  // to its top edge, counted through all sheets.
  bool PlaceShape(Layout& layout, int shape, int angleLimit, int& cost) const;

  // Occupies the cells of a shape that PlaceShape placed.
  void CommitShape(Layout& layout, int shape) const;

 private:
  // A shape as it is placed. Its angle is kept in single precision, so that nodes may round to
  // other cells than in the search.
  struct Pose {
    Outline outline;
    Footprint footprint;
  };
  struct Start {
    int sheet = 0;
    int row = 1;
  };

  const Pose& PoseOf(int shape, int angle) const;
  Start TwinStart(const Layout& layout, int shape) const;
  bool MayOpenSheet(const Layout& layout, int shape) const;
  void PlaceOnSheet(Layout& layout, int shape, int sheet, SearchRule rule) const;
  bool LiesAroundAnother(const Layout& layout, int shape) const;
  void SettleShape(Layout& layout, int shape) const;
  void CloseGaps(Layout& layout, int shape) const;

  const NestingJob& job_;
  std::vector<int> looksLike_;                      // -1: no twin before it
  std::vector<std::vector<Candidate>> candidates_;  // of each shape
  PerAngle<Pose> poses_;
  FineOutlines fine_;
};

}  // namespace nesting
