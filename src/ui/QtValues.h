// Points, boxes and colours as Qt's painter takes them.
#pragma once

#include <QColor>
#include <QRectF>

#include "model/Color.h"

inline QPointF PointOf(TNodeSimple node) { return {node.X, node.Y}; }
// Bottom goes in as QRectF's y, so top() of the result is the box's Bottom, and bottom() is Bottom
// plus Height().
inline QRectF RectOf(const TRectDbl& box) {
  return {box.Left, box.Bottom, box.Width(), box.Height()};
}

inline QColor ColorOf(Rgb color, int opacity = 255) {
  return {color.red, color.green, color.blue, opacity};
}
inline QColor ColorOf(int packed, int opacity = 255) {
  return ColorOf(UnpackColor(packed), opacity);
}
