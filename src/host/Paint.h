// How shapes look: the one painter for the page on screen, pictures of it and previews.
#pragma once

#include <vector>

#include "host/Desk.h"
#include "host/Drawing.h"

class QPainter;
class QPainterPath;

// Sharper corners are cut off: the length of the tip in outline widths.
inline constexpr double kMitreLimit = 10;

// In any thread. The painter is set up for millimetres, y up.
void PaintShape(QPainter& painter, const desk::PaintedShape& shape);
QPainterPath PainterPathOf(const CurveData& curve);  // even-odd

// What is seen of a page, back to front; none of hidden layers.
std::vector<desk::PaintedShape> PaintingOrder(const Drawing& drawing, ShapeId page);
