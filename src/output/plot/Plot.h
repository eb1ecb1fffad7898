// A run of the cut/plot tool from end to end: questions, preparation, plot file, delivery and log.
// What fails throws std::runtime_error with a sentence for the user.
#pragma once

#include <vector>

#include "base/Progress.h"
#include "output/plot/Preparation.h"

namespace output {

// The Cut/Plot command. True when the job was handed over; false when the user called it off.
bool CutJob(const PlotJob& job, TParameters parameters, const JobTransform& transform,
            Progress& progress);

// The same without the questions before it.
bool RunPlotJob(const PlotJob& job, PlotRun run, Progress& progress);

// A move with the knife up, in the plotter's axes.
struct Travel {
  TCMXPoint from, to;
};

// From the origin to each curve in turn, as the curves start in the drawing. Empty when stopped.
std::vector<Travel> KnifeWay(const PlotJob& job, PlotRun run, Progress& progress);

// Why the curves that were read are not those of the drawing, and what to do about it.
std::string BadExportText();

}  // namespace output
