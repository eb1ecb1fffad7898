// Makes a shape ready for the older generation of nesting.
#pragma once

#include "nesting/raster/Preparation.h"

namespace nesting::older {

// Its Area is that of the polygons which are nested in its place.
TNShape PrepareShape2014(const TZelkOneShape& shape, const TNestParameters& parameters,
                         const UserClick& options, ColorSource colorSource);

// kMiddle for a shape that looks like text, else kHigh.
int LooksLikeText2014(const TZelkOneShape& shape);

}  // namespace nesting::older
