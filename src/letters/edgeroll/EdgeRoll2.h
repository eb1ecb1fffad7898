// The older edge roll, which draws straight into the drawing: for every outline a group of its
// copy, its strip and numbers that tie the two together.
#pragma once

#include "base/Progress.h"
#include "letters/strips/FlatSections.h"

namespace letters::older {

enum class Feature { kNone, kMaterialThickness, kFlange, kSmoothedEdge };
enum class StripPlace { kUnderFace, kAroundFace };
enum class FlangeSide { kBottom, kTop, kBoth };
enum class LegendPlace { kOverRight, kAlsoInEdge };

struct TEdgeRoll2Parameters {
  double Depth = 90;
  double Overlap = 0;
  bool DrawRectangles = false;
  double THAngle = 30;
  Feature Features = Feature::kNone;
  double MaterialThickness = 10;
  StripPlace MaterialMethod = StripPlace::kUnderFace;
  FlangeSide FlangeDirection = FlangeSide::kBottom;
  double FlangeDepth = 20;
  double FlangeIncreaseAngle = 0;
  double FlangeTolerance = 1;
  LegendPlace Legend = LegendPlace::kOverRight;
  flat::LegendUnit Units = flat::LegendUnit::kMillimetre;

  bool UseMaterialThickness() const { return Features == Feature::kMaterialThickness; }
  bool CreateFlange() const { return Features == Feature::kFlange; }
};

struct EdgeRoll2Report {
  int withoutStrip = 0;        // outlines
  bool outlinesCross = false;  // some of one letter
};

// Stacks the groups below the selection, in one undo step. With material thickness, an outline that
// is open or whose middle line falls apart gets no strip.
EdgeRoll2Report ApplyEdgeRoll2(const TEdgeRoll2Parameters& parameters, Progress& progress);

// These work on the selected curves, and leave groups alone. The first two change closed paths
// only.
void SetFirstPoint();  // It is the first selected node of each path.
void ChangeCurveDirection();
void ShowCurveDirection();  // The arrows stay until the user has confirmed a message.

}  // namespace letters::older
