// How long a strip of thick material must be to follow an outline, and where it may be cut.
#pragma once

#include <optional>
#include <vector>

#include "letters/strips/EdgeRoll.h"

namespace letters {

// What is done to a strip that ends at a corner: it makes room for the thickness of the next one,
// stays as it is, or grows to close the gap of an obtuse corner.
enum class StripEnd { kNo, kYes, kAdvanced };

struct TEdgeRollThicknessParameters {
  double MaterialWidth = 4;
  double MaterialBendKerf = 0.5;  // The neutral line lies at this share of the thickness.
  double BendingRadius = 4;       // at outside corners
  double BendingRadius2 = 4;      // at inside corners
  double Depth = 90;
  bool UseEdgeMaxLength = false;
  double EdgeMaxLength = 100;
  bool FixFace = false;
  double THAngle = 30;
  bool UseToolsD = false;
  double ToolCuttingD = 3;
  double ToolMillingD = 3;
  bool SharpEdge = false;  // Bends have no radius.
  StripEnd ExtendNodes = StripEnd::kNo;

  // The angle is one that AngleAt gives: positive at an outside corner.
  double RadiusAt(double angle) const { return angle > 0 ? BendingRadius : BendingRadius2; }
  double ArcRadiusAt(double angle) const {
    return RadiusAt(angle) + (angle > 0 ? -1 : 1) * MaterialWidth / 2 * MaterialBendKerf;
  }
};

// A run: the stretch of a path between two marked nodes. At each end a bend takes a leaf from its
// straight length, and gives it half of its arc.
struct TSegmentsOrderOne {
  int StartSegment = 0, EndSegment = 0;
  double LeafStart = 0, BendStart = 0;
  double LeafEnd = 0, BendEnd = 0;
  double Length2 = 0;            // without the bends at its ends
  bool CanBend = true;           // A node that turns back is no bend, nor is one without a circle.
  TNodeSimpleArr Hairpins = {};  // where the outline turns back without a bend

  double Length() const { return Length2 - LeafStart + BendStart - LeafEnd + BendEnd; }
};
using TSegmentsOrder = std::vector<TSegmentsOrderOne>;

// The runs of the strip that begins with this segment. It ends at the next cut node or with the
// path. A run that is too short for its bends gets a cross.
TSegmentsOrder BuildStripRuns(const TZelkOnePath& path, int firstSegment,
                              const TEdgeRollThicknessParameters& parameters, bool splitAtBends,
                              EdgeRollResult& result);

// Leaves are those of straight edges. Where a curve runs into a bend, the circle that touches both
// runs has others. With FixFace they count, and the circles are drawn. Without it, a cross tells
// where the strip has gone wrong by another millimetre.
void FixStripBends(const TZelkOnePath& path, TSegmentsOrder& runs,
                   const TEdgeRollThicknessParameters& parameters, EdgeRollResult& result);

// The circle of a bend touches the run that leaves the bend, the source, and the one that arrives,
// the target.
struct TIntersectionNode {
  TNodeSimple Node;  // the centre
  TNodeSimple NodeOnSource, NodeOnTarget;
  double OffsetSource = 0, OffsetTarget = 0;  // from the bend to there, along the runs
};
// The offset is the circle's radius, positive when it lies to the right.
std::optional<TIntersectionNode> FindBendIntersection(const TZelkOnePath& source,
                                                      const TZelkOnePath& target, double offset);

struct StripSections {
  double TotalLength = 0;
  std::vector<double> CutPositions;  // from the start of the strip
};
// Cuts keep clear of the bends, by the material's thickness where there is room.
StripSections MeasureStripSections(const TSegmentsOrder& runs,
                                   const TEdgeRollThicknessParameters& parameters);

}  // namespace letters
