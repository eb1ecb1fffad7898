// The true geometry of a bend: its circle has its centre where the parallels of the two runs cross.
#include <numbers>
#include <optional>

#include "letters/strips/StripRuns.h"
#include "model/BoxTree.h"
#include "model/Corner.h"
#include "model/PathWalk.h"

namespace letters {

namespace {

// The source is the run that leaves the bend, the target the one that arrives.
struct TIntersectionNode {
  TNodeSimple Node;  // the centre
  TNodeSimple NodeOnSource, NodeOnTarget;
  double OffsetSource = 0, OffsetTarget = 0;  // the two leaves
};

// The flattening of one segment, and the same points moved sideways.
struct TNewNodes {
  std::span<const TNodeSimple> Nodes;
  TNodeSimpleArr Nodes2;
  double before = 0;  // the length of the run up to this segment

  // The length along the run that belongs to a point on the moved chord.
  double LengthTo(std::size_t chord, TNodeSimple point) const {
    double length = before;
    for (std::size_t i = 0; i < chord; ++i) length += Distance(Nodes[i], Nodes[i + 1]);
    const double share =
        Distance(Nodes2[chord], point) / Distance(Nodes2[chord], Nodes2[chord + 1]);
    return length + share * Distance(Nodes[chord], Nodes[chord + 1]);
  }
};

TZelkOnePath PathOf(const TZelkOnePath& path, const TSegmentsOrderOne& run) {
  TZelkOnePath part;
  part.Segment.assign(path.Segment.begin() + run.StartSegment,
                      path.Segment.begin() + run.EndSegment + 1);
  return part;
}

// A positive offset goes to the right. A point moves by the mean of its two chords' normals.
std::vector<TNewNodes> OffsetRunPolyline(const TZelkOnePath& run, double offset) {
  const TNodeSimpleArr line = PolylineOf(run);
  const auto aside = [&](std::size_t chord) {
    const double angle = VectorAngle(line[chord], line[chord + 1]) - std::numbers::pi / 2;
    return Towards(angle) * offset;
  };
  std::vector<TNewNodes> segments;
  std::size_t first = 0;
  double before = 0;
  for (const TZelkOneSegment& segment : run.Segment) {
    TNewNodes moved{segment.ApproxNode(), {}, before};
    for (std::size_t i = first; i < first + moved.Nodes.size(); ++i) {
      const TNodeSimple arriving = aside(i > 0 ? i - 1 : 0);
      const TNodeSimple leaving = aside(std::min(i, line.size() - 2));
      moved.Nodes2.push_back(line[i] + Between(arriving, leaving, 0.5));
    }
    first += moved.Nodes.size() - 1;
    before += segment.ApproxLength();
    segments.push_back(std::move(moved));
  }
  return segments;
}

// Both offsets of the result count from the start of their run.
std::optional<TIntersectionNode> IntersectRunOffsets(const TNewNodes& source,
                                                     const TNewNodes& target) {
  const TNodeSimpleArr &a = source.Nodes2, &b = target.Nodes2;
  for (std::size_t i = 0; i + 1 < a.size(); ++i) {
    for (std::size_t k = 0; k + 1 < b.size(); ++k) {
      if (const auto centre = SegmentIntersection(a[i], a[i + 1], b[k], b[k + 1], 0.00001))
        return {{*centre, {}, {}, source.LengthTo(i, *centre), target.LengthTo(k, *centre)}};
    }
  }
  return std::nullopt;
}

// Only segments within `reach` of each other are tried, and the first crossing counts.
std::optional<TIntersectionNode> FindBendIntersection(const TZelkOnePath& source,
                                                      const TZelkOnePath& target, double offset,
                                                      double reach) {
  const auto sources = OffsetRunPolyline(source, offset);
  const auto targets = OffsetRunPolyline(target, offset);
  std::vector<TRectDbl> boxes;
  for (const TZelkOneSegment& segment : target.Segment) boxes.push_back(segment.BoundBox());
  const BoxTree tree(boxes);
  std::optional<TIntersectionNode> bend;
  for (std::size_t i = 0; i < sources.size() && !bend; ++i) {
    tree.Visit(source.Segment[i].BoundBox(), reach, [&](int k) {
      if (!bend) bend = IntersectRunOffsets(sources[i], targets[k]);
    });
  }
  if (!bend) return bend;
  bend->NodeOnSource = source.GetPointPositionAt_New(bend->OffsetSource);
  bend->NodeOnTarget = target.GetPointPositionAt_New(bend->OffsetTarget);
  bend->OffsetTarget = target.Length() - bend->OffsetTarget;
  return bend;
}

}  // namespace

void FixStripBends(const TZelkOnePath& path, TSegmentsOrder& runs,
                   const TEdgeRollThicknessParameters& parameters, TZelkShapes& circles) {
  const double reach = std::max(parameters.BendingRadius, parameters.BendingRadius2);
  for (std::size_t i = 1; i < runs.size(); ++i) {
    TSegmentsOrderOne &before = runs[i - 1], &after = runs[i];
    const double angle = AngleAt(path, after.StartSegment, CornerSight::kFlattening);
    const double radius = parameters.RadiusAt(angle);
    const auto bend = FindBendIntersection(PathOf(path, after), PathOf(path, before),
                                           angle > 0 ? radius : -radius, reach);
    if (!bend) continue;
    const double sweep = AngleBetween(bend->NodeOnSource, bend->Node, bend->NodeOnTarget);
    const double halfArc = parameters.ArcRadiusAt(angle) * std::abs(sweep) / 2;
    if (bend->OffsetSource <= after.LeafStart) {
      after.LeafStart = bend->OffsetSource;
      after.BendStart = halfArc;
    }
    if (bend->OffsetTarget <= before.LeafEnd) {
      before.LeafEnd = bend->OffsetTarget;
      before.BendEnd = halfArc;
    }
    circles.AddShapeCircle(bend->Node, radius);
    circles.AddShapeLine(bend->Node, bend->NodeOnSource);
    circles.AddShapeLine(bend->Node, bend->NodeOnTarget);
  }
}

}  // namespace letters
