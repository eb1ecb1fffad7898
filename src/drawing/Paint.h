// How shapes look: the one painter for the page on screen, pictures of it and previews.
#pragma once

#include <vector>

#include "drawing/Drawing.h"

class QPainter;
class QPainterPath;

// A shape as it is painted. Its pieces are immutable, so any thread may paint it.
struct PaintedShape {
  ShapeId id = kNoShape;
  CurveRef curve;
  FillStyle fill;
  OutlineStyle outline;
  std::shared_ptr<const std::string> picture;  // a file, drawn into the curve's four corners
  TRectDbl box;
};

// Sharper corners are cut off: the length of the tip in outline widths.
inline constexpr double kMitreLimit = 10;

// In any thread. The painter is set up for millimetres, y up.
void PaintShape(QPainter& painter, const PaintedShape& shape);
QPainterPath PainterPathOf(const CurveData& curve);  // even-odd

// What is seen of a page, back to front; none of hidden layers.
std::vector<PaintedShape> PaintingOrder(const Drawing& drawing, ShapeId page);
