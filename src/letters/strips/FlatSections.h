// The sections of a strip of thin material, from bend to bend: their lengths and angles, the teeth
// of their flanges, and what the legend says of them.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "model/ShapesClass.h"

namespace letters::flat {

struct TSegmentsOrderOne {
  int StartSegment = 0, EndSegment = 0;
  TNodeSimpleArr Node = {};  // the polyline that the strip follows
  double length = 0;
  double startAngle = 0, endAngle = 0;  // as AngleAt gives them
};
using TSegmentsOrder = std::vector<TSegmentsOrderOne>;

// A section ends at every marked node and with the path. A strip with a flange bends only at its
// notches, so with a tolerance the polyline is thinned to chords that stay this near to the path.
TSegmentsOrder BuildFlatSections(const TZelkOnePath& path, std::optional<double> tolerance = {});

// The edge of a flange, with a tooth for every chord: x runs along the strip and y away from it.
TNodeSimpleArr FlangeProfile(const TSegmentsOrder& sections, double depth, double increaseDegrees);

// A closed path through the corners, of which repeated ones count once.
TZelkOneCurve PolygonOf(TNodeSimpleArr corners);

enum class LegendUnit { kMillimetre, kMetre, kInch, kCentimetre };

// Both tell of the bend at the section's end.
std::string BendText(const TSegmentsOrderOne& section);
std::string LegendLine(std::size_t number, const TSegmentsOrderOne& section, LegendUnit unit);

}  // namespace letters::flat
