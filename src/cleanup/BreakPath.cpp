#include "cleanup/BreakPath.h"

#include <algorithm>

#include "curves/CurveEdit.h"

namespace cleanup {

namespace {

void AppendSegment(CurveData& curve, const Bezier& segment, VGNodeType endType) {
  const int path = static_cast<int>(curve.paths.size()) - 1;
  AppendBezier(curve, path, segment);
  curve.paths.back().nodes.back().type = endType;
}

}  // namespace

CurveData BrokenAt(const CurvePath& path, std::vector<PathPlace> places) {
  if (places.empty()) return {{path}};
  std::ranges::sort(places, {},
                    [](const PathPlace& at) { return std::pair(at.segment, at.parameter); });
  CurveData pieces;
  AddSubPath(pieces, path.nodes.front().position);
  auto place = places.begin();
  for (int i = 0; i < path.SegmentCount(); ++i) {
    const Bezier whole = SegmentOf(path, i);
    double from = 0;
    for (; place != places.end() && place->segment == i && from < 1; ++place) {
      const bool atEnd = LengthOf(PartOf(whole, place->parameter, 1)) < kSameNode;
      const double to = atEnd ? 1 : place->parameter;
      const Bezier part = PartOf(whole, from, to);
      if (atEnd || LengthOf(part) >= kSameNode) {
        AppendSegment(pieces, part, VGNodeType::Cusp);
        from = to;
      }
      AddSubPath(pieces, pieces.paths.back().nodes.back().position);
    }
    while (place != places.end() && place->segment == i) ++place;
    if (from < 1) AppendSegment(pieces, PartOf(whole, from, 1), path.SegmentEnd(i).type);
  }
  // A break at the first node has left the first or the last piece without a segment.
  if (path.closed && pieces.paths.front().nodes.size() > 1 &&
      pieces.paths.back().nodes.size() > 1) {
    ContinueAlong(pieces, pieces.paths.front());
    DeletePath(pieces, 0);
  }
  DropEmptyPaths(pieces);
  return pieces;
}

void ContinueAlong(CurveData& curve, const CurvePath& other) {
  for (int i = 0; i < other.SegmentCount(); ++i)
    AppendSegment(curve, SegmentOf(other, i), other.SegmentEnd(i).type);
}

}  // namespace cleanup
