// The steps that turn the curves of a job into the polylines that the plotter cuts. They work on a
// run's own copy, so the job can be cut again with other settings.
#pragma once

#include "output/plot/Parameters.h"
#include "output/plot/PlotJob.h"

namespace output {

// How the user has laid the job on the media.
struct JobTransform {
  double WidthScale = 100;  // percent
  double HeightScale = 100;
  double SortBandHeight = 100 * kMillimetre;  // in job units
  JobUnits OffsetX = 0;                       // from the side on which the plotter's origin lies
  JobUnits OffsetY = 0;
  int PassCount = 1;
};

struct PlotRun {
  TParameters PlotParameters;
  JobTransform PlotJobTransform;
  TCMXRecords PlotOrder = {};  // the curves to cut, in the order of cutting
  TCMXRect PlotJobBox = {};
  double PlotJobArea = 0;  // of that box, in square metres
};

// The direction from one point to the other, -pi to pi; -pi/2 when they are equal.
double SegmentAngle(TCMXPoint from, TCMXPoint to);
JobUnits SegmentLength(TCMXPoint from, TCMXPoint to);

double CurveQualityVal(CurveQuality quality);  // by how many millimetres a polyline may stray

// The curves of the enabled colours, back to front and not yet flattened.
TCMXRecords PrepareJobOrder(const PlotJob& job);

// Widens the job's box by its curves.
void MeasureJobBox(PlotRun& run);

// Moves the job to the origin, scaled and mirrored.
void ScaleJob(PlotRun& run);

// Turns the job into the plotter's axes and moves it to its place, leaving the knife room to
// swivel.
void PositionJob(PlotRun& run);

void ChooseStartPoints(PlotRun& run);
void AddOvercut(PlotRun& run);

}  // namespace output
