#include "cad/Covers.h"

#include "base/Rounding.h"
#include "bridge/Stacking.h"
#include "curves/Areas.h"
#include "curves/Closing.h"
#include "curves/CurveMeasure.h"
#include "host/IVGDocument.h"

namespace cad {

namespace {

std::vector<IVGShape> ShapesOfPage() {
  std::vector<IVGShape> shapes;
  for (const IVGShape& shape : ActiveDocument().ActivePage().SelectableShapes().AllShapes()) {
    if (shape.Type() != VGShapeType::Group) shapes.push_back(shape);
  }
  return shapes;
}

std::vector<TRectDbl> BoxesOf(const std::vector<IVGShape>& shapes) {
  std::vector<TRectDbl> boxes;
  for (const IVGShape& shape : shapes) boxes.push_back(shape.Box());
  return boxes;
}

std::vector<const CurveData*> PointersTo(const std::vector<CurveData>& curves) {
  std::vector<const CurveData*> pointers;
  for (const CurveData& curve : curves) pointers.push_back(&curve);
  return pointers;
}

}  // namespace

Covers::Covers() : shapes_(ShapesOfPage()), tree_(BoxesOf(shapes_)) {}

bool Covers::LieOn(const IVGShape& shape, const TRectDbl& box) const {
  bool any = false;
  tree_.Visit(box, -kFitting, [&](std::size_t i) { any = any || shapes_[i].IsInFrontOf(shape); });
  return any;
}

bool Covers::HideSomeOf(const CurveData& area, const IVGShape& shape) const {
  const std::vector<CurveData> covers = InFrontOf(shape, BoxOf(area));
  return !covers.empty() && !Intersected(area, PointersTo(covers)).paths.empty();
}

CurveData Covers::SeenPartOf(const CurveData& area, const IVGShape& shape) const {
  return Trimmed(area, PointersTo(InFrontOf(shape, BoxOf(area))));
}

std::vector<CurveData> Covers::InFrontOf(const IVGShape& shape, const TRectDbl& area) const {
  std::vector<CurveData> outlines;
  tree_.Visit(area, 0, [&](std::size_t i) {
    if (!IsSolid(shapes_[i]) || !shapes_[i].IsInFrontOf(shape)) return;
    CurveData& outline = outlines.emplace_back(shapes_[i].DisplayCurve().View());
    for (int path = 0; path < std::ssize(outline.paths); ++path) CloseOutline(outline, path);
  });
  return outlines;
}

}  // namespace cad
