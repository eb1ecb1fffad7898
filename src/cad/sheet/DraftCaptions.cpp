#include "cad/sheet/DraftCaptions.h"

#include "base/Numbers.h"
#include "base/Rounding.h"
#include "bridge/WriteShapes.h"

namespace cad {

namespace {

// These are distances from the view, in millimetres.
constexpr double kDimensionLine = 8, kExtensionEnd = 10, kCaptionPlace = 12;

IVGColor Ink() { return IVGColor::Rgb(55, 55, 55); }

std::string FormatDimension(double millimetres, const SizeFormat& format) {
  return GeneralText(CutToDecimals(millimetres, format.decimals, format.unit.millimetres)) + " " +
         std::string(format.unit.name);
}

IVGShape DrawLines(const IVGLayer& layer, const TZelkOneCurve& lines) {
  constexpr double kWidth = 0.2;
  const IVGShape shape = layer.CreateCurve(CurveOf(lines));
  shape.Outline().SetWidth(kWidth);
  shape.Outline().SetColor(Ink());
  return shape;
}

// `side` is the direction from the view to the text. Beside the view the text is turned upright.
IVGShape DrawCaption(const IVGShape& view, std::string_view caption, TNodeSimple side) {
  constexpr double kPoints = 18;
  const IVGShape text = view.Layer().CreateText(0, 0, caption, "Arial", kPoints);
  if (side.X != 0) text.Rotate(90);
  const TRectDbl around = Widened(view.Box(), kCaptionPlace), own = text.Box();
  const TNodeSimple offset{side.X * (around.Width() + own.Width()) / 2,
                           side.Y * (around.Height() + own.Height()) / 2};
  const TNodeSimple way = around.Centre() + offset - own.Centre();
  text.Move(way.X, way.Y);
  return text;
}

}  // namespace

IVGShape AddDraftDimensions(const IVGShape& view, const TRectDbl& real, const SizeFormat& format) {
  constexpr int kArrowhead = 4;
  const auto [left, top, right, bottom] = view.Box();
  TZelkOneCurve extensions, dimensions;
  for (const double x : {left, right})
    extensions.AddPathLine({x, bottom}, {x, bottom - kExtensionEnd});
  for (const double y : {bottom, top})
    extensions.AddPathLine({right, y}, {right + kExtensionEnd, y});
  dimensions.AddPathLine({left, bottom - kDimensionLine}, {right, bottom - kDimensionLine});
  dimensions.AddPathLine({right + kDimensionLine, bottom}, {right + kDimensionLine, top});

  const IVGShape extensionLines = DrawLines(view.Layer(), extensions);
  const IVGShape dimensionLines = DrawLines(view.Layer(), dimensions);
  dimensionLines.Outline().SetArrows(kArrowhead, kArrowhead);
  const IVGShape width = DrawCaption(view, FormatDimension(real.Width(), format), {0, -1});
  const IVGShape height = DrawCaption(view, FormatDimension(real.Height(), format), {1, 0});
  for (const IVGShape& text : {width, height}) text.Fill().SetColor(Ink());
  return IVGShapeRange({view, height, width, dimensionLines, extensionLines}).Group();
}

IVGShape AddDraftScaleCaption(const IVGShape& view, std::string_view caption) {
  return IVGShapeRange({view, DrawCaption(view, caption, {0, 1})}).Group();
}

}  // namespace cad
