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

// kMiddle for a shape that looks like text: its letters stand in rows and needn't be nested into.
// Else kHigh.
int AutoApproximation(const TZelkOneShape& shape);

// The colour or layer that a shape shares with those that are nested together with it.
int GroupKey(const TNShape& shape, int mediaByColor);

// The shapes that are nested together: all, or those of one colour or layer. The colour to nest
// last changes places with the last one; -1 is none.
std::vector<std::vector<int>> BuildColorGroups(const TNShapes& shapes, int mediaByColor,
                                               int lastColorToNest);

// The steps of PrepareShape that the older generation takes too.

inline constexpr double kPolygonTolerance = 0.5;  // less than a cell

int ChosenApproximation(const TNestParameters& parameters, const UserClick& options);
TNShape MeasureShape(const TZelkOneShape& shape, ColorSource colorSource);  // colour, layer, size

// The boxes of the paths; those that touch become one.
std::vector<TRectDbl> MergedBoxes(const std::vector<TZelkOnePath>& paths);
// Boxes look like letters when there are seven or more, most about equally wide or equally high.
bool AreLikeLetters(const std::vector<TRectDbl>& boxes);

// What is nested in place of the shape, at each approximation but kByShape.
std::vector<TZelkOnePath> OutlinesFor(const TZelkOneShape& shape, int mode);
// Gives the path's polygon its fine outlines, when the distance is kept exactly.
TNestSbpOneRec PreparePath(TNestNodeArr polygon, const TZelkOnePath& path,
                           const TZelkOneShape& shape, const TNestParameters& parameters,
                           const UserClick& options);

}  // namespace nesting
