// Letters to nest: straight and round ones, with holes and in several parts.
#pragma once

#include <string_view>
#include <vector>

#include "model/ShapesClass.h"

namespace nesting {

// One of "EHILTVXODi", `height` high, its box's lower left corner at `at`.
TZelkOneShape Letter(char letter, TNodeSimple at, double height);

// Prepared as the reader does: flattened, directions fixed, centres noted.
TZelkShapes LetterShapes(std::string_view letters, const std::vector<double>& heights);

}  // namespace nesting
