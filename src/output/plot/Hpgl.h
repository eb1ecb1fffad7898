// The texts that a plotter is sent, in its own dialect of HPGL: a whole job, and the small commands
// that only move the carriage. They count in plotter units of 1/40 mm.
#pragma once

#include <string>

#include "output/plot/Preparation.h"

namespace output {

inline constexpr JobUnits kPlotterUnit = 250;
inline constexpr int kPlotterUnitsInMillimetre = kMillimetre / kPlotterUnit;

struct PlotText {
  std::string bytes;
  double PlotCutLength = 0;  // of all moves with the knife down, in millimetres
};

// Corrects the prepared job for the plotter's scale and for its drag knife.
PlotText JobText(const PlotRun& run);

// Feeds the media to so many millimetres from the origin; `inSteps` as the plotter's settings say.
std::string RollDownText(const TParameters& parameters, int distance, bool inSteps);

// Goes round a box at the origin, whose width lies across the roll.
std::string MediaCheckText(const TParameters& parameters, JobUnits width, JobUnits height);

// The point is in millimetres and in the plotter's axes.
std::string MoveToPointText(const TParameters& parameters, TNodeSimple point);

}  // namespace output
