// The value behind every curve: sub-paths of nodes with their handles. Millimetres, y up.
//
// A closed path doesn't repeat its first node: its last segment runs from the last node to the
// first, so it ends bit for bit where it starts. No path has a segment of no length, none has only
// one node. (A path is built up from one node; whoever stores a finished curve leaves such paths
// out.)
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "base/HostError.h"
#include "curves/CurveTypes.h"
#include "model/ZelkMath.h"

inline constexpr double kSameNode = 0.001;  // mm; nodes nearer than this become one

// Returns an id for a node or a path. No id is given twice, so a reference to a node that was
// undone never comes to mean another one.
std::uint32_t NewPartId();

struct CurveNode {
  TNodeSimple position;
  TNodeSimple in;        // the handle of the segment that arrives here
  TNodeSimple out;       // the handle of the segment that leaves
  std::uint32_t id = 0;  // names the node, and the segment that leaves it, for good
  VGNodeType type = VGNodeType::Cusp;
  VGSegmentType segment = VGSegmentType::Line;  // of the segment that leaves
  bool selected = false;

  friend bool operator==(const CurveNode&, const CurveNode&) = default;
};

struct CurvePath {
  std::vector<CurveNode> nodes;
  std::uint32_t id = 0;
  bool closed = false;

  int SegmentCount() const { return static_cast<int>(nodes.size()) - (closed ? 0 : 1); }
  const CurveNode& SegmentStart(int segment) const {
    return nodes[static_cast<std::size_t>(segment)];
  }
  const CurveNode& SegmentEnd(int segment) const {
    return nodes[static_cast<std::size_t>(segment + 1) % nodes.size()];
  }
  friend bool operator==(const CurvePath&, const CurvePath&) = default;
};

struct CurveData {
  std::vector<CurvePath> paths;

  friend bool operator==(const CurveData&, const CurveData&) = default;
};

// Curves are shared, and never change while they are. Make them with make_shared<CurveData>.
using CurveRef = std::shared_ptr<const CurveData>;
CurveData& Writable(CurveRef& curve);  // copies the value first when somebody else holds it too

// No coordinate of a drawing is larger than this. Larger ones would only overflow the geometry.
inline constexpr double kFarthest = 1e9;  // mm
bool IsWithinReach(TNodeSimple point);
bool IsWithinReach(const CurveData& curve);
void RequireWithinReach(TNodeSimple point);  // throws HostError
void RequireWithinReach(const CurveData& curve);

// One segment taken out of its path. For a line the controls lie at a third and two thirds.
struct Bezier {
  TNodeSimple start, control1, control2, end;
  bool line = false;
};
inline Bezier StraightLine(TNodeSimple start, TNodeSimple end) {
  const TNodeSimple third = (end - start) * (1.0 / 3);
  return {start, start + third, end - third, end, true};
}
inline Bezier SegmentOf(const CurvePath& path, int segment) {  // from 0
  const CurveNode& start = path.SegmentStart(segment);
  const CurveNode& end = path.SegmentEnd(segment);
  if (start.segment == VGSegmentType::Line) return StraightLine(start.position, end.position);
  return {start.position, start.out, end.in, end.position, false};
}

// A quick measure that is never less than the true length.
inline double ControlPolygonLength(const Bezier& segment) {
  return Distance(segment.start, segment.control1) + Distance(segment.control1, segment.control2) +
         Distance(segment.control2, segment.end);
}

// Returns a circular arc as cubics of a quarter turn at most. `sweep` is in radians, positive
// counter-clockwise.
std::vector<Bezier> ArcAbout(TNodeSimple centre, TNodeSimple start, TNodeSimple end, double sweep);
