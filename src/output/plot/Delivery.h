// Brings a plot file to the plotter: through its sender program, into a file that the user names,
// or as a raw job through the spooler. What fails throws std::runtime_error with the reason.
#pragma once

#include <string_view>

#include "output/plot/Parameters.h"
#include "output/plot/PlotJob.h"

namespace output {

void WritePLTFile(std::string_view bytes);  // where the sender programs look for it

// Sends what was written. False when the user cancelled the question for a file name.
bool SendPLTToPlotter(const TParameters& parameters, std::string_view bytes);

// With "Print to file" these two are written but not sent, unless there is a sender program.
void SendRollDown(const TParameters& parameters, int distance, bool rolledDown);
void SendMediaCheck(const TParameters& parameters, JobUnits width, JobUnits height);

void SendPlotterToPoint(const TParameters& parameters, TNodeSimple point);

// Turns the run into one that the second sender program places on the print by hand, and tells
// that program the plotter's settings.
void BeginContourCut(TParameters& parameters);

}  // namespace output
