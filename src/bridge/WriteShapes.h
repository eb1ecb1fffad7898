// Writing computed shapes into the drawing, on the active layer.
#pragma once

#include <optional>

#include "curves/ModelData.h"
#include "host/IVGDocument.h"
#include "model/ShapesClass.h"

// These return no shape when there is no segment to write. Coordinates are millimetres, whatever
// the document's unit. A path gets a black hairline and a shape its own colours. CreateIDrawShape
// keeps the drawing's default style, and leaves all paths open and all nodes cusps.
std::optional<IVGShape> CreateShapeInDocument(const TZelkOnePath& path);
std::optional<IVGShape> CreateShapeInDocument(const TZelkOneShape& shape);
std::optional<IVGShape> CreateIDrawShape(const TZelkOneCurve& curve);

// Writes all shapes, groups and selects them. With `withCommandGroup` it is an undo step of its
// own, which stays also when there was nothing to write.
std::optional<IVGShape> CreateShapeInDocument(const TZelkShapes& shapes,
                                              bool withCommandGroup = true);

// Gives DataOf(curve) as a curve that belongs to no shape yet.
IVGCurve CurveOf(const TZelkOneCurve& curve);
