// Draws tangents, perpendiculars, bisectors and connecting lines at selected nodes.
#include "bridge/DocumentJob.h"
#include "bridge/Marks.h"
#include "cad/Common.h"
#include "cad/panel/Commands.h"
#include "cad/panel/OneCurve.h"

namespace cad {

namespace {

constexpr double kRightAngle = Radians(90);

VGList<IVGNode> SelectedNodes(int count, std::string_view refusal) {
  VGList<IVGNode> nodes = TheSelectedCurve(refusal).Curve().SelectedNodes();
  if (nodes.Count() != count) Refuse(refusal);
  return nodes;
}

// A node, and the points that tell the directions in which the path comes and goes.
struct Arms {
  TNodeSimple back, node, on;
  bool smooth = false;
  bool arrivesStraight = false;
};

// A handle that lies on its node tells no direction, so the next point beyond it is taken.
TNodeSimple FirstApart(TNodeSimple node, TNodeSimple near, TNodeSimple far, TNodeSimple end) {
  return near != node ? near : far != node ? far : end;
}

// The end of an open path has one arm only, and is refused.
Arms ArmsOfSelectedNode(std::string_view refusal) {
  const IVGNode node = SelectedNodes(1, "Select one node.")(1);
  const auto in = node.SegmentBefore(), out = node.SegmentAfter();
  if (!in || !out) Refuse(refusal);
  Arms arms{in->StartNode().Position(), node.Position(), out->EndNode().Position(),
            node.Type() != VGNodeType::Cusp, in->Type() == VGSegmentType::Line};
  if (!arms.arrivesStraight)
    arms.back = FirstApart(arms.node, in->Control2(), in->Control1(), arms.back);
  if (out->Type() == VGSegmentType::Curve)
    arms.on = FirstApart(arms.node, out->Control1(), out->Control2(), arms.on);
  return arms;
}

void DrawLine(TNodeSimple from, TNodeSimple to) {
  const DocumentJob job(CadStepName(), {.unit = std::nullopt});
  StyleHelper(ActiveDocument().ActiveLayer().CreateLine(from.X, from.Y, to.X, to.Y));
}

void DrawTangentTurnedBy(double angle, std::string_view refusal) {
  const Arms arms = ArmsOfSelectedNode(refusal);
  if (!arms.smooth) Refuse(refusal);
  DrawLine(RotatePoint(arms.node, arms.on, angle), RotatePoint(arms.node, arms.back, angle));
}

}  // namespace

void CadMakeTangent() { DrawTangentTurnedBy(0, "Cannot create tangent curve."); }
void CadMakePerpendicular() { DrawTangentTurnedBy(kRightAngle, "Cannot create perpenricular."); }

void CadMakeBisector() {
  const Arms arms = ArmsOfSelectedNode("Cannot create bisector.");
  if (arms.smooth) {
    const TNodeSimple handle = arms.arrivesStraight ? arms.on : arms.back;
    return DrawLine(arms.node, RotatePoint(arms.node, handle, kRightAngle));
  }
  double half = (DirectionAngle(arms.node, arms.back) - DirectionAngle(arms.node, arms.on)) / 2;
  if (std::abs(half) > kRightAngle) half += 2 * kRightAngle;  // It is to lie inside the corner.
  DrawLine(arms.node, RotatePoint(arms.node, arms.on, half));
}

void CadConnectTwoNodes() {
  const VGList<IVGNode> nodes = SelectedNodes(2, "Select two nodes on curve.");
  DrawLine(nodes(1).Position(), nodes(2).Position());
}

}  // namespace cad
