// Makes the selected shapes ready for nesting.
#pragma once

#include <vector>

#include "model/ShapesClass.h"
#include "nesting/raster/NestingData.h"

namespace nesting {

enum class ColorSource { kAuto, kFill, kOutline };  // kAuto: the outline's where there is no fill
int ColorOf(const TZelkOneShape& shape, ColorSource source);  // by which shapes are divided

// The outlines are taken as they are flattened.
TNShape PrepareShape(const TZelkOneShape& shape, const TNestParameters& parameters,
                     const UserClick& options, ColorSource colorSource);

// For a shape that keeps its place while the parameters change: it has the angles that it had.
TNShape PrepareAgain(const TNShape& before, const TZelkOneShape& shape,
                     const TNestParameters& parameters, UserClick options, ColorSource colorSource);

// 2 (middle) for a shape that looks like text: its letters stand in rows and needn't be nested
// into. Else 1 (high).
int AutoApproximation(const TZelkOneShape& shape);

// The shapes that are nested together: all, or those of one colour or layer. The colour to nest
// last changes places with the last one; -1 is none.
std::vector<std::vector<int>> BuildColorGroups(const TNShapes& shapes, int mediaByColor,
                                               int lastColorToNest);

}  // namespace nesting
