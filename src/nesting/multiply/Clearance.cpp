#include "nesting/multiply/Clearance.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <numbers>

#include "model/Sides.h"

namespace nesting {

namespace {

constexpr double kChordError = 0.002;  // the flattening stays this near to the curves

// The motif as it is or upside down, finely flattened.
struct Pose {
  Pose(TZelkOneShape shape, bool turned) {
    if (turned) shape.Rotate(shape.OriginalPointerPosition, std::numbers::pi);
    paths = std::move(shape.Curve.Path);
    std::erase_if(paths, [](const TZelkOnePath& path) { return path.SegmentCount() == 0; });
    for (const TZelkOnePath& path : paths) path.ApproximatePath(12, kChordError * kChordError / 4);
    sides = Sides(paths);
  }

  // Holes count as filled. The outlines must not cross.
  bool Encloses(const Pose& other, TNodeSimple moved) const {
    return std::ranges::any_of(other.paths, [&](const TZelkOnePath& inner) {
      const TNodeSimple point = inner.Segment[0].StartNode + moved;
      return PointInRect(point, sides.Box()) &&
             std::ranges::any_of(paths, [&](const TZelkOnePath& outer) {
               return PointInRect(point, outer.BoundBox()) && outer.Closed() &&
                      outer.IsPointInsidePath(point);
             });
    });
  }

  std::vector<TZelkOnePath> paths;
  Sides sides;
};

class Neighbours {
 public:
  Neighbours(const Motif& motif, bool turnSecond, double distance)
      : poses_{Pose(motif.shape, false), Pose(motif.shape, turnSecond)},
        distance_(distance),
        reach_{motif.width + distance, motif.height + distance} {}

  TNodeSimple Reach() const { return reach_; }  // from here on the boxes keep the distance

  // Copies are even (0) or odd (1), and `way` leads from the first one to the second.
  bool AreClear(int first, int second, TNodeSimple way) const {
    if (std::abs(way.X) >= reach_.X || std::abs(way.Y) >= reach_.Y) return true;
    const Pose &a = poses_[first], &b = poses_[second];
    const double wanted = distance_ + 2 * kChordError;
    const double gap = a.sides.LeastOfPairs(
        b.sides, wanted,
        [&](const TRectDbl& mine, const TRectDbl& theirs) { return GapBetween(theirs, mine, way); },
        [&](const Side& mine, const Side& theirs) {
          return GapBetween(mine, Side{theirs.from + way, theirs.to + way});
        });
    return gap >= wanted && !a.Encloses(b, way) && !b.Encloses(a, way * -1);
  }

  // Whether the copies of an endless row keep clear of each other.
  bool IsRowClear(const Pattern& pattern) const {
    const double period = pattern.dxOdd + pattern.dxEven;
    for (int i = 0; i * period < reach_.X; ++i) {
      if (!AreClear(0, 0, {(i + 1) * period, 0}) ||
          !AreClear(0, 1, {i * period + pattern.dxOdd, 0}) ||
          !AreClear(1, 0, {i * period + pattern.dxEven, 0}))
        return false;
    }
    return true;
  }

  // Whether two endless rows keep clear of each other.
  bool AreRowsClear(const Pattern& pattern, TNodeSimple way) const {
    const double period = pattern.dxOdd + pattern.dxEven;
    for (const int lower : {0, 1}) {
      for (const int upper : {0, 1}) {
        const double x = way.X + (upper - lower) * pattern.dxOdd;
        for (double i = std::ceil((-reach_.X - x) / period); x + i * period < reach_.X; ++i)
          if (!AreClear(lower, upper, {x + i * period, way.Y})) return false;
      }
    }
    return true;
  }

  bool AreAllRowsClear(const Pattern& pattern) const {
    const double period = pattern.dyOdd + pattern.dyEven;
    for (int i = 0; i * period < reach_.Y; ++i) {
      if (!AreRowsClear(pattern, {0, (i + 1) * period}) ||
          !AreRowsClear(pattern, {pattern.rowShift, i * period + pattern.dyOdd}) ||
          !AreRowsClear(pattern, {-pattern.rowShift, i * period + pattern.dyEven}))
        return false;
    }
    return true;
  }

 private:
  std::array<Pose, 2> poses_;
  double distance_;
  TNodeSimple reach_;
};

// Lengthens the step by ever more until all is clear, as it is at `enough`, then takes back what
// was too much.
void Lengthen(double& step, double enough, const std::function<bool()>& isClear) {
  double tooShort = step;
  for (double more = 0.01; step < enough && !isClear(); more *= 1.5) {
    tooShort = step;
    step = std::min(step + more, enough);
  }
  double clear = step;
  while (clear - tooShort > kChordError) {
    step = (tooShort + clear) / 2;
    (isClear() ? clear : tooShort) = step;
  }
  step = clear;
}

}  // namespace

Pattern WithClearance(Pattern pattern, const Motif& motif, double distance, bool tight) {
  const Neighbours copies(motif, pattern.turnSecond, distance);
  const auto [along, up] = copies.Reach();
  const auto mend = [&](double& step, double enough, const std::function<bool()>& isClear) {
    if (tight) step = std::min(step, enough);
    Lengthen(step, enough, isClear);
  };
  mend(pattern.dxOdd, along, [&] { return copies.AreClear(0, 1, {pattern.dxOdd, 0}); });
  mend(pattern.dxEven, along, [&] { return copies.IsRowClear(pattern); });
  mend(pattern.dyOdd, up, [&] {
    return copies.AreRowsClear(pattern, {pattern.rowShift, pattern.dyOdd});
  });
  mend(pattern.dyEven, up, [&] { return copies.AreAllRowsClear(pattern); });
  return pattern;
}

}  // namespace nesting
