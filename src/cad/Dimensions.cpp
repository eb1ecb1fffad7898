#include "cad/Dimensions.h"

#include "base/Message.h"
#include "base/Texts.h"
#include "base/Units.h"
#include "bridge/DocumentJob.h"
#include "cad/Common.h"

namespace cad {

namespace {

constexpr std::string_view kDimensionsMarker = "zelkdimensions";

// Without groups; and without dimensions, which stay selected with what they measure.
IVGShapeRange PartsToMeasure(const IVGShapeRange& shapes) {
  IVGShapeRange parts;
  for (const IVGShape& shape : shapes) {
    if (shape.Name() == kDimensionsMarker) continue;
    if (shape.Type() == VGShapeType::Group)
      parts.Add(PartsToMeasure(shape.Members()));
    else
      parts.Add(shape);
  }
  return parts;
}

std::vector<TRectDbl> BoxesToMeasure(const IVGShapeRange& selection, DimensionScope scope) {
  const IVGShapeRange parts = PartsToMeasure(selection);
  if (parts.Count() == 0) Refuse(texts::kSelectShapes);
  if (scope == DimensionScope::kSelection) return {parts.Box()};
  std::vector<TRectDbl> boxes;
  if (scope == DimensionScope::kGroup) {
    for (const IVGShape& group : selection) {
      const IVGShapeRange members = PartsToMeasure(IVGShapeRange({group}));
      if (members.Count() > 0) boxes.push_back(members.Box());
    }
    return boxes;
  }
  for (const IVGShape& part : parts) {
    if (scope == DimensionScope::kPath && part.Type() == VGShapeType::Curve) {
      for (const IVGSubPath& path : part.Curve().SubPaths()) boxes.push_back(path.Box());
    } else {
      boxes.push_back(part.Box());
    }
  }
  return boxes;
}

// The text grows with the box, so that it can be read when the whole of a large sign is in sight.
void AddDimensions(const TRectDbl& box, const DimensionSettings& settings, IVGShapeRange& made) {
  constexpr VGUnit kUnits[] = {VGUnit::Millimetre, VGUnit::Metre, VGUnit::Inch};
  constexpr double kOffsetInSides = 0.2, kTextInOffsets = 0.4, kLeastPoints = 12;
  const double distance = kOffsetInSides * std::min(box.Width(), box.Height());
  const double offset = settings.side == DimensionSide::kOutside ? distance : -distance;
  const double points = std::max(kTextInOffsets * distance / kPoint, kLeastPoints);
  const VGUnit unit = kUnits[static_cast<int>(settings.unit)];
  const IVGLayer layer = ActiveDocument().ActiveLayer();
  made.Add(layer.CreateDimension({box.Left, box.Bottom}, {box.Left, box.Top},
                                 {box.Right + offset, box.Centre().Y}, unit, points));
  made.Add(layer.CreateDimension({box.Left, box.Top}, {box.Right, box.Top},
                                 {box.Centre().X, box.Bottom - offset}, unit, points));
}

}  // namespace

void CreateDimensions(const DimensionSettings& settings, Progress& progress) {
  DocumentJob job(CadStepName());
  const std::vector<TRectDbl> boxes = BoxesToMeasure(ActiveDocument().Selection(), settings.scope);
  IVGShapeRange made;
  for (std::size_t i = 0; i < boxes.size(); ++i) {
    if (!progress.Step(1.0 * i / boxes.size())) return job.TakeBack();
    AddDimensions(boxes[i], settings, made);
  }
  const IVGShape dimensions = made.Group();
  dimensions.SetName(kDimensionsMarker);
  dimensions.AddToSelection();
}

}  // namespace cad
