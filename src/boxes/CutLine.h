// A closed line for the tool that cuts a part out: beside the part's outline, with more or less at
// inner corners and at fingers.
#pragma once

#include <optional>

#include "model/ShapesClass.h"

namespace boxes {

// A round tool leaves inner corners round. It clears them by running on a little way: deeper into
// the edge, or along it.
enum class ToolRelief { kDown, kSide };

struct Cut {
  double offset = 0;  // of the line from the outline
  std::optional<ToolRelief> relief = {};
  double overcut = 0;  // radius of round holes in inner corners
  double lock = 0;     // by which the sides of fingers bulge
};

class CutLine {
 public:
  CutLine(const Cut& cut, TNodeSimple start) : cut_(cut), end_(start) {}

  void LineTo(TNodeSimple to);
  // `before` and `after` are the directions of the way, `deeper` that into the edge or back.
  void InnerCorner(TNodeSimple corner, TNodeSimple before, TNodeSimple after, TNodeSimple deeper);
  void Lock(TNodeSimple from, TNodeSimple to, TNodeSimple outwards);  // middle third of a side
  TZelkOnePath Closed();

 private:
  void CurveTo(TNodeSimple control1, TNodeSimple control2, TNodeSimple to);
  void Overcut(TNodeSimple corner, TNodeSimple before, TNodeSimple after);

  const Cut& cut_;
  TZelkOnePath path_;
  TNodeSimple end_;
};

}  // namespace boxes
