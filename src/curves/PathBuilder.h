// Builds a curve from the drawing commands of a file.
#pragma once

#include "curves/Affine.h"
#include "curves/CurveData.h"

class PathBuilder {
 public:
  // `map` brings the file's points to the page. Unless `exact` is set, ends that nearly meet close
  // a path without a further segment, and a closed path of one line stays an open line.
  explicit PathBuilder(const Affine& map, bool exact = false) : map_(map), exact_(exact) {}

  virtual ~PathBuilder() = default;

  virtual void MoveTo(TNodeSimple point);
  virtual void LineTo(TNodeSimple end);
  virtual void CurveTo(TNodeSimple control1, TNodeSimple control2, TNodeSimple end);
  void QuadraticTo(TNodeSimple control, TNodeSimple end);
  virtual void ArcTo(double rx, double ry, double degrees, bool large, bool clockwise,
                     TNodeSimple end);
  virtual void Close();

  TNodeSimple Current() const { return current_; }  // in the file's coordinates
  CurveData Take();                                 // leaves out paths that have no length
  // Where these lie, mapped like the others. A line with round or square ends shows there.
  const std::vector<TNodeSimple>& Dots() const { return dots_; }

 private:
  CurveNode& Last();  // starts a path where the last one was closed
  void EndPath();
  void LeaveOutPath();

  Affine map_;
  bool exact_;
  TNodeSimple current_, start_;
  bool open_ = false;
  bool isNew_ = false;  // Nothing was closed since the last move.
  CurveData curve_;
  std::vector<TNodeSimple> dots_;
};
