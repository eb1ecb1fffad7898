#include "boxes/walls/Notches.h"

#include <numbers>

#include "base/Message.h"
#include "base/Rounding.h"

namespace boxes {

namespace {

constexpr std::string_view kFloorTooSmall =
    "The notches of the floor run into each other: make it larger, or take thinner material.";

bool MeetAtCorner(const Notch& a, const Notch& b) {
  const auto follows = [](const Notch& before, const Notch& after) {
    return before.run != after.run &&
           before.run->line.Segment.back().EndNode == after.run->line.Segment.front().StartNode;
  };
  return follows(a, b) || follows(b, a);
}

// What is left between two notches must hold a corner of the floor.
double LeastBetween(const FingerShapeOptions& options) { return options.thickness / 10; }

bool RunIntoEachOther(const Notch& a, const Notch& b, const FingerShapeOptions& options) {
  constexpr double kParallel = 1e-9, kSamePoint = 1e-6;
  const auto near = [&](const SegmentList& corners, const Notch& notch) {
    return std::any_of(corners.begin() + 1, corners.end(), [&](const TZelkOneSegment& segment) {
      return !Fits(LeastBetween(options), notch.line.DistanceToPoint(segment.StartNode));
    });
  };
  // Two floors side by side may have notches that touch at their common edge.
  const auto onEdge = [&](TNodeSimple point) {
    return Distance(point, a.line.Segment.front().StartNode) < kSamePoint ||
           Distance(point, a.line.Segment.back().EndNode) < kSamePoint;
  };
  return near(a.line.Segment, b) || near(b.line.Segment, a) ||
         !std::ranges::all_of(a.line.GetIntersections(b.line, kParallel), onEdge);
}

}  // namespace

Notch NotchOf(const Period& period, const Run& run, const ChordIndex& edge,
              const FingerShapeOptions& options) {
  const TZelkOnePath& finger = period.finger;
  const TNodeSimple from = finger.Segment.front().StartNode, to = finger.Segment.back().EndNode;
  const double quarter = std::numbers::pi / 2;
  const double direction = VectorAngle(from, to) + (run.materialLeft ? quarter : -quarter);
  const TNodeSimple inwards = Towards(direction) * options.thickness;
  std::vector<double> shares{0.5};
  if (options.cutsPerQuarter == 3) shares = {1. / 6, 0.5, 5. / 6};
  if (options.cutsPerQuarter == 4) shares = {0.25, 0.5, 0.75};

  TNodeSimpleArr nodes{from, from + inwards};
  for (const double share : shares) {
    const TNodeSimple onChord = Between(from, to, share);
    const auto nearest = edge.Nearest(onChord, Distance(from, to));
    nodes.push_back((nearest ? nearest->position : onChord) + inwards);
  }
  nodes.insert(nodes.end(), {to + inwards, to});
  return {PathThrough(nodes), &run, period.place.Curve};
}

void RefuseFinger(const Run& run, bool curve, const FingerShapeOptions& options) {
  // A single finger stands a quarter of the run from its ends.
  if (Fits(run.line.Length(), 4 * options.thickness)) Refuse(kFloorTooSmall);
  Refuse(curve ? "Fingers stand too near to a corner for this material: raise \"Minimum finger\"."
               : "Fingers stand too near to a corner for this material: raise \"Maximum finger\".");
}

void CheckNotches(const std::vector<Notch>& notches, const FingerShapeOptions& options) {
  std::vector<TRectDbl> boxes;
  for (const Notch& notch : notches) boxes.push_back(notch.line.BoundBox());
  const BoxTree tree(boxes);
  for (int i = 0; i < std::ssize(notches); ++i) {
    tree.Visit(boxes[i], LeastBetween(options), [&](int k) {
      const Notch &a = notches[i], &b = notches[k];
      if (k <= i || !RunIntoEachOther(a, b, options)) return;
      if (!MeetAtCorner(a, b)) Refuse(kFloorTooSmall);
      const Notch& longer = a.run->line.Length() < b.run->line.Length() ? b : a;
      RefuseFinger(*longer.run, longer.curve, options);
    });
  }
}

}  // namespace boxes
