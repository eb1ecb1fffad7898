// Which closed paths lie inside which.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "model/BoxTree.h"
#include "model/ShapesClass.h"

// A point this near to a path lies on it, and so not inside.
inline constexpr double kOnPath = 0.001;

// Counts how often a ray from a point to the left crosses a closed path. Call Pass for every
// segment whose box overlaps Reaches(); the others cannot meet the ray.
class InsideProbe {
 public:
  explicit InsideProbe(TNodeSimple point, double clearance = kOnPath)
      : point_(point), clearance_(clearance) {}
  TRectDbl Reaches() const {
    return {-kNothing, point_.Y + clearance_, point_.X + clearance_, point_.Y - clearance_};
  }
  void Pass(const TZelkOneSegment& segment);
  bool Inside() const { return odd_ && !onPath_; }
  bool OnPath() const { return onPath_; }

 private:
  TNodeSimple point_;
  double clearance_;
  bool odd_ = false;
  bool onPath_ = false;
};

// For a closed path that is tested with many points, this finds the segments beside a point without
// walking them all. The path must outlive it unchanged.
class IndexedOutline {
 public:
  explicit IndexedOutline(const TZelkOnePath& path) : path_(path) {}
  bool Contains(TNodeSimple point) { return Probed(point, kOnPath).Inside(); }
  // Where a closed path starts on the outline, its first point that lies clear of it tells.
  bool Surrounds(const TZelkOnePath& path);

  InsideProbe Probed(TNodeSimple point, double clearance);
  // Calls visit(segment) for every segment whose box overlaps the area, in their order.
  template <class Visitor>
  void VisitSegments(const TRectDbl& area, Visitor&& visit) {
    Tree().Visit(area, 0, [&](int i) { visit(path_.Segment[static_cast<std::size_t>(i)]); });
  }

 private:
  const BoxTree& Tree();

  const TZelkOnePath& path_;
  std::optional<BoxTree> segments_;
};

// Of two paths that only overlap, neither is a hole. In a thin ring, the hole may stand out a
// little once it is flattened.
bool FitsWithin(const TZelkOnePath& inner, const TZelkOnePath& outer);

// Counts for each closed path the others that lie around it. Open paths get 0.
std::vector<int> NestingDepth(std::span<const TZelkOnePath* const> paths);

// For each path, open ones too, the indexes of the closed paths around its start, ascending.
std::vector<std::vector<std::size_t>> PathsAround(std::span<const TZelkOnePath* const> paths);

// What makes a path a hole.
enum class HoleTest {
  kType,        // Its Type_ is -1. Paths of type 0 are left out.
  kWiderPaths,  // An odd number of wider (or larger) paths lie around its start.
  kAreaSign     // It runs counter-clockwise.
};

// The order in which outer contours take their holes. The smallest path is that with the least sum
// of width and height. Equal paths keep the order they had.
enum class ContourOrder { kNarrowestFirst, kSmallestFirst, kAsGiven };

struct HoleRule {
  HoleTest test = HoleTest::kType;
  ContourOrder order = ContourOrder::kNarrowestFirst;
};

// The numbers are indexes of the paths, and every list is in the order of the rule.
struct ContourGroup {
  std::size_t outer = 0;
  std::vector<std::size_t> holes = {};

  friend bool operator==(const ContourGroup&, const ContourGroup&) = default;
};
struct ContourGroups {
  std::vector<ContourGroup> groups;
  std::vector<std::size_t> looseHoles;  // No outer contour has taken them.
};

// A hole goes to the first outer contour that lies around its start. In a sorted order that contour
// must come after the hole.
ContourGroups GroupHoles(std::span<const TZelkOnePath> paths, HoleRule rule = {});

TZelkOneCurve CurveOfGroup(std::span<const TZelkOnePath> paths, const ContourGroup& group);
