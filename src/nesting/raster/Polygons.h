// From a shape's outlines to what the search turns and places: polygons about the centre, the
// angles to try, and the outline at the exact distance.
#pragma once

#include <span>
#include <vector>

#include "nesting/raster/NestingData.h"

namespace nesting {

// Leaves out nodes that lie within half the tolerance of the line between their neighbours. The
// ends stay.
std::vector<TNodeSimple> SimplifyRuns(std::span<const TNodeSimple> points, double tolerance);

TNestNode PolarNode(TNodeSimple point);  // in single precision

// Gives the shape's polygons in whole cells, at any angle.
class NodeTurner {
 public:
  explicit NodeTurner(const TNShape& shape);
  std::vector<CellPath> At(double angle) const;
  TNestRectInt BoundsAt(double angle) const;

 private:
  const TNShape& shape_;
  std::vector<TNodeSimple> points_;
};

std::vector<CellLine> TurnedEdges(const TNShape& shape, const std::vector<CellPath>& nodes);

// The lines beside an outline at a distance, on both of its sides unless that is 0.
std::vector<std::vector<TNodeSimple>> ContourAt(double distance,
                                                const std::vector<TNodeSimple>& outline);

// Ties each part of the shape to the nearest of those before it.
void BuildSubpathEdges(TNShape& shape);

// Turns the shape so that it lies flat, when it may be turned, and lists the angles to try from
// there. `manyAngles` are for the shapes and searches that are worth more than the usual number.
void BuildAngleTable(TNShape& shape, const TNestParameters& parameters, const UserClick& options,
                     int manyAngles);

// Turns a shape that lies as in the drawing like another one, and lists that one's angles.
void TakeAngleTable(const TNShape& other, TNShape& shape);

}  // namespace nesting
