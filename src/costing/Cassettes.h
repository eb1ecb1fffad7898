// Telling the sheet of a folded cassette from the lines on it.
#pragma once

#include <map>

#include "model/ShapesClass.h"

namespace costing {

// Fold lines and legends are closed here and there, but are no further sheet, and neither are the
// holes. Where a drawing has cassettes, this gives what counts as sheet of their shapes, by the
// index of the shape: the outline with its holes, and nothing of the others.
std::map<int, TZelkOneCurve> SheetsOfCassettes(const TZelkShapes& shapes);

}  // namespace costing
