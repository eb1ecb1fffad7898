// Outlines that are drawn in pieces, or have a gap.
#pragma once

#include <vector>

#include "model/ShapesClass.h"

namespace cad {

// Puts closed paths round what the open ones enclose in place of these. Lines to bend or to engrave
// along go: they don't meet end to end, touch the outline in which they lie, or have another colour.
std::vector<TZelkOnePath> WithOutlinesClosed(std::vector<TZelkOnePath> paths);

}  // namespace cad
