/*
 * Gives copy-on-write access to shared curves and presents path segments, straight or curved, as
 * cubic Beziers.
 */
#include "host/CurveData.h"

#include <atomic>

CurveData& Writable(CurveRef& curve) {
  if (curve.use_count() == 1) {
    // Another thread may just have let go of it: its reading comes before our writing.
    std::atomic_thread_fence(std::memory_order_acquire);
  } else {
    // Other holders keep the unchanged curve; only this reference moves to the copy.
    curve = std::make_shared<CurveData>(*curve);
  }
  return const_cast<CurveData&>(*curve);
}

Bezier StraightLine(TNodeSimple start, TNodeSimple end) {
  // The handles lie at the thirds: on a line from 0 to 9, at 3 and 6.
  const TNodeSimple third = (end - start) * (1.0 / 3);
  return {start, start + third, end - third, end, true};
}

Bezier SegmentOf(const CurvePath& path, int segment) {
  const CurveNode& start = path.SegmentStart(segment);
  const CurveNode& end = path.SegmentEnd(segment);
  if (start.segment == VGSegmentType::Line) return StraightLine(start.position, end.position);
  return {start.position, start.out, end.in, end.position, false};
}
