// The side walls of letters as strips of thin material, with bend lines, flanges and a legend.
#pragma once

#include "letters/strips/EdgeRoll.h"
#include "letters/strips/FlatSections.h"

namespace letters {

// The snake is no flange, but one line that crosses the strip wherever a flange would be notched.
enum class Flange { kNone, kBottom, kTop, kBoth, kSnake };
enum class FlatLegend { kNone, kOverRight, kInEdge, kBoth };

struct TEdgeRollFlatParameters {
  double Depth = 90;
  double Overlap = 0;
  Flange FlangeDirection = Flange::kNone;
  double FlangeDepth = 20;
  double FlangeIncreaseAngle = 0;  // degrees
  double FlangeTolerance = 1;
  FlatLegend Legend = FlatLegend::kNone;
  flat::LegendUnit Units = flat::LegendUnit::kMillimetre;
};

// Each path gets one strip. They stand below the letters, the first one on top.
EdgeRollResult RunEdgeRollFlat(const TZelkShapes& shapes,
                               const TEdgeRollFlatParameters& parameters);

}  // namespace letters
