#include "variable/codes/CodeShapes.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "base/Units.h"
#include "base/Utf8.h"
#include "bridge/Pixels.h"
#include "bridge/WriteShapes.h"

namespace variable {

namespace {

constexpr int kPixelsInModule = 8;  // With fewer, programs blur the edges when they enlarge it.

void RequireRoom(const CodePlace& place) {
  if (place.box.Width() > 0 && place.box.Height() > 0) return;
  throw CodeError("The shape that the code replaces has no width or no height.");
}

Pixels PixelsOf(const Code& code) {
  const auto pixel = [](double modules) { return static_cast<int>(modules) * kPixelsInModule; };
  Pixels pixels(pixel(code.size.X), pixel(code.size.Y), code.look.light);
  for (const TRectDbl& module : code.dark) {
    for (int y = pixel(module.Bottom); y < pixel(module.Top); ++y) {
      for (int x = pixel(module.Left); x < pixel(module.Right); ++x) {
        pixels.Set(x, pixels.Height() - 1 - y, code.look.dark);
      }
    }
  }
  return pixels;
}

// New shapes are only outlined. This one is to be printed, so it gets a fill and no outline.
void MakeSolid(const IVGShape& shape, int color) {
  shape.Outline().Remove();
  shape.Fill().SetColor(IVGColor::FromPacked(color));
}

// A code has hundreds of modules, so they are made where they belong and not fitted afterwards.
IVGShape CreateModules(const Code& code, const CodePlace& place) {
  constexpr double kOverlap = 0.005;  // of a module, so that no light seam shows between them
  const TNodeSimple size = code.size + TNodeSimple{2 * kOverlap, 2 * kOverlap};
  const TRectDbl box = FittedBox(size, place.box, place.fit);
  const double across = box.Width() / size.X, up = box.Height() / size.Y;
  const IVGLayer layer = ActiveDocument().ActiveLayer();
  const IVGShape ground = layer.CreateRectangle(box.Left, box.Bottom, box.Right, box.Top);
  MakeSolid(ground, code.look.light);
  const TRectDbl& first = code.dark.front();
  const IVGShape model =
      layer.CreateRectangle(box.Left + first.Left * across, box.Bottom + first.Bottom * up,
                            box.Left + (first.Right + 2 * kOverlap) * across,
                            box.Bottom + (first.Top + 2 * kOverlap) * up);
  MakeSolid(model, code.look.dark);
  IVGShapeRange modules({model});
  // Copies share what they have in common, so they need less memory than new rectangles.
  for (const TRectDbl& module : std::span(code.dark).subspan(1)) {
    modules.Add(
        model.Duplicate((module.Left - first.Left) * across, (module.Bottom - first.Bottom) * up));
  }
  return IVGShapeRange({ground, modules.Group()}).Group();
}

IVGShape CreateMatrix(const Code& code, const CodePlace& place) {
  RequireRoom(place);
  if (code.look.method == CodeMethod::kVector) return CreateModules(code, place);
  const IVGShape picture = ImportPixels(PixelsOf(code));
  FitInto(picture, place.box, place.fit);
  return picture;
}

IVGShape CreateRectangles(const std::vector<TRectDbl>& boxes, int color) {
  TZelkOneShape shape;
  for (const TRectDbl& box : boxes) {
    shape.Curve.AddPathRectangle({box.Left, box.Bottom}, {box.Right, box.Top});
  }
  shape.ColorSet(color, -1, 0);
  return CreateShapeInDocument(shape).value();
}

IVGShape CreateCaption(const Code& code) {
  constexpr double kLetterSize = 10 / kPoint;
  const IVGShape text =
      ActiveDocument().ActiveLayer().CreateText(0, 0, code.text, "Arial", kLetterSize);
  MakeSolid(text, code.look.dark);
  FitInto(text, code.textBox, FitMode::kEachIfBigger);
  return text;
}

// A unit has a whole number of pixels, so every edge of a bar falls between two of them.
double PixelsInUnit(const BarcodeSettings& settings) {
  const double fineness = settings.quality + 1;
  return std::max(std::ceil(kPixelsInModule * fineness / settings.module), 2 * fineness);
}

}  // namespace

IVGShape CreateQRCodeShape(std::string_view text, const CodeSettings& settings,
                           const CodePlace& place) {
  return CreateMatrix(EncodeQRCode(text, settings.qr), place);
}

IVGShape CreateDataMatrixShape(std::string_view text, const CodeSettings& settings,
                               const CodePlace& place) {
  return CreateMatrix(EncodeDataMatrix(text, settings.dataMatrix), place);
}

IVGShape CreateBarcodeShape(std::string_view text, const CodeSettings& settings,
                            const CodePlace& place) {
  RequireRoom(place);
  const Code code = EncodeBarcode(text, settings.barcode);
  IVGShapeRange parts;
  parts.Add(CreateRectangles({MakeRect({}, code.size)}, code.look.light));
  parts.Add(CreateRectangles(code.dark, code.look.dark));
  if (!Trim(code.text).empty()) parts.Add(CreateCaption(code));
  IVGShape shape = parts.Group();
  if (code.look.method == CodeMethod::kBitmap) {
    shape = shape.ConvertToBitmap(PixelsInUnit(settings.barcode) * kInch);
  }
  if (settings.BarcodeRotate90) shape.Rotate(90);
  FitInto(shape, place.box, place.fit);
  return shape;
}

}  // namespace variable
