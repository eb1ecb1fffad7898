// Reads the selection, has its centre lines found, and writes them into the drawing.
#include "centerline/MakeCenterLines.h"

#include <algorithm>

#include "base/Message.h"
#include "bridge/DocumentJob.h"
#include "bridge/Selection.h"
#include "bridge/WriteShapes.h"
#include "centerline/CenterLine.h"

namespace centerline {

namespace {

// The lines of a text may be a group.
bool IsText(const IVGShape& shape) {
  return std::ranges::all_of(IVGShapeRange({shape}).AllShapes(), [](const IVGShape& part) {
    return part.Type() == VGShapeType::Text || part.Type() == VGShapeType::Group;
  });
}

}  // namespace

void MakeCenterLines(Progress& progress) {
  TZelkShapes shapes;
  if (!ReadSelection(shapes)) return;
  std::vector<TZelkOneCurve> curves;
  std::vector<bool> areTexts;
  for (TZelkOneShape& shape : shapes.Shape) {
    curves.push_back(std::move(shape.Curve));
    areTexts.push_back(IsText(IVGShape(shape.OriginalPointer)));
  }

  const std::vector<TZelkOneCurve> lines = CenterLinesOfCurves(curves, progress, areTexts);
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
