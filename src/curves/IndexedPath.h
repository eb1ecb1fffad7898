// Paths and curves that are asked many questions. The answers are those of CurveMeasure.h, but only
// the segments near the place are looked at. What is indexed must outlive the index unchanged.
#pragma once

#include "curves/CurveMeasure.h"
#include "model/BoxTree.h"

class IndexedPath {
 public:
  explicit IndexedPath(const CurvePath& path);

  const CurvePath& Path() const { return *path_; }
  const TRectDbl& Box() const { return box_; }

  // The segments that may meet or touch something within the area, in ascending order.
  std::vector<int> SegmentsNear(const TRectDbl& area) const;
  std::optional<PathPlace> NearestPlace(TNodeSimple point, double tolerance) const;
  VGPlace PlaceOf(TNodeSimple point, double tolerance) const;
  std::vector<TNodeSimple> CrossingsWith(const IndexedPath& other) const;

 private:
  const CurvePath* path_;
  TRectDbl box_;
  BoxTree hulls_;
};

std::vector<Meeting> MeetingsOf(const CurvePath& path, const IndexedPath& other);

class IndexedCurve {
 public:
  explicit IndexedCurve(const CurveData& curve);

  const std::vector<IndexedPath>& Paths() const { return paths_; }
  // The paths whose boxes overlap the area, in ascending order.
  std::vector<std::size_t> PathsNear(const TRectDbl& area) const;
  VGPlace PlaceOf(TNodeSimple point, double tolerance) const;

 private:
  std::vector<IndexedPath> paths_;
  ScatteredBoxes boxes_;
};

// The boxes that overlap the area widened by the margin, in ascending order.
std::vector<std::size_t> BoxesNear(const ScatteredBoxes& boxes, const TRectDbl& area,
                                   double margin = 0);
