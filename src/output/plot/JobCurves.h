// The curves of a plot job as polylines: flattened, thinned, searched for duplicates and grouped by
// colour.
#pragma once

#include <span>

#include "output/plot/PlotJob.h"

namespace output {

// Makes `Point` and `PointRect` from `Node`. Pieces are halved until their control points lie
// within the root of `tolerance` (in square millimetres) of their chord, or more than `depth`
// times.
void FlattenJobCurves(std::span<TCMXOneRecord> records, int depth, double tolerance,
                      bool withLength = false);

void UpdatePointRects(std::span<TCMXOneRecord> records);

// Drops the points of nearly straight runs: those within half the tolerance (in millimetres).
void SimplifyJobCurve(Polyline& points, double tolerance);

// Marks the records that a later one repeats within 0.1 mm: point by point, or in a closed course
// that may start elsewhere. True when there are any. Without `check` none is marked.
bool MarkDuplicateRecords(TCMXRecords& records, bool check);

// In the order in which the colours first occur; a fill counts before an outline.
TCMXColorOrder GroupJobByColor(const TCMXRecords& records);

// Makes records that were just read ready to be shown. True when duplicates were found.
bool PrepareForDisplay(PlotJob& job, bool showDuplicates);

}  // namespace output
