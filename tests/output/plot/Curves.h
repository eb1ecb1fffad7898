// Curves for the tests of plot jobs, written in millimetres.
#pragma once

#include <ostream>

#include "output/plot/JobCurves.h"
#include "output/plot/Preparation.h"

inline void PrintTo(GridNode point, std::ostream* out) { *out << point.X << "," << point.Y; }

namespace output {

inline Polyline Points(const TNodeSimpleArr& millimetres) {
  Polyline points;
  for (const auto [x, y] : millimetres) {
    points.push_back({Round(x * kMillimetre), Round(y * kMillimetre)});
  }
  return points;
}

// Flattened already.
inline TCMXOneRecord Lines(const TNodeSimpleArr& millimetres) {
  TCMXOneRecord record;
  for (const TCMXPoint point : Points(millimetres)) {
    if (!record.Node.empty()) record.Node.insert(record.Node.end(), {record.Node.back(), point});
    record.Node.push_back(point);
  }
  FlattenJobCurves({&record, 1}, 4, 0);
  return record;
}

// Counter-clockwise from its lower left corner.
inline TCMXOneRecord Square(double x, double y, double side = 10) {
  return Lines({{x, y}, {x + side, y}, {x + side, y + side}, {x, y + side}, {x, y}});
}

inline PlotRun RunOf(TCMXRecords records) {
  PlotRun run;
  run.PlotParameters.HPGL.DEV = ",";
  run.PlotParameters.RotateAxis = false;
  run.PlotOrder = std::move(records);
  MeasureJobBox(run);
  return run;
}

}  // namespace output
