// What outlines print beside their paths.
#pragma once

#include <array>
#include <vector>

#include "drawing/Drawing.h"

// The size of an arrowhead, in widths of the outline. Its tip lies on the end of the path.
inline constexpr double kArrowLength = 10, kArrowWidth = 5;

using Arrowhead = std::array<TNodeSimple, 3>;
std::vector<Arrowhead> ArrowheadsOf(const CurveData& curve, const OutlineStyle& outline);

// The areas of outlines that are too broad to be cut. What open lines enclose together belongs to
// them, as it does to a closed one.
class PrintedLines {
 public:
  // `filled` is the same curve, with those paths closed that bound its fill.
  void Add(const CurveData& curve, const OutlineStyle& outline, const CurveData& filled);
  std::vector<CurveData> Areas() const;

 private:
  std::vector<CurveData> outlines_, openLines_;
};
