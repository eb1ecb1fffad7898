#include "bridge/WriteShapes.h"

#include <algorithm>

#include "base/Texts.h"
#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"
#include "curves/ModelData.h"

namespace {

std::optional<IVGShape> Create(CurveData curve) {
  if (curve.paths.empty()) return std::nullopt;
  return ActiveDocument().ActiveLayer().CreateCurve(IVGCurve::Create(std::move(curve)));
}

std::optional<IVGShape> Create(CurveData curve, const TShapeColor& style) {
  const auto shape = Create(std::move(curve));
  if (!shape) return shape;
  OutlineStyle outline;
  outline.width = std::max(style.Width, kHairline);
  if (style.Outline >= 0) {
    outline.color = IVGColor::FromPacked(style.Outline);
  } else {
    outline.type = VGOutlineType::None;
  }
  shape->Outline().Assign(IVGOutline(outline));
  if (style.Fill >= 0) shape->Fill().SetColor(IVGColor::FromPacked(style.Fill));
  return shape;
}

}  // namespace

IVGCurve CurveOf(const TZelkOneCurve& curve) { return IVGCurve::Create(DataOf(curve)); }

std::optional<IVGShape> CreateShapeInDocument(const TZelkOnePath& path) {
  return Create(DataOf(path), BlackOutline());
}

std::optional<IVGShape> CreateShapeInDocument(const TZelkOneShape& shape) {
  return Create(DataOf(shape.Curve), shape.Color);
}

std::optional<IVGShape> CreateIDrawShape(const TZelkOneCurve& curve) {
  if (!GetHostState().HasDocument) return std::nullopt;
  return Create(OpenDataOf(curve));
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
