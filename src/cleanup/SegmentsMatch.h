// Tells a segment or a path that repeats another one.
#pragma once

#include <algorithm>
#include <cmath>

#include "curves/CurveData.h"

namespace cleanup {

// What is off by exactly the tolerance counts as a repetition, so the user's number is taken with
// this allowance. Drawings in pixels are rounded by about half of it.
inline constexpr double kRounding = 0.00005;  // mm

// Whether two lines, or two cubics, have the same points in either direction. The tolerance holds
// for each coordinate.
inline bool SegmentsMatch(const Bezier& a, const Bezier& b, double tolerance) {
  const auto match = [&](TNodeSimple one, TNodeSimple other) {
    return std::abs(one.X - other.X) <= tolerance && std::abs(one.Y - other.Y) <= tolerance;
  };
  const auto runsLike = [&](const Bezier& other) {
    return match(a.start, other.start) && match(a.end, other.end) &&
           (a.line || (match(a.control1, other.control1) && match(a.control2, other.control2)));
  };
  return a.line == b.line && (runsLike(b) || runsLike({b.end, b.control2, b.control1, b.start}));
}

// An exact copy, which is found much sooner than outlines are compared.
inline bool HaveSameNodes(const CurvePath& a, const CurvePath& b) {
  return a.closed == b.closed &&
         std::ranges::equal(a.nodes, b.nodes, [](const CurveNode& one, const CurveNode& other) {
           return one.position == other.position && one.in == other.in && one.out == other.out &&
                  one.segment == other.segment;
         });
}

}  // namespace cleanup
