// The outlines of shapes that are no curves, at the origin (see ShapeSource), and turned curves.
#pragma once

#include <string_view>

#include "host/Drawing.h"

CurveData OutlineOf(const ShapeSource& source);
CurveData Transformed(const CurveData& curve, const Affine& place);

CurveData RectangleOutline(const RectangleSource& rectangle);  // from the lower left, clockwise
CurveData EllipseOutline(const EllipseSource& ellipse);        // from the right, clockwise
CurveData TextOutline(const TextSource& text);  // the first base line starts at (0, 0)
