// A spiral of even pitch.
#pragma once

#include "curves/CurveData.h"

CurveData SpiralOutline(double radius, int turns);  // from (0, 0) counter-clockwise to (radius, 0)
