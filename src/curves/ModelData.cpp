/*
 * Converts between the model's paths, which are lists of segments, and curve data, whose paths are
 * lists of nodes. On the way in, a path is first appended open, then closed if it was, and then
 * its node types are derived from the handles; OpenDataOf stops after the first step. On the way
 * out, segments are read one at a time and their lengths add up to that of the path.
 */
#include "curves/ModelData.h"

#include <cmath>
#include <numbers>
#include <optional>

#include "curves/CurveEdit.h"
#include "curves/CurveMeasure.h"

namespace {

// Appends the path as an open sub-path and gives its index. A path without segments gives none.
std::optional<int> AppendPath(CurveData& curve, const TZelkOnePath& path) {
  if (path.Segment.empty()) return std::nullopt;
  // The recursion relies on the straightened path no longer being parallel.
  if (path.IsParallel()) return AppendPath(curve, path.Straightened());
  const int index = AddSubPath(curve, path.Segment.front().StartNode);
  // Only the first start node is read; each further segment is taken to begin where the one before
  // it ended.
  for (const TZelkOneSegment& segment : path.Segment) {
    if (segment.Type_ == 0) {
      AppendLine(curve, index, segment.EndNode);
    } else {
      AppendCurve(curve, index, segment.EndNode, segment.StartControlNode, segment.EndControlNode);
    }
  }
  return index;
}

// Between two curves whose handles lie in line a node is smooth, and symmetrical when they are
// equally long.
void SetNodeTypes(CurvePath& path) {
  // This is 179.99 degrees, so the handles may be off a straight line by 0.01 degrees.
  constexpr double kInLine = std::numbers::pi * (1 - 0.01 / 180), kSameLength = 1e-5;
  for (int i = 0; i < path.SegmentCount(); ++i) {
    // The first node of an open path has no segment before it. Its last node starts no segment, so
    // the loop does not reach it.
    if (!path.closed && i == 0) continue;
    const int before = i == 0 ? path.SegmentCount() - 1 : i - 1;
    CurveNode& node = path.nodes[static_cast<std::size_t>(i)];
    if (node.segment != VGSegmentType::Curve ||
        path.SegmentStart(before).segment != VGSegmentType::Curve ||
        std::abs(AngleBetween(node.in, node.position, node.out)) <= kInLine) {
      continue;
    }
    const double in = Distance(node.in, node.position), out = Distance(node.position, node.out);
    node.type = std::abs(in - out) > kSameLength ? VGNodeType::Smooth : VGNodeType::Symmetrical;
  }
}

void AppendFinished(CurveData& curve, const TZelkOnePath& path) {
  const auto index = AppendPath(curve, path);
  if (!index) return;
  // Closing comes before the types, or the first node would be passed over.
  if (path.Closed()) SetClosed(curve, *index, true);
  SetNodeTypes(curve.paths[static_cast<std::size_t>(*index)]);
}

TZelkOneSegment ReadSegment(const CurvePath& path, int index) {
  const CurveNode &start = path.SegmentStart(index), &end = path.SegmentEnd(index);
  TZelkOneSegment segment = TZelkOneSegment::MakeLine(start.position, end.position);
  segment.StartNodeType = static_cast<std::uint8_t>(start.type);
  segment.EndNodeType = static_cast<std::uint8_t>(end.type);
  // The start node holds the kind of the segment, and the handles come from both of its nodes.
  if (start.segment == VGSegmentType::Curve) {
    segment.Type_ = 1;
    segment.StartControlNode = start.out;
    segment.EndControlNode = end.in;
    segment.LengthFromCDR = LengthOf(SegmentOf(path, index));
  }
  return segment;
}

}  // namespace

CurveData DataOf(const TZelkOneCurve& curve) {
  CurveData data;
  for (const TZelkOnePath& path : curve.Path) AppendFinished(data, path);
  // Comes last, since dropping paths could shift the indices used while appending.
  DropEmptyPaths(data);
  return data;
}

CurveData DataOf(const TZelkOnePath& path) {
  CurveData data;
  AppendFinished(data, path);
  DropEmptyPaths(data);
  return data;
}

CurveData OpenDataOf(const TZelkOneCurve& curve) {
  CurveData data;
  for (const TZelkOnePath& path : curve.Path) AppendPath(data, path);
  DropEmptyPaths(data);
  return data;
}

TZelkOneCurve ModelOf(const CurveData& data) {
  TZelkOneCurve curve;
  for (const CurvePath& path : data.paths) curve.AddPath(ModelOf(path));
  curve.TypePaths();
  return curve;
}

TZelkOnePath ModelOf(const CurvePath& source, bool onlyBounds) {
  TZelkOnePath path;
  path.ClosedFromCDR = source.closed;
  // Without segments there is nothing to add up, so the length is measured on the source.
  if (onlyBounds) {
    path.LengthFromCDR = LengthOf(source);
    return path;
  }
  path.Segment.reserve(source.nodes.size());
  for (int i = 0; i < source.SegmentCount(); ++i) {
    path.AddSegment(ReadSegment(source, i));
    path.LengthFromCDR += path.Segment.back().LengthFromCDR;
  }
  return path;
}
