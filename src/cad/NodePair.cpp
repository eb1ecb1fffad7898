#include "cad/NodePair.h"

#include "base/Rounding.h"
#include "base/Units.h"
#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"
#include "cad/Common.h"

namespace cad {

namespace {

double Cut(double measure, double unit = 1) { return CutToDecimals(measure, 2, unit); }
double Rounded(double length, double unit) {  // Halves go down, whatever a file has made of them.
  return static_cast<double>(Trunc(length / unit * 100 + 0.495)) / 100;
}

double RulerUnit() {  // in millimetres
  const LengthUnit* unit = FindUnit(RulerUnitName());
  return unit ? unit->millimetres : 1;
}

}  // namespace

std::optional<TwoNodesInfo> ComputeTwoNodesInfo() {
  if (GetHostState().SelectionCount != 1) return std::nullopt;
  const IVGShape shape = ActiveDocument().Selection().Shape(1);
  if (shape.Type() != VGShapeType::Curve) return std::nullopt;
  const VGList<IVGNode> nodes = shape.Curve().SelectedNodes();
  if (nodes.Count() != 2 || nodes(2).Index() - nodes(1).Index() != 1 ||
      nodes(1).SubPath() != nodes(2).SubPath()) {
    return std::nullopt;
  }
  const DocumentJob reading(CadStepName(), {.redraw = false, .takeBack = !DocumentJob::IsOpen()});
  const double unit = RulerUnit();
  const auto shown = [&](TNodeSimple place) {
    return TNodeSimple{Cut(place.X, unit), Cut(place.Y, unit)};
  };
  const TNodeSimple first = nodes(1).Position(), second = nodes(2).Position();
  return TwoNodesInfo{.first = shown(first),
                      .second = shown(second),
                      .dX = Rounded(std::abs(first.X - second.X), unit),
                      .dY = Rounded(std::abs(first.Y - second.Y), unit),
                      .angle = std::fmod(Cut(Degrees(DirectionAngle(first, second))), 360),
                      .chord = Rounded(Distance(first, second), unit),
                      .length = Rounded(nodes(2).SegmentBefore()->Length(), unit)};
}

void MoveSelectedNodes(TNodeSimple numbers, bool relative) {
  if (!RequireSelection({.text = "Select nodes!"})) return;
  const DocumentJob job(CadStepName(), {.unit = ActiveDocument().RulerUnit()});
  bool moved = false;
  for (const IVGShape& shape : ActiveDocument().Selection()) {
    if (shape.Type() != VGShapeType::Curve) continue;
    for (const IVGNode& node : shape.Curve().SelectedNodes()) {
      node.SetPosition(relative ? node.Position() + numbers : numbers);
      moved = true;
    }
  }
  if (!moved) Refuse("Nothing was changed!");
}

}  // namespace cad
