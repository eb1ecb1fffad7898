// Outlines that are drawn in pieces, or have a gap.
#pragma once

#include <vector>

#include "model/ShapesClass.h"

namespace cad {

// Puts closed paths round what the open ones enclose in place of these. Those on a closed plate go:
// it is bent or engraved along them.
std::vector<TZelkOnePath> WithOutlinesClosed(std::vector<TZelkOnePath> paths);

}  // namespace cad
