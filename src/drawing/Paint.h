// How shapes look: the one painter for the page on screen, pictures of it and previews.
#pragma once

#include <algorithm>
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
  double transparency = 0;      // percent
  std::vector<CurveRef> clips;  // the containers in which it lies
  friend bool operator==(const PaintedShape&, const PaintedShape&) = default;
};

// How far from its path an outline may be seen: the tips of corners and square ends reach beyond
// half its width.
inline double ReachOf(const OutlineStyle& outline) {
  const double tip = outline.join == VGJoin::Mitre ? outline.mitreLimit : 1;
  const double end = outline.cap == VGCap::Square ? 1.5 : 1;  // a little more than its diagonal
  return outline.width / 2 * std::max(tip, end);
}

// This may be called in any thread. The painter must be set up for millimetres, y up.
void PaintShape(QPainter& painter, const PaintedShape& shape);
QPainterPath PainterPathOf(const CurveData& curve);  // even-odd

// Lists what is painted of a page, a group or a shape, back to front, without hidden layers.
std::vector<PaintedShape> PaintingOrder(const Drawing& drawing, ShapeId top);
