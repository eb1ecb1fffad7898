#include "cutaids/Carrier.h"

#include "bridge/DocumentJob.h"
#include "bridge/Stacking.h"
#include "bridge/WriteShapes.h"
#include "cutaids/MergeBoxes.h"

namespace cutaids {

namespace {

TZelkOneCurve CornersOf(const TRectDbl& box, double size) {
  const auto [left, top, right, bottom] = box;
  const TNodeSimpleArr corners[] = {
      {{left + size, bottom}, {left, bottom}, {left, bottom + size}},
      {{left, top - size}, {left, top}, {left + size, top}},
      {{right - size, top}, {right, top}, {right, top - size}},
      {{right, bottom + size}, {right, bottom}, {right - size, bottom}}};
  TZelkOneCurve curve;
  for (const TNodeSimpleArr& corner : corners) curve.AddPolyLineFromNodesArray(corner);
  return curve;
}

TZelkOneCurve StrokesOf(const TRectDbl& box, TNodeSimple middle, const FourSides& lengths) {
  TZelkOneCurve curve;
  const auto add = [&](TNodeSimple from, TNodeSimple way) {
    if (way != TNodeSimple{}) curve.AddPathLine(from, from + way);
  };
  add({box.Left, middle.Y}, {lengths.left, 0});
  add({box.Right, middle.Y}, {-lengths.right, 0});
  add({middle.X, box.Top}, {0, -lengths.top});
  add({middle.X, box.Bottom}, {0, lengths.bottom});
  return curve;
}

IVGShape DrawCarrier(const TRectDbl& box, const IVGShape& shape, const CarrierSettings& settings) {
  const IVGLayer layer = ActiveDocument().ActiveLayer();
  if (settings.method == CarrierMethod::kCorners) {
    return layer.CreateCurve(CurveOf(CornersOf(box, settings.cornerSize)));
  }
  const IVGShape carrier = layer.CreateRectangle(box.Left, box.Top, box.Right, box.Bottom);
  TZelkOneCurve more;
  if (settings.method == CarrierMethod::kFrame) {
    const TRectDbl outer = Widened(box, settings.frameWidth);
    more.AddPathRectangle({outer.Left, outer.Bottom}, {outer.Right, outer.Top});
  } else if (settings.withStrokes && settings.CanHaveStrokes()) {
    more = StrokesOf(box, shape.Box().Centre(), settings.strokes);
  } else {
    return carrier;
  }
  carrier.ConvertToCurves();
  if (more.HasPath()) carrier.Curve().Append(CurveOf(more));
  return carrier;
}

// The group lies where the shape lay, so that what lies on it stays in sight.
IVGShape GroupWithCarrier(const IVGShape& shape, const IVGShape& carrier) {
  PlaceInFront(carrier, shape);
  return IVGShapeRange({shape, carrier}).Group();
}

}  // namespace

std::vector<std::optional<TRectDbl>> CarrierBoxes(const std::vector<TRectDbl>& shapes,
                                                  const CarrierSettings& settings) {
  const FourSides& offset = settings.offset;
  std::vector<std::optional<TRectDbl>> boxes;
  for (const TRectDbl& box : shapes) {
    boxes.push_back(TRectDbl{box.Left - offset.left, box.Top + offset.top, box.Right + offset.right,
                             box.Bottom - offset.bottom});
  }
  const bool frames = settings.method == CarrierMethod::kFrame;
  if (settings.merge) MergeOverlapping(boxes, frames ? 2 * settings.frameWidth : 0);
  return boxes;
}

void CreateCarriers(const CarrierSettings& settings) {
  const DocumentJob job;
  const IVGShapeRange selection = ActiveDocument().Selection();
  std::vector<TRectDbl> shapeBoxes;
  for (const IVGShape& shape : selection) shapeBoxes.push_back(shape.Box());
  IVGShapeRange result;
  for (const std::optional<TRectDbl>& box : CarrierBoxes(shapeBoxes, settings)) {
    const IVGShape shape = selection.Shape(result.Count() + 1);
    result.Add(box ? GroupWithCarrier(shape, DrawCarrier(*box, shape, settings)) : shape);
  }
  result.Select();
}

}  // namespace cutaids
