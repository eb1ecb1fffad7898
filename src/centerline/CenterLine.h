// The lines along the middle of a letter's strokes: the way of a pen, a neon tube or a row of LEDs.
// This is the one header of centre lines that other trades include.
//
// Each outer contour is taken with its holes and laid on a raster, 290 cells along its longer side.
// So a line may lie a few cells beside the true middle, and a stroke thinner than a hundredth of
// that side gives none. Neither do open paths, nor discs and squares, whose middle is a point.
#pragma once

#include <span>
#include <vector>

#include "base/Progress.h"
#include "model/ShapesClass.h"

namespace centerline {

// Paths of Bezier segments where the curve lies; the line of a ring ends exactly where it starts.
// The curve needs no flattening before, and the result has been flattened. An outline that gives
// no line is no error: ask HasPath. A letter takes a few milliseconds.
TZelkOneCurve CenterLineOfCurve(const TZelkOneCurve& curve);

using Boxes = std::vector<TRectDbl>;

// The same for many curves at once, on all cores: one result for each, in their order. Only the
// calling thread reports progress. After a stop no result has a path.
//
// Whoever tells where the outlines of each curve's letters lie gets a short line for each dot of a
// text. Without these, an engraved "ö" would be an "o", but nobody bends a neon tube for a dot.
std::vector<TZelkOneCurve> CenterLinesOfCurves(std::span<const TZelkOneCurve> curves,
                                               Progress& progress,
                                               const std::vector<Boxes>& letters = {});

}  // namespace centerline
