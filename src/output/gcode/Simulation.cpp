#include "output/gcode/Simulation.h"

#include "base/Rounding.h"
#include "model/PathWalk.h"

namespace output {

namespace {

using Nodes = std::vector<TSimulationNode>;

// While it cuts, a node that would hardly differ from the one before it is left out.
void AddSimulationNode(Nodes& nodes, TNodeSimple point, double diameter) {
  if (nodes.empty() || Distance(nodes.back().position, point) > diameter / 4)
    nodes.push_back({point, diameter});
}

void AddSimulationMove(Nodes& nodes, TNodeSimple from, TNodeSimple to, double diameter) {
  const std::int64_t steps = Trunc(Distance(from, to) / std::abs(diameter)) + 1;
  for (std::int64_t i = 1; i <= steps; ++i)
    AddSimulationNode(nodes, Between(from, to, static_cast<double>(i) / steps), diameter);
}

}  // namespace

Nodes SimulationNodesOf(const GCodeJob& job) {
  Nodes nodes;
  for (const GCodePlan::Head& head : job.plan.heads) {
    TNodeSimple at;
    for (const TZelkOneShape& shape : job.HeadPaths[head.number].Shape) {
      for (const TZelkOnePath& path : shape.Curve.Path) {
        double diameter = -head.tool.ToolD;
        for (const TNodeSimple point : PolylineOf(path)) {
          AddSimulationMove(nodes, at, point, diameter);
          at = point;
          diameter = head.tool.ToolD;
        }
      }
    }
    AddSimulationMove(nodes, at, {}, -head.tool.ToolD);
  }
  return nodes;
}

}  // namespace output
