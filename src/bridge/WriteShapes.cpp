#include "bridge/WriteShapes.h"

#include <algorithm>

#include "base/Texts.h"
#include "base/Translate.h"
#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"
#include "curves/ModelData.h"
#include "model/Color.h"

namespace {

constexpr double kThinnest = 0.001;  // mm

IVGColor ColorOf(int packed) {
  const Rgb color = UnpackColor(packed);
  return IVGColor::Rgb(color.red, color.green, color.blue);
}

std::optional<IVGShape> Create(CurveData curve) {
  if (curve.paths.empty()) return std::nullopt;
  return ActiveDocument().ActiveLayer().CreateCurve(IVGCurve::Create(std::move(curve)));
}

std::optional<IVGShape> Create(CurveData curve, const TShapeColor& style) {
  const auto shape = Create(std::move(curve));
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

void ReplaceCurve(const IVGShape& shape, const TZelkOneCurve& curve) {
  CurveData data = DataOf(curve);
  if (data.paths.empty()) throw HostError(TranslateText(texts::kCannotProcess));
  shape.SetCurve(IVGCurve::Create(std::move(data)));
}
