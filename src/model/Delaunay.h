// Covers a polygon with triangles: the Delaunay triangulation of its points, completed to their
// convex hull and cut along the polygon's edges. The caller then keeps the triangles inside.
//
//   TDelaunay mesh;
//   for (...) mesh.AddPoint(x * scale, y * scale);
//   mesh.Mesh();
//   TAllTriangles triangles = TrianglesOf(mesh, scale);
//   MarkSharedSides(triangles);
//   CompleteConvexHull(triangles);
//   SplitTrianglesBySegments(triangles, edges);
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "model/ZelkMath.h"

using dVertex = TNodeSimple;  // Its coordinates are whole numbers.

struct dTriangle {
  int vv0 = 0, vv1 = 0, vv2 = 0;  // indexes into TDelaunay::Vertex, clockwise
};

class TDelaunay {
 public:
  std::vector<dVertex> Vertex;
  std::vector<dTriangle> Triangle;

  void AddPoint(std::int32_t x, std::int32_t y);
  // Sorts the vertices by x and triangulates them. Of equal points only one becomes a corner, and
  // points on one line give no triangle. Very flat triangles along the hull may be missing.
  void Mesh();
  int HowMany() const { return static_cast<int>(Triangle.size()); }
};

enum class SideState { kUnknown, kBorder, kShared };

// Side k runs from corner k to the next one.
struct TOneTriangle {
  std::array<TNodeSimple, 3> corner;
  std::array<int, 3> vertex = {};  // The pieces of a split triangle keep those of the whole.
  std::array<SideState, 3> side = {};
};
using TAllTriangles = std::vector<TOneTriangle>;

struct TOneSegment {
  TNodeSimple start, end;
};

TAllTriangles TrianglesOf(const TDelaunay& mesh, double scale);  // The corners are divided by it.
double TriangleArea(const TOneTriangle& triangle);

void MarkSharedSides(TAllTriangles& triangles);

// Adds triangles over the notches in the marked border. Returns false, and adds nothing, when the
// border is not one loop.
bool CompleteConvexHull(TAllTriangles& triangles);

// The two or three pieces into which the segment's line cuts the triangle. There are none when the
// segment misses it, or only runs along a side or through a corner within 0.02 mm.
TAllTriangles SplitTriangleByLine(const TOneSegment& segment, const TOneTriangle& triangle);

// Afterwards no segment runs through a triangle. The first piece of a triangle takes its place, and
// the others are appended.
void SplitTrianglesBySegments(TAllTriangles& triangles, std::span<const TOneSegment> segments);
