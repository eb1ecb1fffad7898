// Turns shapes into the regions that the circle fill throws its points into: coarse polygons, and
// triangles that cover their inside.
#pragma once

#include <vector>

#include "model/BoxTree.h"
#include "model/Delaunay.h"
#include "model/ShapesClass.h"

namespace effects {

// One contour as a polygon. Its last node connects to the first.
struct TOneSbp {
  TNodeSimpleArr Node;
  TRectDbl BoundBox = {};
};

// One region.
struct TOneShape {
  std::vector<TOneSbp> Sbp;  // the outer contour first, then those inside it
  TAllTriangles TGs = {};    // the largest first
};
using TAllShapes = std::vector<TOneShape>;

// The steps, in their order.
std::vector<TOneSbp> FlattenContours(const TZelkShapes& shapes);
void CleanContours(std::vector<TOneSbp>& contours);
TAllShapes GroupContours(std::vector<TOneSbp> contours);
void ResampleContours(TAllShapes& regions, double smallestRadius);
void TriangulateShape(TOneShape& region);

bool PointInSbp(TNodeSimple point, const TOneSbp& contour);

// The edges of all contours of a region.
class RegionEdges {
 public:
  explicit RegionEdges(const TOneShape& region);

  const std::vector<TOneSegment>& All() const { return edges_; }
  bool Surround(TNodeSimple point) const;
  // The distance to the nearest edge, or `most` when none is nearer.
  double Room(TNodeSimple point, double most) const;

 private:
  std::vector<TOneSegment> edges_;
  BoxTree tree_;
};

}  // namespace effects
