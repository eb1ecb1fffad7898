// What the DXF and HPGL export works on: the outlines of the selection, first as they are drawn,
// then as points, then as the arcs and lines of the file. Lengths are in the unit of the file.
#pragma once

#include <string>
#include <vector>

#include "base/Units.h"
#include "model/ZelkMath.h"

namespace output {

enum class ExportFormat { kDxf, kHpgl };
enum class ExportOrigin { kAsInDocument, kLeftBottom };
enum class ExportUnit { kMillimetre, kInch };

struct ExportSettings {
  ExportFormat DxfFormat = ExportFormat::kDxf;
  ExportOrigin DxfOrigin = ExportOrigin::kLeftBottom;
  ExportUnit DxfUnit = ExportUnit::kMillimetre;
  bool DxfLinesOnly = false;
  double DxfArcTolerance = 0.001;  // Both tolerances are millimetres, whatever the unit.
  double DxfLineTolerance = 0.001;
  bool DxfShowSimulation = false;
  bool DxfByLayer = false;
  bool DxfWithColors = false;

  // HPGL has plotter units of its own, which are made from millimetres.
  bool InInches() const { return DxfUnit == ExportUnit::kInch && DxfFormat == ExportFormat::kDxf; }
  double InUnit(double millimetres) const { return InInches() ? millimetres / kInch : millimetres; }
  // Arcs stray from the points, and these from the curve: each step gets half of the tolerance.
  double DxfFitTolerance() const {
    return InUnit(DxfLinesOnly ? DxfLineTolerance : DxfArcTolerance / 2);
  }
};

struct TSegment {
  TNodeSimple p1, p2, p3, p4;  // The handles of a straight segment lie at its middle.
  bool curved = false;
};

// The points of one segment, with both ends.
struct TPline {
  TNodeSimpleArr Node;
  double StartAngle = 0;
};

// An arc, or without a bulge a line.
struct TOneArcLine {
  TNodeSimple p1, p2;
  double b = 0;        // the bulge: the tangent of a quarter of the sweep
  TNodeSimple c = {};  // the centre
  double da = 0;       // the sweep in radians, positive to the left
};
using TArcLines = std::vector<TOneArcLine>;

struct TSubPath {
  std::vector<TSegment> Seg;
  std::vector<TPline> Pline = {};  // one for each segment
  TArcLines ArcLine = {};          // of all segments, in their order
  bool Closed = false;
  int Color = 0;  // of the outline, packed
};

struct TShape {
  std::string LayerName;
  std::vector<TSubPath> Sbp;
};

struct TData {
  std::vector<TShape> Shape;
};

}  // namespace output
