// The places at which the simulation stamps the cutter, near enough to leave an unbroken trail.
#pragma once

#include <vector>

#include "output/gcode/GCodeJob.h"

namespace output {

struct TSimulationNode {
  TNodeSimple position;
  double D = 0;  // the cutter's diameter; below 0 while it travels above the material
};

std::vector<TSimulationNode> SimulationNodesOf(const GCodeJob& job);

}  // namespace output
