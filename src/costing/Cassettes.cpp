#include "costing/Cassettes.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "model/SheetLines.h"

namespace costing {

namespace {

bool IsDrawnAsCassette(const TShapeColor& color) {
  constexpr double kSameWidth = 0.0002;  // mm
  return color.Fill < 0 && color.Outline >= 0 &&
         std::abs(color.Width - cassette::kLineWidth) < kSameWidth;
}

bool LiesOn(const TZelkOneShape& line, const TZelkOneShape& sheet) {
  const TZelkOneSegment& first = line.Curve.Path.front().Segment.front();
  const TNodeSimple place = Between(first.StartNode, first.EndNode, 0.5);
  return PointInRect(place, sheet.BoundBox()) && sheet.Curve.IsPointInsideCurve(place);
}

// Unlike other lines on a sheet, such as engraved ones, folds reach its edge, but never beyond.
bool IsFoldOf(const TZelkOneShape& line, const TZelkOneShape& sheet) {
  constexpr double kTouching = 0.01;  // mm
  const TRectDbl box = line.BoundBox(), room = Widened(sheet.BoundBox(), kTouching);
  const auto startsAtEdge = [&](const TZelkOneSegment& segment) {
    return sheet.Curve.DistanceToPoint(segment.StartNode) < kTouching;
  };
  return PointInRect({box.Left, box.Bottom}, room) && PointInRect({box.Right, box.Top}, room) &&
         LiesOn(line, sheet) && std::ranges::any_of(line.Curve.Path, [&](const TZelkOnePath& path) {
           return std::ranges::any_of(path.Segment, startsAtEdge);
         });
}

}  // namespace

std::map<int, TZelkOneCurve> SheetsOfCassettes(const TZelkShapes& shapes) {
  std::vector<int> cuts, marks;
  for (int i = 0; i < shapes.ShapeCount(); ++i) {
    const TShapeColor& color = shapes.Shape[i].Color;
    if (IsDrawnAsCassette(color))
      (color.Outline == cassette::kCutColor ? cuts : marks).push_back(i);
  }
  std::map<int, TZelkOneCurve> sheets;
  std::vector<int> blanks, others;  // Only a blank has folds, also where two lie on each other.
  for (const int cut : cuts) {
    const bool isBlank = std::ranges::any_of(
        marks, [&](int mark) { return IsFoldOf(shapes.Shape[mark], shapes.Shape[cut]); });
    (isBlank ? blanks : others).push_back(cut);
    if (isBlank) sheets[cut] = shapes.Shape[cut].Curve;
  }
  others.insert(others.end(), marks.begin(), marks.end());
  for (const int line : others) {
    const TZelkOneShape& shape = shapes.Shape[line];
    const auto blank =
        std::ranges::find_if(blanks, [&](int cut) { return LiesOn(shape, shapes.Shape[cut]); });
    if (blank == blanks.end()) continue;
    sheets[line] = {};
    if (shape.Color.Outline != cassette::kCutColor) continue;
    for (const TZelkOnePath& hole : shape.Curve.Path) sheets[*blank].AddPath(hole);
  }
  for (auto& [shape, sheet] : sheets) sheet.TypePaths();
  return sheets;
}

}  // namespace costing
