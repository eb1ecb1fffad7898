// The outlines of shapes that are no curves, at the origin (see ShapeSource), and turned curves.
#pragma once

#include "host/Drawing.h"

CurveData OutlineOf(const ShapeSource& source);

CurveData RectangleOutline(const TRectDbl& box, double radius);  // from the lower left, clockwise
CurveData EllipseOutline(const EllipseSource& ellipse);          // from the right, clockwise
// All glyphs as closed paths of one curve; without paths when nothing is visible. The first base
// line starts at (0, 0).
CurveData TextOutline(const TextSource& text);
inline constexpr double kLinePitch = 1.2;    // from one base line to the next, times the size
double WidthOfText(const TextSource& text);  // of one line, to where the next letter would begin

// Nodes where a curve goes on in its direction are no corners: tools that round corners pass them
// over.
void FindSmoothNodes(CurvePath& path);

// `map` takes a point and returns where it comes to lie.
template <class Map>
CurveData Mapped(CurveData curve, const Map& map) {
  for (CurvePath& path : curve.paths) {
    for (CurveNode& node : path.nodes) {
      node.position = map(node.position);
      node.in = map(node.in);
      node.out = map(node.out);
    }
  }
  return curve;
}
inline CurveData Transformed(const CurveData& curve, const Affine& place) {
  return Mapped(curve, place);
}
