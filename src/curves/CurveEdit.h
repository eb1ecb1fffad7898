// Changing a curve's paths and nodes. Nodes and paths elsewhere in the curve keep their ids and
// their coordinates bit for bit. Indexes count from 0. Functions that can refuse throw HostError
// and then have changed nothing.
#pragma once

#include <optional>

#include "curves/Affine.h"
#include "curves/CurveData.h"

struct NodePlace {
  int path = 0;
  int node = 0;
};
// These search by id, starting at `near`, the place where the part was last seen.
std::optional<NodePlace> FindNode(const CurveData& curve, std::uint32_t id, NodePlace near = {});
std::optional<int> FindPath(const CurveData& curve, std::uint32_t id, int near = 0);

int AddSubPath(CurveData& curve, TNodeSimple start);  // the new path's index
void AppendLine(CurveData& curve, int path, TNodeSimple end, bool atStart = false);
// `control1` is the handle at the path's old end and `control2` that at the new node, also with
// `atStart`.
void AppendCurve(CurveData& curve, int path, TNodeSimple end, TNodeSimple control1,
                 TNodeSimple control2, bool atStart = false);
// The segment goes on from the end of the path, wherever its own start lies.
void AppendBezier(CurveData& curve, int path, const Bezier& segment);
void SetClosed(CurveData& curve, int path, bool closed);
void ReversePath(CurveData& curve, int path);
void DeletePath(CurveData& curve, int path);
void AppendPath(CurveData& curve, CurvePath path);               // with ids of its own
void AppendCurveData(CurveData& curve, const CurveData& other);  // copies, with ids of their own
CurveData CopyOfPath(const CurveData& curve, int path);
void DropEmptyPaths(CurveData& curve);  // paths without a segment

// Splits a segment at its parameter (0 to 1) and returns the node there: a new one, or the
// segment's own end when that lies nearer than 0.001 mm. The first half keeps the segment's id.
std::uint32_t InsertNode(CurveData& curve, int path, int segment, double parameter);
void DeleteSegment(CurveData& curve, int path, int segment);
void SetSegmentType(CurveData& curve, int path, int segment, VGSegmentType type);
void SetControl1(CurveData& curve, int path, int segment, TNodeSimple control);
void SetControl2(CurveData& curve, int path, int segment, TNodeSimple control);

void MoveNodeTo(CurveData& curve, NodePlace node, TNodeSimple position);  // its handles go along
void SetNodeType(CurveData& curve, NodePlace node, VGNodeType type);
// Marks the nodes at which the tangent doesn't turn as smooth, so that corner tools pass them over.
void FindSmoothNodes(CurvePath& path);
// Two lines become one line, anything else one cubic with the outer handles. The end node of an
// open path goes with its segment.
void DeleteNode(CurveData& curve, NodePlace node);
void BreakAtNode(CurveData& curve, NodePlace node);
void JoinNodes(CurveData& curve, NodePlace first, NodePlace second);

// `map` takes a point and returns where it comes to lie.
template <class Map = Affine>
CurveData Mapped(CurveData curve, const Map& map) {
  for (CurvePath& path : curve.paths) {
    for (CurveNode& node : path.nodes) {
      node.position = map(node.position);
      node.in = map(node.in);
      node.out = map(node.out);
    }
  }
  return curve;
}
