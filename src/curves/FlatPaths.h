// Paths of curves as the polygon clipper sees them: chords between points of a grid, which know the
// curves that they stand for.
#pragma once

#include <algorithm>
#include <cmath>
#include <map>
#include <polyclipping/clipper.hpp>
#include <span>
#include <utility>
#include <vector>

#include "curves/Clipping.h"
#include "model/BoxTree.h"

// The tolerances, in millimetres. They are finer for shapes below 10 mm, and coarser for those
// beyond some metres.
struct Precision {
  double meet = kSameNode;  // places nearer than this are one
  double flat = 2e-3;       // chords stay this near to their curve
  double crumb = 0;         // shorter segments are dropped, even uncut ones

  Precision(const TRectDbl& box, Cover cover) {
    if (cover == Cover::Positive) crumb = 3e-3;
    const double size = std::max(box.Width(), box.Height());
    const double part = std::clamp(size / 10, 1e-9, 1.0);
    meet *= part;
    flat = std::max(flat * part, size * 1e-6);
    crumb *= part;
  }
};

// The integer grid in which the clipper computes. It is turned against the page, because the
// clipper fails to join some areas that meet along a horizontal edge, and drawings are full of
// these.
class Grid {
 public:
  explicit Grid(const TRectDbl& box) : origin_(box.Centre()) {
    const double reach = std::max(std::hypot(box.Width(), box.Height()) / 2, 1e-6);
    constexpr double kRange = 1 << 29;  // the clipper is slower beyond twice this
    scale_ = std::exp2(std::min(std::floor(std::log2(kRange / reach)), 24.0));
    across_ = {std::cos(kSlant) * scale_, std::sin(kSlant) * scale_};
  }
  ClipperLib::IntPoint At(TNodeSimple point) const {
    const TNodeSimple way = point - origin_;
    return {std::llround(Dot(way, across_)), std::llround(Cross(across_, way))};
  }
  TNodeSimple PointAt(ClipperLib::IntPoint place) const {
    const TNodeSimple way = Vector(place) * (1 / (scale_ * scale_));
    return origin_ + TNodeSimple{across_.X * way.X - across_.Y * way.Y,
                                 across_.Y * way.X + across_.X * way.Y};
  }
  double Unit() const { return 1 / scale_; }
  // In square millimetres. It is positive when the ring runs counter-clockwise.
  double AreaOf(const ClipperLib::Path& ring) const;
  static TNodeSimple Vector(ClipperLib::IntPoint place) {
    return {static_cast<double>(place.X), static_cast<double>(place.Y)};
  }

 private:
  static constexpr double kSlant = 0.2345;  // radians; far from the angles that people draw
  TNodeSimple origin_;
  TNodeSimple across_;
  double scale_ = 1;
};

// A place where a node of another segment lies on this one.
struct Stop {
  double parameter;
  int node;
};

// One segment of the given paths. It and its start node have the same number.
struct Source {
  Bezier curve;
  int path = 0;
  int next = 0;  // the segment that follows it in its path
  VGNodeType type = VGNodeType::Cusp;
  std::vector<Stop> stops;
  int firstChord = 0, endChord = 0;
  double longestChord = 0;  // in grid units
};

struct Chord {
  ClipperLib::IntPoint start, end;
  int source;
  double from, to;  // parameters on the source
};

// The given paths as chords whose ends lie on the grid. Where paths touch or run together they
// share these points, so that the clipper sees them meet.
class FlatPaths {
 public:
  FlatPaths(std::span<const OwnedPath> paths, Cover cover);

  const Precision& Limits() const { return limits_; }
  const Grid& Places() const { return grid_; }
  const Source& SourceAt(int index) const { return sources_[index]; }
  int SourceCount() const { return static_cast<int>(sources_.size()); }
  ClipperLib::Path RingOf(int path) const;

  // Finds the chord with exactly these ends; of several, that of the earliest path.
  const Chord* Between(ClipperLib::IntPoint a, ClipperLib::IntPoint b) const;
  // Finds the chord on which the edge from `a` to `b` lies, or its middle part.
  const Chord* Along(ClipperLib::IntPoint a, ClipperLib::IntPoint b) const;
  int AddLine(ClipperLib::IntPoint a,
              ClipperLib::IntPoint b);  // adds a source that belongs to no path

 private:
  struct Piece {  // the part of a source between two stops
    int source;
    Stop from, to;
    int firstChord, endChord;
  };

  int Root(int node);
  bool AreNeighbours(int a, int b) const { return sources_[a].next == b || sources_[b].next == a; }
  void FindMeetings();
  void Meet(int node, int source);
  void Flatten();
  void AddPiece(int source, const Stop& from, const Stop& to);
  const Piece* SamePiece(const Piece& piece) const;
  bool StandsAlone(int source) const;
  std::vector<ClipperLib::IntPoint> InnerPoints(const Piece& piece) const;
  void BuildIndex();
  std::size_t SlotOf(ClipperLib::IntPoint place) const;

  Precision limits_;
  Grid grid_;
  std::vector<Source> sources_;
  BoxTree tree_;            // of the sources
  std::vector<int> roots_;  // a union-find forest of the nodes that coincide
  std::vector<bool> met_;   // nodes that lie on other paths
  std::map<std::pair<int, int>, std::vector<Piece>> common_;  // by their end nodes
  std::vector<Chord> chords_;
  std::vector<int> firstOfPath_;   // chords
  std::vector<int> slots_, more_;  // a hash table of the chords by their start, and its chains
};
