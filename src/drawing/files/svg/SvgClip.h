// What an SVG file shows through a clip path, or through the window of a symbol.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "curves/IndexedPath.h"

class ClipArea {
 public:
  // What any of the areas covers is seen. They lie on the page.
  explicit ClipArea(const std::vector<CurveData>& areas);
  ClipArea(const ClipArea&) = delete;
  ClipArea& operator=(const ClipArea&) = delete;

  bool Hides(const TRectDbl& box) const { return !RectsOverlap(box, box_); }
  bool Cuts(const CurvePath& path) const;  // whether some of the path lies outside
  // Whether a part of the area is hidden that its edge goes round, as by a clip with a hole.
  bool CutsWindowInto(const CurveData& area) const;

 private:
  bool IsOutside(TNodeSimple point) const;
  const std::vector<TNodeSimple>& PointsBeside() const;

  CurveData outline_;
  std::vector<std::size_t> areaOf_;  // of each path
  IndexedCurve index_;
  TRectDbl box_;
  mutable std::optional<std::vector<TNodeSimple>> beside_;
};

struct SvgClip {
  std::shared_ptr<const ClipArea> area;  // which many elements may share
  const SvgClip* outer = nullptr;        // It clips, too.
};
