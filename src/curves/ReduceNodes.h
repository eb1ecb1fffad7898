// Takes superfluous nodes out of a curve.
#pragma once

#include "curves/CurveData.h"

// Replaces runs of segments by one line or one cubic, as long as the outline moves by no more than
// the tolerance. Corners, the ends of open paths and the first node of closed ones stay where they
// are and keep their ids.
void ReduceNodes(CurveData& curve, double tolerance);
