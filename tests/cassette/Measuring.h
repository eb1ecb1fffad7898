// What the tests of cassettes measure on a flat pattern.
#pragma once

#include <gtest/gtest.h>

#include "cassette/current/Cassette2018.h"

namespace cassette {

// Points closer than this count as one.
inline constexpr double kExact = 1e-6;  // mm

inline Pattern Built(const CassetteParameters& typed) {
  return current::BuildCassette(ReadCassetteParameters(typed));
}

// Gathers the paths of all shapes with this outline colour in the order they were built, so a path
// can be found by its index only within one colour.
inline std::vector<TZelkOnePath> PathsOf(const Pattern& pattern, int color) {
  std::vector<TZelkOnePath> paths;
  for (const TZelkOneShape& shape : pattern.CassetteShapes.Shape) {
    if (shape.Color.Outline != color) continue;
    paths.insert(paths.end(), shape.Curve.Path.begin(), shape.Curve.Path.end());
  }
  return paths;
}

// The longest cut is taken for the outline, as holes and plates are shorter. The pattern needs at
// least one cut.
inline TZelkOnePath OutlineOf(const Pattern& pattern) {
  return std::ranges::max(PathsOf(pattern, kCutColor), {}, &TZelkOnePath::Length);
}

inline TNodeSimpleArr PointsOf(const TZelkOnePath& path) {
  // The path needs at least one segment. Curves become chains of points, and points that coincide
  // with the one before are dropped. A closed path has its first point again at the end, which
  // CrossesItself needs to see the closing piece.
  TNodeSimpleArr points{path.Segment.front().StartNode};
  for (const TZelkOneSegment& segment : path.Segment) {
    for (const TNodeSimple node : segment.ApproxNode()) {
      if (Distance(node, points.back()) > kExact) points.push_back(node);
    }
  }
  return points;
}

inline void ExpectPoints(const TNodeSimpleArr& points, const TNodeSimpleArr& expected) {
  ASSERT_EQ(points.size(), expected.size());
  for (std::size_t i = 0; i < points.size(); ++i) {
    // The tolerance is 0.01 because the expected numbers are written with two decimals. A wrong
    // count ends only this helper, not the calling test.
    EXPECT_LT(Distance(points[i], expected[i]), 0.01)
        << i << ": " << points[i].X << ", " << points[i].Y;
  }
}

inline bool Passes(const std::vector<TZelkOnePath>& paths, TNodeSimple point) {
  return std::ranges::any_of(
      paths, [&](const TZelkOnePath& path) { return path.DistanceToPoint(point) < 0.01; });
}

// Pieces that only touch, like the sides of a slit, don't cross.
inline bool CrossesItself(const TZelkOnePath& path) {
  const TNodeSimpleArr points = PointsOf(path);
  // True if the ends of one piece lie strictly on different sides of the line through the other.
  // Pieces are numbered by their end point, so counting starts at 1. Only when this holds both
  // ways do the pieces themselves cross.
  const auto parts = [&](std::size_t line, std::size_t piece) {
    const double one = SignedDistanceToLine(points[line - 1], points[line], points[piece - 1]);
    const double other = SignedDistanceToLine(points[line - 1], points[line], points[piece]);
    return std::min(one, other) < -kExact && std::max(one, other) > kExact;
  };
  for (std::size_t i = 1; i < points.size(); ++i) {
    for (std::size_t k = 1; k < i; ++k) {
      if (parts(i, k) && parts(k, i)) return true;
    }
  }
  return false;
}

// The widths between the cuts and folds that a line meets.
inline void ExpectStrips(const Pattern& pattern, TNodeSimple from, TNodeSimple to,
                         std::vector<double> widths) {
  std::vector<TZelkOnePath> paths = PathsOf(pattern, kFoldColor);
  // Of the cuts only the outline is used, so holes on the line add no strips.
  paths.push_back(OutlineOf(pattern));
  std::vector<double> met;
  for (const TZelkOnePath& path : paths) {
    for (const TZelkOneSegment& piece : path.Segment) {
      const auto at = SegmentIntersection(from, to, piece.StartNode, piece.EndNode, kExact);
      if (at) met.push_back(Distance(from, *at));
    }
  }
  std::ranges::sort(met);
  // Callers give 0 for a flange that is absent, and it has no line of its own. N strips need N + 1
  // lines: {50, 50, 0, 1000, 50, 50} leaves five widths and expects six crossings.
  std::erase(widths, 0);
  ASSERT_EQ(met.size(), widths.size() + 1);
  for (std::size_t i = 0; i < widths.size(); ++i) {
    EXPECT_NEAR(met[i + 1] - met[i], widths[i], kExact) << "strip " << i;
  }
}

}  // namespace cassette
