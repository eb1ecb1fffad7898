#include "costing/Cassettes.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "model/SheetLines.h"

namespace costing {

namespace {

constexpr double kTouching = 0.01;  // mm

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

bool LiesIn(const TZelkOnePath& path, const TZelkOnePath& other) {
  const TNodeSimple middle = path.BoundBox().Centre();
  return other.Closed() && other.Width() + other.Height() > path.Width() + path.Height() &&
         PointInRect(middle, other.BoundBox()) && other.IsPointInsidePath(middle);
}

bool Meets(const TZelkOnePath& path, const TZelkOnePath& other) {
  const auto startsThere = [&](const TZelkOneSegment& segment) {
    return other.DistanceToPoint(segment.StartNode) < kTouching;
  };
  return std::ranges::any_of(path.Segment, startsThere) ||
         !path.GetIntersections(other, kTouching).empty();
}

// In a cassette that was combined, all lines have one colour. But a hole keeps clear of the edge
// and of the folds, where a closed fold line ends at the edge or crosses one that does.
TZelkOneCurve WithoutFolds(const TZelkOneCurve& combined) {
  std::vector<const TZelkOnePath*> edges, inner;
  for (const TZelkOnePath& path : combined.Path) {
    if (!path.Closed()) continue;
    const auto isAround = [&](const TZelkOnePath& other) { return LiesIn(path, other); };
    (std::ranges::any_of(combined.Path, isAround) ? inner : edges).push_back(&path);
  }
  TZelkOneCurve sheet;
  for (const TZelkOnePath* edge : edges) sheet.AddPath(*edge);
  for (std::size_t i = 0; i < edges.size(); ++i) {  // The folds join the edges.
    const TZelkOnePath& edge = *edges[i];
    const auto folds = std::ranges::partition(
        inner, [&](const TZelkOnePath* path) { return !Meets(*path, edge); });
    edges.insert(edges.end(), folds.begin(), folds.end());
    inner.erase(folds.begin(), folds.end());
  }
  for (const TZelkOnePath* hole : inner) sheet.AddPath(*hole);
  return sheet;
}

}  // namespace

std::map<int, TZelkOneCurve> SheetsOfCassettes(const TZelkShapes& shapes) {
  std::vector<int> cuts, marks;
  for (int i = 0; i < shapes.ShapeCount(); ++i) {
    const TShapeColor& color = shapes.Shape[i].Color;
    if (IsDrawnAsCassette(color))
      (color.Outline == cassette::kCutColor ? cuts : marks).push_back(i);
  }
  const auto liesOn = [&](int line, int sheet) {
    return LiesOn(shapes.Shape[line], shapes.Shape[sheet]);
  };
  std::map<int, TZelkOneCurve> sheets;
  std::vector<int> blanks, others;  // Only a blank has folds, also where two lie on each other.
  for (const int cut : cuts) {
    const bool isBlank = std::ranges::any_of(marks, [&](int mark) { return liesOn(mark, cut); });
    (isBlank ? blanks : others).push_back(cut);
    if (isBlank) sheets[cut] = shapes.Shape[cut].Curve;
  }
  others.insert(others.end(), marks.begin(), marks.end());
  for (const int line : others) {
    const TZelkOneShape& shape = shapes.Shape[line];
    const auto blank = std::ranges::find_if(blanks, [&](int cut) { return liesOn(line, cut); });
    if (blank == blanks.end()) {
      if (shape.Curve.PathCount() > 1) sheets[line] = WithoutFolds(shape.Curve);
      continue;
    }
    sheets[line] = {};
    if (shape.Color.Outline != cassette::kCutColor) continue;
    for (const TZelkOnePath& hole : shape.Curve.Path) sheets[*blank].AddPath(hole);
  }
  for (auto& [shape, sheet] : sheets) sheet.TypePaths();
  return sheets;
}

}  // namespace costing
