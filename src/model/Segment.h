// One straight line or one cubic Bezier curve, with its flattening: a polyline through points on
// it. The segment remembers which points it has flattened, so every query notices a change, however
// it was made, and flattens again.
#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <vector>

#include "model/ZelkMath.h"

inline constexpr int kFlatteningDepth = 4;
inline constexpr double kFlatteningTolerance = 0.001;  // square millimetres

class TZelkOneSegment {
 public:
  std::int8_t Type_ = 0;           // 0 line, 1 curve
  std::uint8_t StartNodeType = 0;  // 0 cusp, 1 smooth, 2 symmetrical
  std::uint8_t EndNodeType = 0;
  int Tag = 0;
  TNodeSimple StartNode;
  TNodeSimple EndNode;
  TNodeSimple StartControlNode;
  TNodeSimple EndControlNode;
  double LengthFromCDR = 0;  // as the drawing measured it

  static TZelkOneSegment MakeLine(TNodeSimple start, TNodeSimple end);
  static TZelkOneSegment MakeCurve(TNodeSimple start, TNodeSimple control1, TNodeSimple control2,
                                   TNodeSimple end);
  // An arc that turns by `alpha`, at most a quarter turn either way.
  static TZelkOneSegment MakeARC(TNodeSimple start, TNodeSimple end, double alpha);

  // A finer or coarser flattening holds until the points change; the usual one follows it.
  void ApproximateSegment(int depth = kFlatteningDepth,
                          double tolerance = kFlatteningTolerance) const;
  bool Approximated() const;  // The next query will not have to flatten.

  // The flattening runs from StartNode to EndNode.
  std::span<const TNodeSimple> ApproxNode() const { return Flat().nodes; }
  TNodeSimple GetApproxNode(int item) const;  // An item out of range gives the first point.
  // Replaces one point until the segment is flattened again. An item out of range is ignored.
  void SetApproxNode(int item, TNodeSimple node);
  double ApproxLength() const { return Flat().length; }
  const TRectDbl& BoundBox() const { return Flat().box; }

  // A segment of a parallel path keeps the nodes of its source, and its flattening alone has the
  // offset. Only such a segment has tangents, one for each point.
  bool IsParallel() const { return !flat_.tangents.empty() && Approximated(); }

  void Move(double dx, double dy);
  void Flip(TNodeSimple about, int direction);  // 1: left and right change, 2: top and bottom
  void Rotate(TNodeSimple centre, double alpha);
  void Transform(const std::function<TNodeSimple(TNodeSimple)>& map);  // The map must be affine.
  void ReverseDirection();

  struct Halves;
  Halves BreakAtPoint(double relativeOffset) const;  // 0 to 1 of the length
  // The stretch between two shares of the length. It is cut more exactly than by BreakAtPoint,
  // which may be off by a thousandth of a curve's length.
  TZelkOneSegment Part(double from, double to) const;
  TNodeSimple GetPointPosition(double relativeOffset) const;
  double GetDistanceToSegment(TNodeSimple point) const;

 private:
  friend class SegmentList;
  friend class TZelkOnePath;

  struct Flattening {
    TNodeSimple start, end, control1, control2;  // The flattening was made of these points.
    std::int8_t type = 0;
    bool otherRule = false;  // Depth or tolerance were not the usual ones.
    std::vector<TNodeSimple> nodes;
    std::vector<double> tangents;
    double length = 0;
    TRectDbl box;
  };

  const Flattening& Flat() const {
    if (!Approximated()) ApproximateSegment();
    return flat_;
  }
  void AdoptNodes() const;  // Declares the flattening to be that of the present points.

  mutable Flattening flat_;
};

struct TZelkOneSegment::Halves {
  TZelkOneSegment first;
  TZelkOneSegment second;
};
