// What the operations that make and change shapes have in common.
#pragma once

#include "drawing/Drawing.h"
#include "host/IVGShape.h"

// Returns the curve without paths that have no segment, and shares it when there are none. Throws
// HostError when nothing is left, or when a point lies too far out.
CurveRef FinishedCurve(CurveRef curve);

// A shape whose outline is made from its source, which `place` maps to the page.
ObjectState ShapeFrom(VGShapeType type, ShapeSource source, const Affine& place);

// Adds a shape in front on the layer, or where new shapes land in place of it.
IVGShape AddToLayer(ObjectState shape, ShapeId layer);

// Gives a text another source, and the outline that belongs to it.
void SetTextSource(ObjectState& shape, TextSource text);
