// The drawing as text that other programs read.
#pragma once

#include <string>
#include <vector>

// One JSON object a shape, front to back, members after their group. Millimetres, y up.
std::vector<std::string> ShapeLines();
