// How long a cutting plotter needs for shapes: moves with the knife up, cuts, corners and lifts.
// Speeds are no machine settings; they follow from the length of a move and from its curvature.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "base/Progress.h"
#include "model/ShapesClass.h"

namespace costing {

struct CuttingParameters {
  double upFactor = 1;
  double downFactor = 1;
  double knifeOffset = 0.3;  // millimetres
  double upDownTime = 0.15;  // seconds for each path
};
// What the time calculator saved last. Until it has saved anything, the knife has no offset.
CuttingParameters StoredCuttingParameters();

struct TCuttingTimeResult {
  double RapidTime = 0;  // These three are seconds before the parameters act on them.
  double CutTime = 0;
  double CornerSum = 0;
  int PathCount = 0;
  double Total = 0;
  double Efficiency = 0;                        // whole percent of the time with the knife down
  std::vector<std::vector<double>> PathSpeeds;  // mm/s, for each path of each shape
  double MinSpeed = kNothing;
  double MaxSpeed = -kNothing;
};
// The knife starts at the lower left corner of the shapes' box. A stopped run has no result.
TCuttingTimeResult RunCuttingTimeModel(std::span<const TZelkOneShape> shapes,
                                       const CuttingParameters& parameters, Progress& progress);
double EstimateShapeTime(const TZelkOneShape& shape, const CuttingParameters& parameters);

// How far the tangent turns, in radians, over a tenth of the curve. Steps count from 1.
double BezierTurnAngle(const TZelkOneSegment& curve, int step);

double CostOfTime(double seconds, double pricePerHour);
std::string DurationText(double seconds);  // "0h. 1m. 5s. "

}  // namespace costing
