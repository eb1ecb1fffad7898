// Painting curves that Qt would take seconds for: those that reach far beyond the picture, and
// outlines of very many segments.
#pragma once

#include <QPointF>

#include "curves/CurveData.h"

class QPainter;
class QPen;

inline QPointF PointOf(TNodeSimple node) { return {node.X, node.Y}; }

// A curve that fills and runs like the given one within the area, and stays near it elsewhere.
CurveData CroppedTo(const CurveData& curve, const TRectDbl& area);

// Qt's time for an outline grows with the square of the edges that cross a row of pixels, so this
// paints a few segments at a time. They overlap, which shows unless the painter is opaque.
void StrokeInPieces(QPainter& painter, const CurveData& curve, const QPen& pen);
