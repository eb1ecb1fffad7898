// Where the pages of a drawing lie in a file.
#pragma once

#include <vector>

#include "drawing/Drawing.h"

// The left edges of the pages, in mm. Other programs know the pages only by their places, so they
// lie side by side, and none shows what lies beside another one.
std::vector<double> LeftsOfPages(const Drawing& drawing);
