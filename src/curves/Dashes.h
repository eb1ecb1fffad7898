// Lines that are drawn in dashes.
#pragma once

#include <vector>

#include "curves/CurveData.h"

// Cuts each path into open ones. `pattern` holds the lengths of dashes and gaps in turn, and is
// `offset` old where a path starts. A dash of no length is too short to be seen without its caps.
CurveData DashesOf(const CurveData& line, const std::vector<double>& pattern, double offset);
