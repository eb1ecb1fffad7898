// The parallel of one segment: the curve that keeps a given distance from it, as lines and cubics.
#pragma once

#include <optional>
#include <vector>

#include "curves/CurveData.h"

inline constexpr double kParallelFit = 0.006;   // mm; how far a fitted cubic may stray
inline constexpr double kHairsbreadth = 0.002;  // mm; smaller details are not drawn

inline TNodeSimple RightOf(TNodeSimple way) { return {way.Y, -way.X}; }

// The segments of a path, made fit for offsetting. A cubic can turn round within a hairsbreadth: at
// a cusp, or where a handle lies just beyond its node. Its tangent there says nothing about its
// look, so a cusp becomes a corner between two segments and a hook at an end is cut off.
std::vector<Bezier> SegmentsWithoutHooks(const std::vector<Bezier>& segments);

// A positive distance lies to the right of the segment, a negative one to the left.
//
// Where the segment bends towards that side with a radius below the distance, the true parallel
// runs backwards and makes a loop. There this one follows the centres of curvature instead, so the
// strip between segment and parallel never folds over.
class Parallel {
 public:
  Parallel(const Bezier& segment, double distance) : curve_(segment), distance_(distance) {}

  // `start` and `end` are the parallel's ends, or lie a little way along its tangents there.
  std::vector<Bezier> Between(TNodeSimple start, TNodeSimple end) const;
  bool RunsBackAt(double t) const { return StretchAt(t) < 0; }
  TNodeSimple PointAt(double t) const;

 private:
  // A range of the segment's parameter, and the points between which its parallel is drawn.
  struct Span {
    double from, to;
    TNodeSimple start, end;
    double At(double part) const { return from + (to - from) * part; }
  };

  // The parallel's speed as a multiple of the segment's; it is negative where it runs backwards.
  double StretchAt(double t) const;
  bool IsPoint(const Span& span) const;
  bool TurnsSuddenly(const Span& span) const;
  std::optional<double> ReversalIn(const Span& span) const;
  void Add(const Span& span, int depth, std::vector<Bezier>& pieces) const;
  void AddCentres(const Span& span, std::vector<Bezier>& pieces) const;
  std::optional<Bezier> Fit(const Span& span) const;

  Bezier curve_;
  double distance_;
};
