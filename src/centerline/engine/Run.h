// One run of the centre-line engine: all that it knows about one outline, and its steps.
//
// The outline is filled into a raster and worn down to a skeleton, of which single points are kept.
// The points are linked, and links in a row become straight chords. Junctions and corners, which a
// skeleton bends, are put right. At last Bezier pieces are fitted to the chords.
#pragma once

#include <span>
#include <vector>

#include "centerline/engine/Raster.h"
#include "model/Flatten.h"
#include "model/ShapesClass.h"

namespace centerline {

// How far the points that a straight chord stands for may lie from it, in cells.
inline constexpr double LineMeanDeviation = 0.65;
inline constexpr double LineMaxDeviation = 2.0;

// The values of the skeleton's cells. A leaf lies where a stroke ends or has a corner. A mark grows
// by 1 when the tree of links visits its point.
enum Mark {
  kBase = 1,
  kVisitedBase = 2,
  kCrossing = 3,
  kVisitedCrossing = 4,
  kLeaf = 5,
  kVisitedLeaf = 6,
  kPruned = 7,
};

// Two points, by their indices.
struct Link {
  int first = 0;
  int second = 0;

  bool Has(int point) const { return first == point || second == point; }
  int Other(int point) const { return first == point ? second : first; }
  void Replace(int point, int by) { (first == point ? first : second) = by; }
  friend bool operator==(const Link&, const Link&) = default;
};

// A straight chord.
struct Edge : Link {
  std::vector<int> EdgeMembers = {};  // the points that it stands for, its ends included
  friend bool operator==(const Edge&, const Edge&) = default;
};

using BezierPoint = TNodeSimple;

// A piece of a line, fitted to a row of points.
struct Polynomial {
  int p1 = 0;  // the first and the last point
  int p2 = 0;
  BezierPoint cp1 = {};
  BezierPoint cp2 = {};
  int PolyOrder = 1;   // 1 straight, 2 quadratic (without cp2), 3 cubic
  double err_all = 0;  // the mean and the largest squared distance of the points
  double err_max = 0;
  friend bool operator==(const Polynomial&, const Polynomial&) = default;
};

// A cubic segment of the result.
struct TSeg {
  Cell start, control1, control2, end;
  friend bool operator==(const TSeg&, const TSeg&) = default;
};

struct Run {
  const TZelkOneCurve* InputCurve = nullptr;
  double RasterScale = 0;  // cells in 0.0001 mm
  GridNode RasterOrigin;   // the lower left corner of the outline
  FilledShape ShapeRaster;
  Bounds ForegroundBounds;
  Raster SkeletonRaster;  // holds a Mark or 0
  std::vector<Cell> SkeletonPoints;
  std::vector<Link> TreeLinks;
  std::vector<Edge> GraphEdges;
  std::vector<Polynomial> Polynomials;
  std::vector<std::vector<TSeg>> OutputCurve;  // its paths, in cells

  Cell At(int point) const { return SkeletonPoints[point]; }
  int MarkOf(int point) const { return SkeletonRaster[At(point)]; }
  double Radius(int point) const { return ShapeRaster.InscribedRadius(At(point)); }
  double Length(int from, int to) const { return Apart(At(from), At(to)); }
  double Angle(int a, int vertex, int b) const { return AngleAt(At(a), At(vertex), At(b)); }
  Line LineThrough(int from, int to) const { return {At(from), At(to)}; }
  bool Sees(int from, int to) const { return ShapeRaster.HasLineOfSight(At(from), At(to)); }
};

// The outline is an outer contour with its holes, flattened. It must outlive the run.
Run CenterLineInit(const TZelkOneCurve& outline);

enum class Step {
  kRasterize,
  kFindForeground,
  kThin,
  kThinRuns,
  kSample,
  kLink,
  kConnectEnds,
  kPruneEnds,
  kMergeJunctions,
  kLinkAgain,  // through the merged junctions
  kConnectEndsAgain,
  kMergeStraight,
  kRelocateJunctions,
  kRebuildCorners,
  kResample,
  kFit,
  kOutput,
};
inline constexpr int kStepCount = static_cast<int>(Step::kOutput) + 1;

// All steps are taken, in their order. False: this outline has no centre line.
bool CenterLineStep(Run& run, Step step);

// Skeleton.cpp
bool RasterizeOutline(Run& run);  // false when the outline has no width or no height
Raster ThinRaster(const Raster& source, const Bounds& bounds);
void ThinRuns(Raster& skeleton);
void SampleSkeleton(Raster& skeleton);

// LinkTree.cpp and Pruning.cpp
void BuildLinkTree(Run& run);
void ConnectEndPoints(Run& run);
void PruneEndBranches(Run& run);

// Junctions.cpp and Chords.cpp
void MergeJunctions(Run& run);
void MergeStraightSegments(Run& run);

// Relocation.cpp, Forks.cpp and Corners.cpp
int RelocateJunctions(Run& run);  // tells how many forks were moved
bool RelocateFork(Run& run, int junction);
void SnapLineEnds(Run& run);
void RebuildCorners(Run& run);

// Fitting.cpp and Output.cpp
void ResampleChords(Run& run);
void FitPolynomials(Run& run);
std::optional<Polynomial> FitPolynomialPiece(const Run& run, std::span<const int> points,
                                             int order);  // none when no curve is determined
void BuildOutputPaths(Run& run);

}  // namespace centerline
