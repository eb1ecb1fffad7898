// The shape of a cassette that the user has drawn with straight lines. Closed, it is the face, and
// may have holes. Open, it is the profile along which a strip is bent.
#pragma once

#include <optional>
#include <vector>

#include "model/ShapesClass.h"

namespace cassette::current {

// How the flanges of two edges meet: both end at the corner, or one reaches round it onto the side
// that comes next, or onto the previous one.
enum class Joint { kCorner, kNextSide, kPrevSide };

// The material lies on the right of every edge of a face.
struct CustomPath {
  TNodeSimpleArr nodes;       // a closed path repeats its first one
  std::vector<Joint> joints;  // at the start of each edge

  int EdgeCount() const { return static_cast<int>(joints.size()); }
  bool Closed() const { return nodes.front() == nodes.back(); }
  // The angle at the start of an edge, in radians: positive where the face is convex.
  double AngleAt(int edge) const;
};

class CustomShape {
 public:
  // A rectangle that takes the size of the face.
  CustomShape();
  // None unless it is one open line or only closed ones, all straight and not folded back.
  static std::optional<CustomShape> From(const TZelkShapes& selection);

  const std::vector<CustomPath>& Paths() const { return paths_; }
  bool IsFace() const { return paths_.front().Closed(); }
  void FollowFace(double width, double height);  // A drawn shape keeps its size.

  // Edges are counted from 0, through all paths.
  int EdgeCount() const { return static_cast<int>(CustomEdgeList.size()); }
  int NearestEdge(TNodeSimple point) const;
  std::pair<TNodeSimple, TNodeSimple> EndsOf(int edge) const;
  // Neighbours share the joint between them.
  Joint& StartJoint(int edge);
  Joint& EndJoint(int edge);
  void ResetConcaveJoints();  // No flange can reach round such a corner.

 private:
  struct TCustomEdgeIndex {
    int path, edge;
  };

  explicit CustomShape(std::vector<CustomPath> paths);

  std::vector<CustomPath> paths_;
  std::vector<TCustomEdgeIndex> CustomEdgeList;
  bool followsFace_ = false;
};

}  // namespace cassette::current
