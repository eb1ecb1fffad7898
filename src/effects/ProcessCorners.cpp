#include "effects/ProcessCorners.h"

#include <algorithm>
#include <optional>

#include "base/Message.h"
#include "effects/EffectJob.h"

namespace effects {

namespace {

std::vector<IVGNode> NodesToProcess(const IVGCurve& curve, bool oneNode) {
  if (!oneNode) {
    const VGList<IVGNode> all = curve.Nodes();
    return {all.begin(), all.end()};
  }
  std::vector<IVGNode> firsts;
  for (const IVGNode& node : curve.SelectedNodes()) {
    if (firsts.empty() || firsts.back().SubPath() != node.SubPath()) firsts.push_back(node);
  }
  return firsts;
}

void ProcessNodes(const IVGCurve& curve, std::span<const IVGNode> nodes,
                  const CornerSettings& settings) {
  switch (settings.method) {
    case CornerMethod::kFillet:
      return curve.Fillet(nodes, settings.radius);
    case CornerMethod::kScallop:
      return curve.Scallop(nodes, settings.radius);
    case CornerMethod::kChamfer:
      return curve.Chamfer(nodes, settings.radius, settings.radius);
    case CornerMethod::kUnevenChamfer:
      return curve.Chamfer(nodes, settings.radius, settings.radius2);
  }
}

}  // namespace

bool HasSelectedNode(const IVGShapeRange& curves) {
  return std::ranges::any_of(
      curves, [](const IVGShape& shape) { return shape.Curve().SelectedNodes().Count() > 0; });
}

void ProcessCorners(const IVGShapeRange& curves, const CornerSettings& settings) {
  if (settings.oneNode && !HasSelectedNode(curves))
    Refuse("Select a node before you open this window, or untick \"Select one node.\"");
  const EffectJob job;
  std::optional<HostError> noRoom;
  bool changed = false;
  for (const IVGShape& shape : curves) {
    // In a copy nothing but the corners can be refused.
    const IVGCurve curve = IVGCurve::Create(*shape.Curve().Data());
    const std::vector<IVGNode> nodes = NodesToProcess(curve, settings.oneNode);
    try {
      if (!nodes.empty()) ProcessNodes(curve, nodes, settings);
    } catch (const HostError& refusal) {
      noRoom = refusal;
    }
    if (curve.View() == shape.Curve().View()) continue;
    shape.SetCurve(curve);
    changed = true;
  }
  if (noRoom && !changed) throw *noRoom;
}

}  // namespace effects
