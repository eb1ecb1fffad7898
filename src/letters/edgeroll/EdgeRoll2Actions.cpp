// Where the paths of the selection start and which way they run: a strip does the same.
#include <algorithm>

#include "base/Message.h"
#include "base/Translate.h"
#include "bridge/DocumentJob.h"
#include "bridge/Marks.h"
#include "letters/edgeroll/EdgeRoll2.h"

namespace letters::older {

namespace {

std::vector<IVGSubPath> SelectedPaths(bool convert) {
  std::vector<IVGSubPath> paths;
  for (const IVGShape& shape : ActiveDocument().Selection()) {
    const VGShapeType type = shape.Type();
    if (type == VGShapeType::Group || type == VGShapeType::Bitmap) continue;
    if (type != VGShapeType::Curve) {
      if (!convert || shape.DisplayCurve().SubPaths().Count() == 0) continue;
      shape.ConvertToCurves();
    }
    for (const IVGSubPath& path : shape.Curve().SubPaths()) paths.push_back(path);
  }
  return paths;
}

}  // namespace

void SetFirstPoint() {
  const DocumentJob job;
  for (const IVGSubPath& path : SelectedPaths(false)) {
    const VGList<IVGNode> nodes = path.Nodes();
    const auto first = std::ranges::find_if(nodes, &IVGNode::Selected);
    if (!path.Closed() || first == nodes.end()) continue;
    first->Break();
    path.SetClosed(true);
  }
}

void ChangeCurveDirection() {
  const DocumentJob job;
  for (const IVGSubPath& path : SelectedPaths(true)) {
    if (path.Closed()) path.Reverse();
  }
}

void ShowCurveDirection() {
  constexpr int kFilledHead = 3;
  const DocumentJob job(UndoName(), {.batch = false, .takeBack = true});
  const IVGCurve arrows = IVGCurve::Create();
  for (const IVGSubPath& path : SelectedPaths(true)) {
    const TNodeSimple start = path.FirstNode().Position();
    const double length = std::hypot(path.Box().Width(), path.Box().Height()) / 3;
    const TNodeSimple tip =
        RotatePoint(start, start + TNodeSimple{length, 0}, Radians(path.TangentAt(0)));
    arrows.AddSubPath(start.X, start.Y).AppendLine(tip.X, tip.Y);
  }
  if (arrows.SubPaths().Count() > 0) {
    const IVGShape shape = ActiveDocument().ActiveLayer().CreateCurve(arrows);
    StyleHelper(shape, 1);
    shape.Outline().SetArrows(0, kFilledHead);
  }
  IVGApplication().Redraw();
  ShowMessage(MessageKind::kInformation, TranslateText("OK."));
}

}  // namespace letters::older
