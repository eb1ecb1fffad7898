// The number of one object of the drawing. No number is used twice while the program runs.
#pragma once

#include <cstdint>

using ShapeId = std::uint32_t;
inline constexpr ShapeId kNoShape = 0;
