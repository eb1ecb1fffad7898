#include "drawing/PrintedLines.h"

#include <algorithm>

#include "curves/Areas.h"
#include "curves/Contours.h"
#include "curves/CurveEdit.h"
#include "curves/CurveMeasure.h"
#include "curves/ModelData.h"
#include "model/Containment.h"

namespace {

// Tools draw lines to cut up to 1 mm wide, and a contour goes by their middle. Of printed lines
// that are as thin it loses half a millimetre at most. Where a picture is scaled, only lines of up
// to 0.1 mm count as cut lines, since all printed ones must grow with it.
constexpr double kBroad = 1.01;  // mm

CurveData WithoutOpenings(CurveData area) {
  const TZelkOneCurve model = ModelOf(area);
  std::vector<const TZelkOnePath*> paths;
  for (const TZelkOnePath& path : model.Path) paths.push_back(&path);
  const std::vector<int> depth = NestingDepth(paths);
  CurveData outer;
  for (std::size_t i = 0; i < depth.size(); ++i)
    if (depth[i] == 0) outer.paths.push_back(std::move(area.paths[i]));
  return outer;
}

}  // namespace

std::vector<Arrowhead> ArrowheadsOf(const CurveData& curve, const OutlineStyle& outline) {
  std::vector<Arrowhead> heads;
  const auto add = [&](TNodeSimple tip, TNodeSimple direction) {
    const TNodeSimple base = tip - direction * (kArrowLength * outline.width);
    const TNodeSimple aside = LeftOf(direction) * (kArrowWidth / 2 * outline.width);
    heads.push_back({tip, base + aside, base - aside});
  };
  for (const CurvePath& path : curve.paths) {
    if (path.closed || path.nodes.size() < 2) continue;
    const Bezier first = SegmentOf(path, 0), last = SegmentOf(path, path.SegmentCount() - 1);
    if (outline.startArrow) add(first.start, DirectionOf(first, 0) * -1);
    if (outline.endArrow) add(last.end, DirectionOf(last, 1));
  }
  return heads;
}

void PrintedLines::Add(const CurveData& curve, const OutlineStyle& outline,
                       const CurveData& filled) {
  if (outline.type != VGOutlineType::Plain || outline.width < kBroad) return;
  const auto add = [&](const CurveData& lines, std::vector<CurveData>& areas) {
    if (lines.paths.empty()) return;
    areas.push_back(
        StrokeArea(lines, outline.width, outline.cap, outline.join, {outline.mitreLimit}));
    for (const auto& [tip, left, right] : ArrowheadsOf(lines, outline)) {
      CurveData& head = areas.emplace_back();
      AddSubPath(head, tip);
      AppendLine(head, 0, left);
      AppendLine(head, 0, right);
      SetClosed(head, 0, true);
    }
  };
  CurveData closed, open;
  for (std::size_t i = 0; i < curve.paths.size(); ++i)
    (filled.paths[i].closed ? closed : open).paths.push_back(curve.paths[i]);
  add(closed, outlines_);
  add(open, openLines_);
}

std::vector<CurveData> PrintedLines::Areas() const {
  std::vector<CurveData> areas = outlines_;
  std::vector<TRectDbl> boxes;
  for (const CurveData& line : openLines_) boxes.push_back(BoxOf(line));
  std::vector<const CurveData*> lines;
  for (const int i : NearOrder(boxes)) lines.push_back(&openLines_[i]);
  if (!lines.empty()) areas.push_back(WithoutOpenings(Welded(lines)));
  return areas;
}
