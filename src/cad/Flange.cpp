#include "cad/Flange.h"

#include "base/Message.h"
#include "base/Texts.h"
#include "bridge/DocumentJob.h"
#include "bridge/WriteShapes.h"
#include "cad/Common.h"
#include "model/Corner.h"

namespace cad {

namespace {

using std::numbers::pi;

// The ends of the fewest equal chords that stay within the tolerance, without the segment's start.
TNodeSimpleArr ChordEnds(const TZelkOneSegment& segment, double tolerance) {
  constexpr int kMostChords = 7;
  for (int count = 1;; ++count) {
    TNodeSimpleArr ends;
    bool fits = true;
    TNodeSimple start = segment.StartNode;
    for (int i = 1; i <= count; ++i) {
      const TNodeSimple end =
          i == count ? segment.EndNode : segment.GetPointPosition(1.0 * i / count);
      fits = fits && segment.GetDistanceToSegment(Between(start, end, 0.5)) <= tolerance;
      ends.push_back(start = end);
    }
    if (fits || count == kMostChords) return ends;
  }
}

// The polygon on which the strips stand. None of its sides is without length, and a spare node in a
// straight one doesn't cut its strip in two.
TZelkOnePath BaseLineOf(const TZelkOnePath& outline, const FlangeSettings& settings) {
  TNodeSimpleArr corners{outline.ArrayOfNodes(0)};
  for (const TZelkOneSegment& segment : outline.Segment) {
    for (const TNodeSimple end : ChordEnds(segment, settings.tolerance)) {
      if (end != corners.back()) corners.push_back(end);
    }
  }
  corners = WithoutSpareNodes(corners);
  TZelkOnePath base;
  for (std::size_t i = 1; i < corners.size(); ++i)
    base.AddSegment(TZelkOneSegment::MakeLine(corners[i - 1], corners[i]));
  if (settings.gap <= 0 || base.Segment.empty()) return base;
  return base.GetParallelPath(settings.gap, true).Straightened();
}

// How far the side of a strip leans towards the strip's middle, at a corner whose angle is positive
// when it points outwards. A side that would lie flat, and so never reach the depth, stands square.
double LeanAt(double angle, const FlangeSettings& settings) {
  constexpr double kFlat = pi / 2 - 1e-6;
  const double turn = pi - std::abs(angle);
  if (turn / 2 > kFlat || (!settings.rollover && angle > 0)) return 0;
  const double increase = settings.rollover ? Radians(settings.increaseAngle) : 0;
  const double lean = (turn + std::max(increase, angle > 0 ? -2 * turn : 0)) / 2;
  return lean > kFlat ? 0 : lean;
}

TZelkOnePath StripsOn(const TZelkOnePath& base, const FlangeSettings& settings) {
  constexpr double kParallel = 0.00001;
  const int count = base.SegmentCount();
  TZelkOnePath strips;
  for (int i = 0; i < count; ++i) {
    const TNodeSimple a = base.Segment[i].StartNode, b = base.Segment[i].EndNode;
    const TNodeSimple before = base.Segment[(i + count - 1) % count].StartNode;
    const TNodeSimple after = base.Segment[(i + 1) % count].EndNode;
    const auto side = [&](double lean) {
      return Towards(VectorAngle(a, b) + pi / 2 + lean) * (settings.depth / std::cos(lean));
    };
    const TNodeSimple overA = a + side(-LeanAt(AngleBetween(before, a, b), settings));
    const TNodeSimple overB = b + side(LeanAt(AngleBetween(a, b, after), settings));
    const auto tip = SegmentIntersection(a, overA, overB, b, kParallel);
    strips.AddSegment(TZelkOneSegment::MakeLine(a, tip.value_or(overA)));
    if (!tip) strips.AddSegment(TZelkOneSegment::MakeLine(overA, overB));
    strips.AddSegment(TZelkOneSegment::MakeLine(tip.value_or(overB), b));
  }
  return strips;
}

}  // namespace

TZelkShapes BuildFlangeStrips(TZelkShapes outlines, const FlangeSettings& settings) {
  outlines.ApproximateShapes(kFlatteningDepth + 1);
  for (TZelkOneShape& shape : outlines.Shape) {
    for (TZelkOnePath& path : shape.Curve.Path)
      path = StripsOn(BaseLineOf(path, settings), settings);
    shape.ColorSet(-1, 0, kHairline);
  }
  return outlines;
}

void WriteFlangeStrips(const TZelkShapes& outlines, const FlangeSettings& settings) {
  constexpr double kShiftInWidths = 1.5;
  const DocumentJob job(CadStepName());
  const auto group = CreateShapeInDocument(BuildFlangeStrips(outlines, settings), false);
  if (!group) Refuse(texts::kCannotProcess);
  if (settings.moveResult) group->Move(kShiftInWidths * group->Box().Width(), 0);
}

}  // namespace cad
