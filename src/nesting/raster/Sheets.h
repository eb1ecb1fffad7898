// Sheets, those that are the inside of a container, and the shapes that the user fixed on them.
#pragma once

#include "nesting/raster/NestingData.h"

namespace nesting {

// Adds an empty sheet.
void CreateSheet(const NestingJob& job, const TNestParameters& parameters, Layout& layout);

// Empties a sheet; nothing but the inside of its container is free when it has one.
void ClearSheet(const NestingJob& job, Layout& layout, int sheet);

// Occupies the cells of a shape that is already placed.
void RasterizeShape(const NestingJob& job, Layout& layout, int shape);

// Clears the sheet and puts back all shapes that lie on it, but for `without`.
void RebuildSheet(const NestingJob& job, Layout& layout, int sheet, int without = -1);

// Ties the shapes that the user fixed to the nearest edge of their sheet or to each other. No
// outline crosses these lines, so no shape is placed around a fixed one.
void AnchorFixedShapes(const NestingJob& job, Layout& layout);

// Moves the sheets to where the result is written: below the selection in the order that the user
// wants, or all round the middle of the page; into rows when they would reach beyond what a drawing
// can hold.
void ArrangeSheets(const NestingJob& job, const TRectDbl& page, TBlock& sheets);

}  // namespace nesting
