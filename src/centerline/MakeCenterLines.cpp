// Reads the selection, has its centre lines found, and writes them into the drawing.
#include "centerline/MakeCenterLines.h"

#include <algorithm>

#include "base/Message.h"
#include "bridge/DocumentJob.h"
#include "bridge/Selection.h"
#include "bridge/WriteShapes.h"
#include "centerline/CenterLine.h"
#include "curves/CurveMeasure.h"

namespace centerline {

namespace {

Boxes LettersIn(const IVGShape& shape) {
  Boxes boxes;
  for (const IVGShape& part : IVGShapeRange({shape}).AllShapes()) {
    if (part.Type() != VGShapeType::Text) continue;
    const IVGCurve outlines = part.DisplayCurve();
    for (const CurvePath& path : outlines.View().paths) boxes.push_back(BoxOf(path));
  }
  return boxes;
}

}  // namespace

void MakeCenterLines(Progress& progress) {
  TZelkShapes shapes;
  if (!ReadSelection(shapes)) return;
  std::vector<TZelkOneCurve> curves;
  std::vector<Boxes> letters;
  for (TZelkOneShape& shape : shapes.Shape) {
    curves.push_back(std::move(shape.Curve));
    letters.push_back(LettersIn(IVGShape(shape.OriginalPointer)));
  }

  const std::vector<TZelkOneCurve> lines = CenterLinesOfCurves(curves, progress, letters);
  if (progress.Stopped()) return;
  if (std::ranges::none_of(lines, &TZelkOneCurve::HasPath))
    Refuse("No center line found. Select closed shapes with strokes, such as letters.");

  const DocumentJob job;
  IVGShapeRange created;
  for (const TZelkOneCurve& line : lines) {
    if (line.HasPath()) created.Add(ActiveDocument().ActiveLayer().CreateCurve(CurveOf(line)));
  }
  created.Select();
}

}  // namespace centerline
