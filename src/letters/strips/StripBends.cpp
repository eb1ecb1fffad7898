// The true geometry of a bend: its circle has its centre where the parallels of the two runs cross.
#include <numbers>

#include "letters/strips/EdgeRoll.h"
#include "letters/strips/StripRuns.h"
#include "model/BoxTree.h"
#include "model/Corner.h"
#include "model/PathWalk.h"

namespace letters {

namespace {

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

struct BendLengths {
  double leafEnd, leafStart;  // of the run before the bend, and of the one after it
  double halfArc;

  double Taken() const { return leafEnd + leafStart - 2 * halfArc; }
};

// Along a curved leaf the neutral line is longer or shorter than the outline.
BendLengths LengthsOf(const TIntersectionNode& bend, const TZelkOnePath& source,
                      const TZelkOnePath& target, double angle,
                      const TEdgeRollThicknessParameters& parameters) {
  const double neutral = parameters.MaterialWidth * parameters.MaterialBendKerf;
  const auto wayAt = [&](TNodeSimple touch) {
    return VectorAngle({}, LeftOf(bend.Node - touch) * (angle > 0 ? 1 : -1));
  };
  const auto arriving = target.Segment.back().ApproxNode().last(2);
  const auto leaving = source.Segment.front().ApproxNode().first(2);
  const double turnBefore =
      AngleTurn(wayAt(bend.NodeOnTarget), VectorAngle(arriving[0], arriving[1]));
  const double turnAfter = AngleTurn(VectorAngle(leaving[0], leaving[1]), wayAt(bend.NodeOnSource));
  const double sweep = AngleBetween(bend.NodeOnSource, bend.Node, bend.NodeOnTarget);
  return {bend.OffsetTarget + neutral * turnBefore, bend.OffsetSource + neutral * turnAfter,
          parameters.ArcRadiusAt(angle) * std::abs(sweep) / 2};
}

}  // namespace

std::optional<TIntersectionNode> FindBendIntersection(const TZelkOnePath& source,
                                                      const TZelkOnePath& target, double offset) {
  // A run that comes back from afar is none that the circle could roll along.
  constexpr double kDetour = 1.6;
  const auto sources = OffsetRunPolyline(source, offset);
  const auto targets = OffsetRunPolyline(target, offset);
  std::vector<TRectDbl> boxes;
  for (const TZelkOneSegment& segment : target.Segment) boxes.push_back(segment.BoundBox());
  const BoxTree tree(boxes);
  const TNodeSimple corner = source.Segment.front().StartNode;
  const double length = target.Length();
  std::optional<TIntersectionNode> bend;
  double nearest = kNothing;
  for (std::size_t i = 0; i < sources.size() && sources[i].before < nearest; ++i) {
    // Both touching points lie a radius from the centre.
    tree.Visit(source.Segment[i].BoundBox(), 2 * std::abs(offset), [&](int k) {
      auto found = IntersectRunOffsets(sources[i], targets[k]);
      if (!found) return;
      const double away = found->OffsetSource + length - found->OffsetTarget;
      if (away >= nearest) return;
      found->NodeOnSource = source.GetPointPositionAt_New(found->OffsetSource);
      found->NodeOnTarget = target.GetPointPositionAt_New(found->OffsetTarget);
      found->OffsetTarget = length - found->OffsetTarget;
      if (found->OffsetSource > kDetour * Distance(corner, found->NodeOnSource) ||
          found->OffsetTarget > kDetour * Distance(corner, found->NodeOnTarget))
        return;
      nearest = away;
      bend = found;
    });
  }
  return bend;
}

void FixStripBends(const TZelkOnePath& path, TSegmentsOrder& runs,
                   const TEdgeRollThicknessParameters& parameters, EdgeRollResult& result) {
  constexpr double kBearable = 1;  // mm
  double error = 0;
  for (std::size_t i = 1; i < runs.size(); ++i) {
    TSegmentsOrderOne &before = runs[i - 1], &after = runs[i];
    const TZelkOnePath source = PathOf(path, after), target = PathOf(path, before);
    const double angle = AngleAt(path, after.StartSegment, CornerSight::kFlattening);
    const double radius = parameters.RadiusAt(angle);
    const auto bend = FindBendIntersection(source, target, angle > 0 ? radius : -radius);
    if (!bend) {
      (before.Length2 < after.Length2 ? before : after).CanBend = false;
      continue;
    }
    const BendLengths fixed = LengthsOf(*bend, source, target, angle, parameters);
    if (parameters.FixFace) {
      before.LeafEnd = fixed.leafEnd;
      after.LeafStart = fixed.leafStart;
      before.BendEnd = after.BendStart = fixed.halfArc;
      result.EdgeRollBendShapes.AddShapeCircle(bend->Node, radius);
      result.EdgeRollBendShapes.AddShapeLine(bend->Node, bend->NodeOnSource);
      result.EdgeRollBendShapes.AddShapeLine(bend->Node, bend->NodeOnTarget);
      continue;
    }
    error += fixed.Taken() - BendLengths{before.LeafEnd, after.LeafStart, after.BendStart}.Taken();
    if (std::abs(error) <= kBearable) continue;
    AddCross(result.EdgeRollProblemShapes, path.Segment[after.StartSegment].StartNode,
             parameters.Depth / 4);
    ++result.BendsBesideCurves;
    error = 0;
  }
}

}  // namespace letters
