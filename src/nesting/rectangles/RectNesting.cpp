#include "nesting/rectangles/RectNesting.h"

#include <algorithm>

#include "base/Rounding.h"
#include "bridge/DocumentJob.h"
#include "nesting/rectangles/Packing.h"
#include "nesting/session/Result.h"

namespace nesting {

namespace {

// Rounding up would keep the three thirds of a sheet from fitting on it. A line has a box too, and
// what is larger than any sheet need not be measured.
int GrownUnits(double length, const RectNestSettings& settings) {
  constexpr double kLargest = 1e9;
  return static_cast<int>(
      Trunc(std::clamp((length + settings.BinDistance) * RectNestScale, 1.0, kLargest), 1e-3));
}

PackingJob CollectBoundingBoxes(const IVGShapeRange& shapes, const RectNestSettings& settings) {
  PackingJob job{.SheetWidthUnits = GrownUnits(settings.SheetWidth + kFitting, settings),
                 .SheetHeightUnits = GrownUnits(settings.SheetHeight + kFitting, settings),
                 .Genetics_BinCount = settings.Genetics_BinCount,
                 .BinFixAngle = settings.BinFixAngle};
  for (const IVGShape& shape : shapes) {
    const TRectDbl box = shape.Box();
    job.NestBoxes.push_back(
        {GrownUnits(box.Width(), settings), GrownUnits(box.Height(), settings)});
  }
  return job;
}

// The shapes that are too large whichever way they lie leave the selection.
IVGShapeRange WithoutOversized(const IVGShapeRange& shapes, const RectNestSettings& settings) {
  const auto [narrow, wide] = std::minmax(settings.SheetWidth, settings.SheetHeight);
  const double more = settings.BinDistance + kFitting;
  IVGShapeRange kept;
  for (const IVGShape& shape : shapes) {
    const TRectDbl box = shape.Box();
    if (std::max(box.Width(), box.Height()) <= wide + more &&
        std::min(box.Width(), box.Height()) <= narrow + more)
      kept.Add(shape);
  }
  return kept;
}

// Tall and square sheets stand in a row, wide ones in a column.
TNodeSimple CornerOfSheet(int sheet, TNodeSimple origin, const RectNestSettings& settings) {
  const double width = settings.SheetWidth + settings.BinDistance;
  const double height = settings.SheetHeight + settings.BinDistance;
  if (height >= width) return {origin.X - (sheet + 1) * width * 1.2, origin.Y};
  return {origin.X - Trunc(1.2 * width), origin.Y + sheet * height + Trunc(sheet * height * 0.2)};
}

TRectDbl SheetAt(int sheet, TNodeSimple origin, const RectNestSettings& settings) {
  const TNodeSimple corner = CornerOfSheet(sheet, origin, settings);
  return MakeRect(corner, corner + TNodeSimple{settings.SheetWidth, settings.SheetHeight});
}

// What fits on no sheet stays where it is. Sheets that would lie over it move to its left.
TNodeSimple OriginOfSheets(TNodeSimple origin, int last, const IVGShapeRange& leftOut,
                           const RectNestSettings& settings) {
  constexpr double kTouching = 0.001;  // mm
  if (leftOut.Count() == 0) return origin;
  const auto isCovered = [&](const IVGShape& shape) {
    for (int sheet = 0; sheet <= last; ++sheet)
      if (RectsOverlap(SheetAt(sheet, origin, settings), shape.Box(), -kTouching)) return true;
    return false;
  };
  if (std::ranges::any_of(leftOut, isCovered)) origin.X = std::min(origin.X, leftOut.Box().Left);
  return origin;
}

void ApplyNestResult(const TNestResult& result, const IVGShapeRange& shapes,
                     const RectNestSettings& settings) {
  const IVGShapeRange kept = WithoutOversized(shapes, settings);
  kept.Select();
  IVGShapeRange leftOut;
  for (int i = 0; i < shapes.Count(); ++i)
    if (!result.Position[i].Placed) leftOut.Add(shapes.Shape(i + 1));
  const int last = std::ranges::max(result.Position, {}, &TPosition::Sheet).Sheet;
  const TNodeSimple SelectionOrigin = OriginOfSheets(kept.Position(), last, leftOut, settings);
  for (int sheet = 0; settings.Media_OutLine && sheet <= last; ++sheet)
    DrawSheetOutline(SheetAt(sheet, SelectionOrigin, settings));
  for (int i = 0; i < shapes.Count(); ++i) {
    const TPosition& position = result.Position[i];
    if (!position.Placed) continue;
    const IVGShape shape = shapes.Shape(i + 1);
    if (position.Rotated) shape.Rotate(90);
    const TNodeSimple corner = CornerOfSheet(position.Sheet, SelectionOrigin, settings);
    shape.SetPosition(corner.X + 1.0 * position.X / RectNestScale,
                      corner.Y + 1.0 * position.Y / RectNestScale);
  }
}

}  // namespace

std::string NestRectangles(const RectNestSettings& settings, Progress& progress) {
  DocumentJob job(UndoName(), {.referencePoint = VGReferencePoint::BottomLeft});
  const IVGShapeRange shapes = ActiveDocument().Selection();
  const TNestResult result = BestPacking(CollectBoundingBoxes(shapes, settings), progress);
  if (progress.Stopped()) {
    job.TakeBack();
    return {};
  }
  std::vector<std::string> leftOut;
  for (int i = 0; i < shapes.Count(); ++i)
    if (!result.Position[i].Placed) leftOut.push_back(shapes.Shape(i + 1).Name());
  if (result.Length.unplaced < shapes.Count())
    ApplyNestResult(result, shapes, settings);
  else
    job.TakeBack();
  return LeftOutText(leftOut);
}

}  // namespace nesting
