// Questions about the links and the chords that several steps of the engine ask.
#pragma once

#include <optional>
#include <vector>

#include "centerline/engine/Run.h"

namespace centerline {

// For each point, the points that it is linked to, in the order of the links.
using Neighbours = std::vector<std::vector<int>>;
Neighbours NeighboursOf(const Run& run);

// The indices of the chords that end at a point.
std::vector<int> EdgesAt(const Run& run, int point);

// How many ends of chords lie at a point.
int DegreeOf(const Run& run, int point);
inline bool AtMostOnce(const Run& run, int point) { return DegreeOf(run, point) <= 1; }

// The point to which a line that comes from `from` goes on most straightly behind `at`; `at` itself
// when the line ends there.
int StraightestContinuation(const Run& run, int from, int at);

// Whether a line through four points bends by less than 180 - `angle` degrees at both inner ones.
inline bool RunsStraight(const Run& run, int a, int b, int c, int d, double angle) {
  return run.Angle(a, b, c) > angle && run.Angle(b, c, d) > angle;
}

// Of the cells `first` to `last` of the way, the first with the largest inscribed radius.
std::optional<Cell> WidestCell(const Run& run, Cell from, Cell to, int first, int last);

}  // namespace centerline
