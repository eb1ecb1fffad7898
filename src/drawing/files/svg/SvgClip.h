// What an SVG file shows through a clip path, or through the window of a symbol.
#pragma once

#include <optional>
#include <vector>

#include "curves/IndexedPath.h"

class SvgClip {
 public:
  // The areas lie on the page. What any of them covers is seen, if `outer` shows it too.
  SvgClip(const std::vector<CurveData>& areas, const SvgClip* outer);
  SvgClip(const SvgClip&) = delete;
  SvgClip& operator=(const SvgClip&) = delete;

  const SvgClip* Outer() const { return outer_; }
  bool Hides(const TRectDbl& box) const { return !RectsOverlap(box, box_); }
  bool Cuts(const CurveData& curve) const;  // whether some of the curve lies outside
  // Whether a part of the area is hidden that its edge goes round, as by a clip with a hole.
  bool CutsWindowInto(const CurveData& area) const;

 private:
  bool IsOutside(TNodeSimple point) const;
  bool RunsOutBetweenEdges(const CurvePath& path) const;
  const std::vector<TNodeSimple>& PointsBeside() const;

  CurveData outline_;
  std::vector<std::size_t> areaOf_;  // of each path
  IndexedCurve index_;
  TRectDbl box_;
  const SvgClip* outer_;
  mutable std::optional<std::vector<TNodeSimple>> beside_;
};
