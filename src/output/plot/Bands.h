// Sorts a long job into bands across the roll, so that the media need not run to and fro.
#pragma once

#include "output/plot/Preparation.h"

namespace output {

// A curve belongs to the band of its lowest point. Expects the job at the origin, and true boxes.
void SortPlotOrder(PlotRun& run);

// From the end of one curve to the start of the other, in millimetres.
double TravelDistance(const TCMXOneRecord& from, const TCMXOneRecord& to);

}  // namespace output
