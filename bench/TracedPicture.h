// The picture that a tracer makes of a photograph: one curve with thousands of paths.
#pragma once

#include "curves/CurveData.h"

// Has about so many nodes, of which a few dozen make a path. Islands lie in holes, and outlines
// waver. 50,000 nodes cover 3 x 2 m, fewer of them a part of that in proportion. The same number
// always gives the same picture.
CurveData TracedPicture(int nodes);
