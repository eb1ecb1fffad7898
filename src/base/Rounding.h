// The two ways in which lengths become whole numbers.
#pragma once

#include <cstdint>

std::int64_t Round(double value);  // to the nearest, halves to the even neighbour

// Cuts towards zero. A value that lies less than `slack` below the next whole number counts as that
// number: 0.7 m are 700 mm, not 699.
std::int64_t Trunc(double value, double slack = 0);
