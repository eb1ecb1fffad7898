#include "cassette/methods/Fit.h"

#include <cmath>

#include "curves/Clipping.h"
#include "curves/ModelData.h"

namespace cassette {
namespace {

constexpr double kHair = 0.01;  // mm; lines that come nearer to each other meet
constexpr double kNoise = 0.1;  // mm2

bool Reaches(const TZelkOnePath& path, const TZelkOnePath& other) {
  return std::ranges::any_of(path.Segment, [&](const TZelkOneSegment& segment) {
    return std::ranges::any_of(segment.ApproxNode(), [&](TNodeSimple node) {
      return other.DistanceToPoint(node) < kHair;
    });
  });
}

bool Meet(const TZelkOnePath& one, const TZelkOnePath& other) {
  if (!RectsOverlap(one.BoundBox(), other.BoundBox(), kHair)) return false;
  return Reaches(one, other) || Reaches(other, one) || !one.GetIntersections(other, 0).empty();
}

// For paths that don't meet.
bool LiesIn(const TZelkOnePath& path, const TZelkOnePath& around) {
  return around.IsPointInsidePath(path.Segment.front().StartNode);
}

bool AreOne(const TZelkOnePath& cut, const TZelkOnePath& other) {
  const TRectDbl one = cut.BoundBox(), two = other.BoundBox();
  return Distance({one.Left, one.Top}, {two.Left, two.Top}) < kHair &&
         Distance({one.Right, one.Bottom}, {two.Right, two.Bottom}) < kHair;
}

// What closed paths cover by a rule. Cover::Positive takes the places to the left of their outline.
struct Covered {
  Covered(const CurveData& outlines, Cover cover) {
    std::vector<OwnedPath> paths;
    for (const CurvePath& path : outlines.paths) paths.push_back({&path});
    for (const Boundary& boundary : BoundariesOf(paths, cover)) {
      const double clockwise = ModelOf(boundary.path).Area();
      const double inside = boundary.areaOnLeft ? -clockwise : clockwise;  // below 0 for a hole
      area += inside;
      pieces += inside > kNoise;
    }
  }
  double area = 0;
  int pieces = 0;
};

// The place of one of several cuts: in the blank beside the face, or with others beside the blank,
// where plates lie with their holes.
bool HasPlace(const TZelkOnePath& cut, const std::vector<TZelkOnePath>& cuts,
              const Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  const TZelkOnePath& blank = pattern.Outlines.Path.front();
  if (Meet(cut, blank)) return false;
  if (LiesIn(cut, blank)) {
    return !RectsOverlap(cut.BoundBox(), {p.X2, p.Y3, p.X3, p.Y2}, -kHair);
  }
  return std::ranges::any_of(cuts, [&](const TZelkOnePath& other) {
    return &other != &cut && (LiesIn(cut, other) || LiesIn(other, cut));
  });
}

}  // namespace

bool HasRoomFor(const Pattern& pattern, const TZelkOneShape& cuts) {
  const std::vector<TZelkOnePath>& paths = cuts.Curve.Path;
  return std::ranges::all_of(paths, [&](const TZelkOnePath& cut) {
    const auto meets = [&](const TZelkOnePath& other) {
      return &other != &cut && Meet(cut, other) && !AreOne(cut, other);
    };
    const auto overlaps = [&](const TZelkOnePath& earlier) {
      return Meet(cut, earlier) || LiesIn(cut, earlier);
    };
    return HasPlace(cut, paths, pattern) && std::ranges::none_of(paths, meets) &&
           std::ranges::none_of(pattern.Cuts.Path, overlaps);
  });
}

TZelkOneShape WithRoom(Pattern& pattern, TZelkOneShape cuts, const char* refusal) {
  const CassetteParameters& p = pattern.Parameters;
  std::erase_if(cuts.Curve.Path, [&](const TZelkOnePath& cut) {
    const double x = cut.BoundBox().Centre().X;
    return (x < p.X2 && !p.HasLeftFlange()) || (x > p.X3 && !p.HasRightFlange());
  });
  if (HasRoomFor(pattern, cuts)) {
    for (const TZelkOnePath& cut : cuts.Curve.Path) pattern.Cuts.AddPath(cut);
    return cuts;
  }
  pattern.RefuseOnce(refusal);
  return {};
}

bool CrossesItself(const TZelkOneCurve& curve) {
  const CurveData outlines = DataOf(curve);
  double swept = 0;
  for (const TZelkOnePath& path : curve.Path) swept += path.Area();
  const auto isOuter = [&](const TZelkOnePath& path) { return path.Area() * swept > 0; };
  const Covered all(outlines, Cover::NonZero), onLeft(outlines, Cover::Positive);
  const bool twice = std::abs(swept) > all.area + kNoise;
  const bool bothWays = std::min(onLeft.area, all.area - onLeft.area) > kNoise;
  return twice || bothWays || all.pieces > std::ranges::count_if(curve.Path, isOuter);
}

void CheckOutline(Pattern& pattern) {
  if (!CrossesItself(pattern.Outlines)) return;
  pattern.AddRefusal(
      "The outline crosses itself: choose narrower flanges, a larger face or smaller numbers at "
      "the "
      "corners.");
}

}  // namespace cassette
