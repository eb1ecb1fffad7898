#include "host/CurveData.h"

Bezier SegmentOf(const CurvePath& path, int segment) {
  const CurveNode& start = path.SegmentStart(segment);
  const CurveNode& end = path.SegmentEnd(segment);
  if (start.segment == VGSegmentType::Curve) {
    return {start.position, start.out, end.in, end.position, false};
  }
  const TNodeSimple third = (end.position - start.position) * (1.0 / 3);
  return {start.position, start.position + third, end.position - third, end.position, true};
}
