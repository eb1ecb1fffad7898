/*
 * Splits paths by measuring along their segments while a walk tells how much of the current dash
 * or gap is left. The walk runs on over the nodes of a path, so one dash can hold parts of several
 * segments, but each path starts with a new walk at the same offset. The pattern needs at least
 * one entry and a sum above zero.
 */
#include "curves/Dashes.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "curves/CurveEdit.h"
#include "curves/CurveMeasure.h"

namespace {

// Runs along the pattern, over and over.
class PatternWalk {
 public:
  // Brings the offset into one period, then skips the parts that it covers. With the pattern 3, 1
  // and the offset -1 it becomes 3, which uses up the dash, so the path starts with the whole gap
  // of 1.
  PatternWalk(const std::vector<double>& pattern, double offset) : pattern_(pattern) {
    const double whole = std::accumulate(pattern.begin(), pattern.end(), 0.0);
    offset = std::fmod(offset, whole);
    if (offset < 0) offset += whole;
    left_ = pattern[0];
    while (offset > 0 && offset >= left_ && part_ + 1 < pattern.size()) {
      offset -= left_;
      Turn();
    }
    left_ = std::max(left_ - offset, 0.0);
  }

  bool IsDash() const { return part_ % 2 == 0; }
  double Left() const { return left_; }  // until the next turn
  void GoOn(double length) { left_ -= length; }
  void Turn() {
    part_ = (part_ + 1) % pattern_.size();
    left_ = pattern_[part_];
  }

 private:
  // The caller's vector, which must outlive the walk and its copies.
  const std::vector<double>& pattern_;
  std::size_t part_ = 0;
  double left_ = 0;
};

using Dash = std::vector<Bezier>;

std::vector<Dash> DashesOf(const CurvePath& path, PatternWalk walk) {
  constexpr double kDot = 1e-6;  // the parameters that a dash of no length covers
  const bool startsWithDash = walk.IsDash();
  std::vector<Dash> dashes(1);
  for (int i = 0; i < path.SegmentCount(); ++i) {
    const Bezier segment = SegmentOf(path, i);
    const double length = LengthOf(segment);
    double done = 0, from = 0;  // as a length, and as a parameter
    // A part that ends exactly with the segment turns only at the start of the next one.
    for (; length - done > walk.Left(); walk.Turn()) {
      done += walk.Left();
      const double to = ParameterAt(segment, done);
      if (walk.IsDash()) {
        dashes.back().push_back(PartOf(segment, from, std::max(to, from + kDot)));
        dashes.emplace_back();
      }
      from = to;
    }
    if (walk.IsDash() && from < 1) dashes.back().push_back(PartOf(segment, from, 1));
    walk.GoOn(length - done);
  }
  // The last dash of a closed path goes on in the first one.
  if (path.closed && startsWithDash && !dashes.back().empty() && dashes.size() > 1) {
    dashes.back().insert(dashes.back().end(), dashes[0].begin(), dashes[0].end());
    dashes.erase(dashes.begin());
  }
  return dashes;
}

}  // namespace

CurveData DashesOf(const CurveData& line, const std::vector<double>& pattern, double offset) {
  CurveData cut;
  for (const CurvePath& path : line.paths) {
    for (const Dash& dash : DashesOf(path, PatternWalk(pattern, offset))) {
      // A path that ends in a gap leaves an empty last dash.
      if (dash.empty()) continue;
      const int added = AddSubPath(cut, dash[0].start);
      for (const Bezier& part : dash) AppendBezier(cut, added, part);
    }
  }
  return cut;
}
