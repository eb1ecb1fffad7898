#include "bridge/CurveCuts.h"

void CutAt(const IVGCurve& curve, std::span<const TNodeSimple> points, double margin) {
  for (const TNodeSimple point : points) {
    const auto hit = curve.SegmentAt(point.X, point.Y, margin);
    if (!hit) continue;
    const IVGNode node = hit->segment.AddNode(hit->parameter);
    if (node.SegmentBefore() && node.SegmentAfter()) node.Break();
  }
}

bool RemoveSegmentAt(const IVGCurve& curve, TNodeSimple point, double margin) {
  const auto hit = curve.SegmentAt(point.X, point.Y, margin);
  if (hit) hit->segment.Delete();
  return hit.has_value();
}
