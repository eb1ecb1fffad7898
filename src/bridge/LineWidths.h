// How broad the outlines of a picture are once it has been made larger or smaller.
#pragma once

#include <string_view>

#include "host/IVGShape.h"

// A curve whose name begins with this is a neon tube: its outline is as wide as the glass.
inline constexpr std::string_view kTubeMarker = "zelk12";

// Whether something is filled. Lines alone, and the plain numbers on them, are there to be cut.
bool HoldPicture(const IVGShapeRange& shapes);

// How many times broader the outlines of a picture become when its box changes like this: by the
// square root of the change in area.
double GrowthOf(const TRectDbl& before, const TRectDbl& after);

// Makes the outlines of these shapes broader by a factor. What has its width for a machine stays:
// cut lines, tubes and live contours. Works in millimetres.
void ScaleOutlines(const IVGShapeRange& shapes, double growth);
