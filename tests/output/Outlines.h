// Measures what a machine would draw against what the user has drawn.
#pragma once

#include <span>
#include <vector>

#include "bridge/Selection.h"
#include "desk/ToolRun.h"
#include "model/ShapesClass.h"

namespace output {

inline TZelkOnePath PathThrough(const TNodeSimpleArr& points) {
  TZelkOnePath path;
  for (std::size_t i = 1; i < points.size(); ++i)
    path.AddSegment(TZelkOneSegment::MakeLine(points[i - 1], points[i]));
  return path;
}

// It runs clockwise from its lower left corner.
inline TZelkOnePath SquarePath(double x, double y, double side) {
  return PathThrough({{x, y}, {x, y + side}, {x + side, y + side}, {x + side, y}, {x, y}});
}

inline TZelkShapes ShapesOfPaths(const std::vector<TZelkOnePath>& paths) {
  TZelkShapes shapes;
  for (const TZelkOnePath& path : paths) shapes.AddShapeFromPath(path);
  return shapes;
}

// All selected paths, flattened so finely that they stand for the curves.
inline TZelkOneCurve SelectedOutlines(ToolRun& run) {
  TZelkShapes shapes;
  run.Do([&] { ReadSelection(shapes); });
  TZelkOneCurve outlines;
  for (const TZelkOneShape& shape : shapes.Shape) {
    for (const TZelkOnePath& path : shape.Curve.Path) outlines.AddPath(path);
  }
  outlines.ApproximateCurve(10, 1e-6);
  return outlines;
}

}  // namespace output
