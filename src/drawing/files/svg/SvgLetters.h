// Letters of a text that stand by themselves, since they run along a path or are turned. They keep
// the form and the distances that they have beside their neighbours.
#pragma once

#include <vector>

#include "curves/CurveData.h"
#include "drawing/files/svg/SvgText.h"

// What the font sets as one, such as the letters of a ligature.
struct SvgLetter {
  SvgTextPiece piece;
  double width = 0;  // in user units, without the spacing behind it
};
std::vector<SvgLetter> LettersOf(const SvgTextPiece& piece);  // from left to right

// The path that a text runs along.
class SvgTrack {
 public:
  explicit SvgTrack(const CurveData& curve);

  double Length() const { return starts_.back(); }
  // Bends the place of a letter that was set on a straight line: its middle comes to lie on the
  // path. Returns false when that is beyond the path's ends.
  bool Take(SvgLetter& letter, double offset) const;

 private:
  struct Place {
    std::size_t segment;
    double parameter;
  };
  Place At(double distance) const;

  std::vector<Bezier> segments_;
  std::vector<std::ptrdiff_t> paths_;  // to which the segments belong
  std::vector<double> starts_{0};      // the length before each segment, and at last that of all
};
