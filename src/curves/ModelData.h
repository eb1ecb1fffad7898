// From the paths that tools compute with to exact curves, and back, without a drawing.
#pragma once

#include "curves/CurveData.h"
#include "model/ShapesClass.h"

// Closed paths are closed, and nodes whose handles lie in line are smooth or symmetrical. Paths
// without length are left out. Of a parallel path the offset polyline is taken.
CurveData DataOf(const TZelkOneCurve& curve);
CurveData DataOf(const TZelkOnePath& path);
CurveData OpenDataOf(const TZelkOneCurve& curve);  // All paths stay open and all nodes are cusps.

// The paths of a curve come back flattened, and typed as outer contours and holes.
TZelkOneCurve ModelOf(const CurveData& curve);
// With `onlyBounds` the path has LengthFromCDR and ClosedFromCDR, but no segments.
TZelkOnePath ModelOf(const CurvePath& path, bool onlyBounds = false);
