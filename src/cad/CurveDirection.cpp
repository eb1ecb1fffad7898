#include "cad/CurveDirection.h"

#include "bridge/DocumentJob.h"
#include "bridge/Selection.h"
#include "cad/Common.h"
#include "curves/ModelData.h"

namespace cad {

namespace {

bool RunsWrongWay(const CurvePath& path, const DirectionSettings& settings) {
  if (!path.closed) {
    constexpr TNodeSimple kWanted[] = {{0, 0}, {1, 0}, {-1, 0}, {0, -1}, {0, 1}};
    const TNodeSimple way = path.nodes.back().position - path.nodes.front().position;
    return Dot(way, kWanted[static_cast<int>(settings.open)]) < 0;
  }
  if (settings.closed == ClosedDirection::kAsIs) return false;
  const double area = ModelOf(path).Area();
  return settings.closed == ClosedDirection::kClockwise ? area < 0 : area > 0;
}

}  // namespace

void SetCurveDirection(const DirectionSettings& settings) {
  const DocumentJob job(CadStepName());
  for (const IVGShape& shape : CurvesOfSelection()) {
    shape.Curve().Edit("Reverse", [&](CurveData& curve) {
      for (int i = 0; i < std::ssize(curve.paths); ++i) {
        if (RunsWrongWay(curve.paths[i], settings)) ReversePath(curve, i);
      }
    });
  }
}

}  // namespace cad
