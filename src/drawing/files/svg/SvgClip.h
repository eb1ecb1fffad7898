// What an SVG file shows through a clip path, or through the window of a symbol.
#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "curves/IndexedPath.h"

// `work` is a budget of edges to look at. Once it is used up, every clip counts as one that cuts,
// and shapes stay whole.

// Takes off what it costs to combine the curves, each as a line that reaches so far to both sides,
// and returns false when the budget is used up.
bool PayForClipping(std::span<const CurveData* const> curves, std::int64_t& work, double reach = 0);

// Whether the path is open, or so narrow that nobody sees what is painted inside.
bool IsHair(const CurvePath& path);

class ClipArea {
 public:
  // The areas of the pages are measured as the clip is.
  ClipArea(CurveData area, std::span<const TRectDbl> pages);
  ClipArea(const ClipArea&) = delete;
  ClipArea& operator=(const ClipArea&) = delete;

  // Returns what any of the parts covers.
  static CurveData Joined(const std::vector<CurveData>& parts, std::int64_t& work);

  bool ShowsPage() const { return showsPage_; }  // What it hides bleeds over the edge of a page.
  bool Hides(const TRectDbl& box) const { return !RectsOverlap(box, box_); }
  // Tells on which side of the clip's edge the whole box lies. This is quick, and `OnEdge` means
  // that it may lie on both.
  VGPlace PlaceOf(const TRectDbl& box) const;
  // Whether some of the curve is hidden. Of a filled one that may be a window that its edge goes
  // round, as by a clip with a hole.
  bool Cuts(const CurveData& curve, bool isFilled, std::int64_t& work) const;
  // Returns what is left of a painted area, or null when that takes too long.
  CurveRef SeenOf(const CurveData& area, std::int64_t& work) const;

 private:
  bool IsOutside(TNodeSimple point) const;
  std::int64_t EdgesNear(const TRectDbl& box) const;
  std::int64_t CrossingsWith(const CurveData& curve, std::int64_t most) const;
  bool Cuts(const CurvePath& path) const;
  bool FollowsEdge(const Bezier& segment) const;
  bool RunsOut(const CurvePath& path, int segment) const;
  bool CutsWindowInto(const CurveData& area) const;
  const std::vector<TNodeSimple>& PointsBeside() const;

  CurveRef area_;
  IndexedCurve index_;
  TRectDbl box_;
  bool showsPage_ = false;
  mutable std::optional<std::vector<TNodeSimple>> beside_;
};

struct SvgClip {
  std::shared_ptr<const ClipArea> area;  // which many elements may share
  const SvgClip* outer = nullptr;        // It clips, too.
};
