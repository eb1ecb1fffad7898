#include "cutaids/Strips.h"

#include "base/Rounding.h"
#include "bridge/DocumentJob.h"
#include "bridge/WriteShapes.h"
#include "cutaids/Grid.h"

namespace cutaids {

namespace {

TNodeSimpleArr Snake(const Strips& strips) {
  TNodeSimpleArr nodes;
  for (int i = 0; i <= strips.count; ++i) {
    const TNodeSimple left{0, i * strips.height}, right{strips.width, left.Y};
    nodes.push_back(i % 2 == 0 ? left : right);
    nodes.push_back(i % 2 == 0 ? right : left);
  }
  return nodes;
}

}  // namespace

TZelkOneCurve StripLines(const Strips& strips) {
  TZelkOneCurve lines;
  if (strips.pattern == StripPattern::kSnake) {
    lines.AddPolyLineFromNodesArray(Snake(strips));
    return lines;
  }
  AddLines(lines, {0, 0}, {strips.width, 0}, {0, strips.height}, strips.count + 1);
  if (strips.pattern == StripPattern::kGrid) {
    const double top = strips.count * strips.height;
    lines.AddPathLine({0, 0}, {0, top});
    lines.AddPathLine({strips.width, 0}, {strips.width, top});
  }
  return lines;
}

int StripsThatFit(double total, double height) { return static_cast<int>(TimesIn(total, height)); }

void CreateLines(const Strips& strips) {
  const DocumentJob job;
  ActiveDocument().ActiveLayer().CreateCurve(CurveOf(StripLines(strips)));
}

}  // namespace cutaids
