#include "cutaids/Grid.h"

#include "bridge/DocumentJob.h"
#include "bridge/WriteShapes.h"

namespace cutaids {

void AddLines(TZelkOneCurve& curve, TNodeSimple start, TNodeSimple end, TNodeSimple step,
              int count) {
  for (int i = 0; i < count; ++i) {
    const TNodeSimple from = start + step * i, to = end + step * i;
    i % 2 == 0 ? curve.AddPathLine(from, to) : curve.AddPathLine(to, from);
  }
}

TZelkOneCurve GridLines(const CellGrid& grid) {
  const double width = grid.cellWidth * grid.columns, height = grid.cellHeight * grid.rows;
  const double overcut = grid.overcut;
  TZelkOneCurve lines;
  AddLines(lines, {-overcut, 0}, {width + overcut, 0}, {0, grid.cellHeight}, grid.rows + 1);
  AddLines(lines, {0, -overcut}, {0, height + overcut}, {grid.cellWidth, 0}, grid.columns + 1);
  return lines;
}

IVGShape DrawGrid(const CellGrid& grid) {
  const IVGShape shape = ActiveDocument().ActiveLayer().CreateCurve(CurveOf(GridLines(grid)));
  shape.Outline().SetColor(IVGColor::Rgb(255, 0, 0));
  shape.Outline().SetWidth(1e-9);
  return shape;
}

void CreateGrid(const CellGrid& grid) {
  const DocumentJob job;
  DrawGrid(grid);
}

}  // namespace cutaids
