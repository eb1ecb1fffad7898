#include "bridge/WriteShapes.h"

#include <cmath>
#include <numbers>

#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"
#include "curves/CurveEdit.h"
#include "model/Color.h"

namespace {

constexpr double kThinnest = 0.001;  // mm

// Appends the path's segments as a sub-path; its index, or none without segments.
std::optional<int> AppendPath(CurveData& curve, const TZelkOnePath& path) {
  if (path.Segment.empty()) return std::nullopt;
  const int index = AddSubPath(curve, path.Segment.front().StartNode);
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
  constexpr double kInLine = std::numbers::pi * (1 - 0.01 / 180), kSameLength = 1e-5;
  for (int i = 0; i < path.SegmentCount(); ++i) {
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

IVGColor ColorOf(int packed) {
  const Rgb color = UnpackColor(packed);
  return IVGColor::Rgb(color.red, color.green, color.blue);
}

CurveData DataOf(const TZelkOneCurve& curve) {
  CurveData data;
  for (const TZelkOnePath& path : curve.Path) {
    const auto index = AppendPath(data, path);
    if (!index) continue;
    if (path.Closed()) SetClosed(data, *index, true);
    SetNodeTypes(data.paths[static_cast<std::size_t>(*index)]);
  }
  return data;
}

std::optional<IVGShape> Create(CurveData curve) {
  DropEmptyPaths(curve);
  if (curve.paths.empty()) return std::nullopt;
  return ActiveDocument().ActiveLayer().CreateCurve(IVGCurve::Create(std::move(curve)));
}

std::optional<IVGShape> Create(const TZelkOneCurve& curve, const TShapeColor& style) {
  const auto shape = Create(DataOf(curve));
  if (!shape) return shape;
  OutlineStyle outline;
  outline.width = std::max(style.Width, kThinnest);
  if (style.Outline >= 0) {
    outline.color = ColorOf(style.Outline);
  } else {
    outline.type = VGOutlineType::None;
  }
  shape->Outline().Assign(IVGOutline(outline));
  if (style.Fill >= 0) shape->Fill().SetColor(ColorOf(style.Fill));
  return shape;
}

}  // namespace

IVGCurve CurveOf(const TZelkOneCurve& curve) { return IVGCurve::Create(DataOf(curve)); }

std::optional<IVGShape> CreateShapeInDocument(const TZelkOnePath& path) {
  TZelkOneCurve curve;
  curve.AddPath(path);
  TShapeColor black;
  black.Outline = 0;
  return Create(curve, black);
}

std::optional<IVGShape> CreateShapeInDocument(const TZelkOneShape& shape) {
  return Create(shape.Curve, shape.Color);
}

std::optional<IVGShape> CreateIDrawShape(const TZelkOneCurve& curve) {
  if (!GetHostState().HasDocument) return std::nullopt;
  CurveData data;
  for (const TZelkOnePath& path : curve.Path) AppendPath(data, path);
  return Create(std::move(data));
}

std::optional<IVGShape> CreateShapeInDocument(const TZelkShapes& shapes, bool withCommandGroup) {
  std::optional<DocumentJob> job;
  if (withCommandGroup) job.emplace();
  IVGShapeRange written;
  for (const TZelkOneShape& shape : shapes.Shape) {
    if (const auto created = CreateShapeInDocument(shape)) written.Add(*created);
  }
  if (written.Count() == 0) return std::nullopt;
  const IVGShape group = written.Group();
  IVGShapeRange({group}).Select();
  return group;
}
