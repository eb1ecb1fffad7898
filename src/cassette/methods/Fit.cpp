#include "cassette/methods/Fit.h"

#include <cmath>
#include <numeric>

#include "curves/FlatPaths.h"
#include "curves/PolygonClipper.h"
#include "model/PathWalk.h"
#include "model/Sides.h"

namespace cassette {
namespace {

constexpr const char* kOutlineCrosses =
    "The outline crosses itself: choose narrower flanges, a larger face or smaller numbers at the "
    "corners.";
constexpr double kHair = 0.01;   // mm; lines that come nearer to each other meet
constexpr double kExact = 1e-6;  // mm
constexpr double kNoise = 0.1;   // mm2

// Whether the test holds for a line of the path near that area.
template <class Test>
bool AnyLine(const TZelkOnePath& path, const TRectDbl& area, Test&& test) {
  return std::ranges::any_of(path.Segment, [&](const TZelkOneSegment& segment) {
    if (!RectsOverlap(segment.BoundBox(), area, kHair)) return false;
    const std::span<const TNodeSimple> nodes = segment.ApproxNode();
    for (std::size_t i = 1; i < nodes.size(); ++i) {
      if (test(Side{nodes[i - 1], nodes[i]})) return true;
    }
    return false;
  });
}

bool Meet(const TZelkOnePath& one, const TZelkOnePath& other) {
  return AnyLine(other, one.BoundBox(), [&](const Side& line) {
    return AnyLine(one, MakeRect(line.from, line.to),
                   [&](const Side& near) { return GapBetween(line, near) <= kHair; });
  });
}

// The paths must not meet.
bool LiesIn(const TZelkOnePath& path, const TZelkOnePath& around) {
  return around.IsPointInsidePath(path.Segment.front().StartNode);
}

bool AreOne(const TZelkOnePath& cut, const TZelkOnePath& other) {
  const TRectDbl one = cut.BoundBox(), two = other.BoundBox();
  return Distance({one.Left, one.Top}, {two.Left, two.Top}) < kHair &&
         Distance({one.Right, one.Bottom}, {two.Right, two.Bottom}) < kHair;
}

// Finds where lines of a closed path meet that are no neighbours.
class Contacts {
 public:
  explicit Contacts(const TZelkOnePath& path) {
    const TNodeSimpleArr nodes = PolylineOf(path);
    std::vector<TRectDbl> boxes;
    lines_.reserve(nodes.size());
    boxes.reserve(nodes.size());
    double swept = 0;
    for (std::size_t i = 1; i < nodes.size(); ++i) {
      lines_.push_back({{nodes[i - 1], nodes[i]}, swept});
      boxes.push_back(MakeRect(nodes[i - 1], nodes[i]));
      swept += Cross(nodes[i - 1], nodes[i]) / 2;
    }
    const BoxTree tree(boxes);
    for (std::size_t i = 0; i < lines_.size() && loops <= kNoise; ++i) {
      tree.Visit(boxes[i], kExact, [&](int k) {
        if (static_cast<std::size_t>(k) > i) Add(lines_[i], lines_[k], swept);
      });
    }
  }

  bool any = false;
  double loops = 0;  // the area of the loops that the path makes where it crosses itself

 private:
  struct Line : Side {
    double swept;  // by the path up to here, seen from the origin
  };

  void Add(const Line& one, const Line& later, double whole) {
    if (one.to == later.from || one.from == later.to) return;
    any = any || GapBetween(one, later) <= kExact;
    const auto at = SegmentIntersection(one.from, one.to, later.from, later.to, 0);
    if (!at || !AreParted(one, later) || !AreParted(later, one)) return;
    const double loop =
        later.swept - one.swept - Cross(one.from, *at) / 2 + Cross(later.from, *at) / 2;
    loops += std::min(std::abs(loop), std::abs(whole - loop));
  }

  // Whether the ends of the other line lie on both sides of this one.
  static bool AreParted(const Side& line, const Side& other) {
    const double start = SignedDistanceToLine(line.from, line.to, other.from);
    const double end = SignedDistanceToLine(line.from, line.to, other.to);
    return std::min(start, end) < -kExact && std::max(start, end) > kExact;
  }

  std::vector<Line> lines_;
};

// Whether one of several cuts lies in the blank beside the face, or else together with others
// beside the blank, as plates do with their holes.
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
  const auto hasRoom = [&](const TZelkOnePath& cut) {
    const auto meets = [&](const TZelkOnePath& other) {
      return &other != &cut && Meet(cut, other) && !AreOne(cut, other);
    };
    return HasPlace(cut, paths, pattern) && std::ranges::none_of(paths, meets);
  };
  return std::ranges::all_of(paths, hasRoom) && KeepsClearOfCuts(pattern, cuts);
}

bool KeepsClearOfCuts(const Pattern& pattern, const TZelkOneShape& cuts) {
  return std::ranges::none_of(cuts.Curve.Path, [&](const TZelkOnePath& cut) {
    return std::ranges::any_of(pattern.Cuts.Path, [&](const TZelkOnePath& earlier) {
      return Meet(cut, earlier) || LiesIn(cut, earlier) || LiesIn(earlier, cut);
    });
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
  bool clear = curve.PathCount() == 1;
  for (const TZelkOnePath& path : curve.Path) {
    const Contacts contacts(path);
    if (contacts.loops > kNoise) return true;
    clear = clear && !contacts.any;
  }
  if (clear) return false;

  // A sound outline covers one piece for each outer path, and just the area that it goes round.
  const Grid grid(curve.BoundBox());
  std::vector<double> swept, covered;
  ClipperLib::Paths rings;
  for (const TZelkOnePath& path : curve.Path) {
    ClipperLib::Path& ring = rings.emplace_back();
    for (const TNodeSimple node : PolylineOf(path)) ring.push_back(grid.At(node));
    swept.push_back(grid.AreaOf(ring));
  }
  const Polygons polygons{std::move(rings), ClipperLib::pftNonZero};
  for (const ClipperLib::Path& piece : Clipped(ClipperLib::ctUnion, polygons)) {
    covered.push_back(grid.AreaOf(piece));
  }
  const double sum = std::accumulate(swept.begin(), swept.end(), 0.0);
  const double area = std::accumulate(covered.begin(), covered.end(), 0.0);
  const auto outer = std::ranges::count_if(swept, [&](double one) { return one * sum > 0; });
  const auto pieces = std::ranges::count_if(covered, [](double one) { return one > kNoise; });
  return std::abs(std::abs(sum) - area) > kNoise || pieces > outer;
}

void CheckOutline(Pattern& pattern) {
  if (pattern.Notched || !CrossesItself(pattern.Outlines)) return;  // Only sound ones are notched.
  pattern.AddRefusal(kOutlineCrosses);
}

}  // namespace cassette
