// Shows which paths are holes, breaks curves into their paths, and changes where and which way
// closed paths start.
#include <algorithm>
#include <numeric>

#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"
#include "bridge/Selection.h"
#include "cad/Common.h"
#include "cad/panel/Commands.h"
#include "curves/ModelData.h"
#include "model/Containment.h"

namespace cad {

namespace {

std::vector<int> DepthsOf(const CurveData& curve) {
  std::vector<TZelkOnePath> paths;
  for (const CurvePath& path : curve.paths) paths.push_back(ModelOf(path));
  std::vector<const TZelkOnePath*> pointers;
  for (const TZelkOnePath& path : paths) pointers.push_back(&path);
  return NestingDepth(pointers);
}

IVGShape DrawContour(CurveData contour, bool hole) {
  constexpr double kWidth = 0.003;  // in the document's unit
  const IVGShape shape =
      ActiveDocument().ActiveLayer().CreateCurve(IVGCurve::Create(std::move(contour)));
  shape.Outline().SetWidth(kWidth);
  shape.Outline().SetColor(hole ? IVGColor::Rgb(255, 0, 0) : IVGColor::Rgb(0, 0, 255));
  return shape;
}

// Curves inside selected groups are left alone.
void EditClosedPaths(std::string_view operation, void (*edit)(CurveData&, int path)) {
  const DocumentJob job(CadStepName());
  for (const IVGShape& shape : ActiveDocument().Selection()) {
    if (shape.Type() != VGShapeType::Curve) continue;
    shape.Curve().Edit(operation, [edit](CurveData& curve) {
      for (int i = 0; i < std::ssize(curve.paths); ++i) {
        if (curve.paths[i].closed) edit(curve, i);
      }
    });
  }
}

void StartAtSelectedNode(CurveData& curve, int path) {
  std::vector<CurveNode>& nodes = curve.paths[path].nodes;
  std::ranges::rotate(nodes, std::ranges::find_if(nodes, &CurveNode::selected));
}

}  // namespace

void CadShowHoles() {
  if (!RequireSelection()) return;
  const DocumentJob job(CadStepName(), {.unit = std::nullopt});
  ConvertSelection();
  const IVGShapeRange sources(CurvesOfSelection());
  CurveData all;
  for (const IVGShape& source : sources) AppendCurveData(all, source.Curve().View());
  const std::vector<int> depths = DepthsOf(all);
  std::vector<int> deepestFirst(depths.size());
  std::iota(deepestFirst.begin(), deepestFirst.end(), 0);
  std::ranges::stable_sort(deepestFirst, std::greater(), [&](int path) { return depths[path]; });

  IVGShapeRange contours;
  for (const int path : deepestFirst)
    contours.Add(DrawContour(CopyOfPath(all, path), depths[path] % 2 == 1));
  sources.Delete();
  contours.Select();
}

void CadBreakApart() {
  if (!RequireSelection()) return;
  const DocumentJob job(CadStepName());
  ConvertSelection();
  const IVGShapeRange shapes = ActiveDocument().Selection().Ungroup(true);
  ActiveDocument().ClearSelection();  // Else every break would search the whole selection.
  IVGShapeRange pieces;
  for (const IVGShape& shape : shapes)
    pieces.Add(shape.Type() == VGShapeType::Curve ? shape.BreakApart() : IVGShapeRange({shape}));
  pieces.Select();
}

void CadChangeDirection() { EditClosedPaths("Reverse", ReversePath); }
void MakeFirstPoint() { EditClosedPaths("SetFirstNode", StartAtSelectedNode); }

}  // namespace cad
