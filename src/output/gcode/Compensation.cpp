#include "output/gcode/Compensation.h"

#include <map>
#include <numeric>
#include <utility>

#include "base/Rounding.h"
#include "curves/Contours.h"
#include "curves/ModelData.h"
#include "model/BoxTree.h"
#include "model/PathWalk.h"

namespace output {

namespace {

// Flattenings and contours stray a little. Parts that lie exactly one cutter apart must still pass.
constexpr double kSlack = 0.04;  // mm
constexpr int kFineDepth = 8;

double SquaredGap(const TRectDbl& a, const TRectDbl& b) {
  const double dx = std::max({a.Left - b.Right, b.Left - a.Right, 0.0});
  const double dy = std::max({a.Bottom - b.Top, b.Bottom - a.Top, 0.0});
  return dx * dx + dy * dy;
}

// The flattening of a path, ready to be held against others.
class Chords {
 public:
  explicit Chords(const TZelkOnePath& path) : points_(PolylineOf(path)) {
    std::vector<TRectDbl> boxes;
    for (std::size_t i = 1; i < points_.size(); ++i)
      boxes.push_back(MakeRect(points_[i - 1], points_[i]));
    tree_ = BoxTree(boxes);
  }

  bool IsNearerThan(double distance, const Chords& other) const {
    const double limit = distance * distance;
    const auto between = [&](int mine, int theirs) {
      const TNodeSimple a = points_[mine], b = points_[mine + 1];
      const TNodeSimple c = other.points_[theirs], d = other.points_[theirs + 1];
      if (SegmentIntersection(a, b, c, d, 0)) return 0.0;
      return std::min({NearestTo(a, c, d).squaredDistance, NearestTo(b, c, d).squaredDistance,
                       NearestTo(c, a, b).squaredDistance, NearestTo(d, a, b).squaredDistance});
    };
    return distance > 0 && tree_.LeastOfPairs(other.tree_, limit, SquaredGap, between) < limit;
  }

 private:
  TNodeSimpleArr points_;
  BoxTree tree_;
};

// One drawn path and what the cutter makes of it.
struct Cut {
  const TZelkOnePath* drawn = nullptr;  // Outer contours run clockwise, holes the other way.
  int shape = 0;
  std::vector<TZelkOnePath> toolPaths = {};
  std::vector<std::size_t> harmed = {};  // the other cuts into whose line the cutter would go
  bool bad = false;
};

// The paths at the radius from the area that the cuts enclose. Each runs like the path beside it.
std::vector<TZelkOnePath> ContourOf(std::span<const Cut* const> cuts, CutSide side, double radius) {
  CurveData area;
  double outermost = 0;  // its signed area
  for (const Cut* cut : cuts) {
    for (CurvePath& path : DataOf(*cut->drawn).paths) area.paths.push_back(std::move(path));
    const double own = cut->drawn->Area();
    if (std::abs(own) > std::abs(outermost)) outermost = own;
  }
  const bool outwards = side == CutSide::kOutside ? outermost > 0 : outermost < 0;
  std::vector<TZelkOnePath> paths;
  for (const CurveData& contour :
       ContoursOf(area, outwards ? VGSide::Outside : VGSide::Inside, radius, VGCorner::Round)) {
    for (const CurvePath& path : contour.paths) paths.push_back(ModelOf(path));
  }
  return paths;
}

void CompensateAlone(Cut& cut, const TOneJob& job, double radius) {
  const bool directed = job.PassDirection != CutDirection::kAsDrawn;
  if (!cut.drawn->Closed()) {
    if (directed) cut.toolPaths = {*cut.drawn};
    cut.bad = true;
    return;
  }
  cut.toolPaths = ContourOf(std::array{&std::as_const(cut)}, job.ContourMethod, radius);
  cut.bad = cut.toolPaths.empty();
  for (TZelkOnePath& path : cut.toolPaths) {
    path.ApproximatePath(kFineDepth);
    if (directed && (path.Area() > 0) != (cut.drawn->Area() > 0)) path.ReverseDirection();
  }
}

// Finds for each cut the closed lines that its cutter would go into.
bool FindHarm(std::vector<Cut>& cuts, double radius, Progress& progress, BarStretch stretch) {
  std::vector<TRectDbl> boxes;
  for (const Cut& cut : cuts)
    boxes.push_back(cut.drawn->Closed() ? cut.drawn->BoundBox() : TRectDbl::Empty());
  const ScatteredBoxes tree(boxes);
  std::vector<std::optional<Chords>> lines(cuts.size());
  ForAll(std::ssize(cuts), [&](int i) { lines[i].emplace(*cuts[i].drawn); });
  const auto find = [&](std::size_t i) {
    if (!cuts[i].drawn->Closed()) return;
    for (const TZelkOnePath& path : cuts[i].toolPaths) {
      std::optional<Chords> centre;
      tree.Visit(path.BoundBox(), radius, [&](std::size_t other) {
        if (other == i) return;
        if (!centre) centre.emplace(path);
        if (centre->IsNearerThan(radius - kSlack, *lines[other])) cuts[i].harmed.push_back(other);
      });
    }
  };
  return ForAll(std::ssize(cuts), find, progress, stretch);
}

// The sets of cuts that harm each other, directly or through others.
std::vector<std::vector<Cut*>> CrowdsOf(std::vector<Cut>& cuts) {
  std::vector<std::size_t> leader(cuts.size());
  std::iota(leader.begin(), leader.end(), 0);
  const auto leaderOf = [&](std::size_t i) {
    while (leader[i] != i) i = leader[i] = leader[leader[i]];
    return i;
  };
  for (std::size_t i = 0; i < cuts.size(); ++i) {
    for (const std::size_t other : cuts[i].harmed) {
      const std::size_t joined = leaderOf(other);
      leader[joined] = leaderOf(i);
    }
  }
  std::map<std::size_t, std::vector<Cut*>> members;
  for (std::size_t i = 0; i < cuts.size(); ++i) members[leaderOf(i)].push_back(&cuts[i]);
  std::vector<std::vector<Cut*>> crowds;
  for (auto& [first, crowd] : members) {
    if (crowd.size() > 1) crowds.push_back(std::move(crowd));
  }
  return crowds;
}

// A path that was drawn twice would cancel itself in the joint area, so it counts once.
void CompensateTogether(const std::vector<Cut*>& crowd, CutSide side, double radius) {
  std::map<std::array<std::int64_t, 5>, const Cut*> byPlace;
  std::vector<const Cut*> different;
  for (Cut* cut : crowd) {
    const TRectDbl box = cut->drawn->BoundBox();
    const auto rough = [](double length) { return Round(length / kSlack); };
    const std::array place{rough(box.Left), rough(box.Bottom), rough(box.Right), rough(box.Top),
                           rough(cut->drawn->Length())};
    if (byPlace.emplace(place, cut).second) different.push_back(cut);
    cut->toolPaths.clear();
    cut->bad = true;
  }
  crowd.front()->toolPaths = ContourOf(different, side, radius);
}

}  // namespace

int CompensateToolRadius(TZelkShapes& shapes, const TOneJob& job, double radius, Progress& progress,
                         BarStretch stretch) {
  shapes.FixDirections(true);
  std::vector<Cut> cuts;
  for (int i = 0; i < shapes.ShapeCount(); ++i) {
    for (const TZelkOnePath& path : shapes.Shape[i].Curve.Path) cuts.push_back({&path, i});
  }
  const auto alone = [&](int i) {
    cuts[i].drawn->ApproximatePath(kFineDepth);
    CompensateAlone(cuts[i], job, radius);
  };
  if (!ForAll(std::ssize(cuts), alone, progress, {stretch.from, stretch.At(0.7)})) return 0;
  if (!FindHarm(cuts, radius, progress, {stretch.At(0.7), stretch.At(0.8)})) return 0;
  const auto crowds = CrowdsOf(cuts);
  const auto together = [&](int i) { CompensateTogether(crowds[i], job.ContourMethod, radius); };
  if (!ForAll(std::ssize(crowds), together, progress, {stretch.At(0.8), stretch.to})) return 0;

  std::vector<TZelkOneShape> result(shapes.Shape.size());
  for (Cut& cut : cuts) {
    for (TZelkOnePath& path : cut.toolPaths) {
      if (job.PassDirection == CutDirection::kCounterclockwise && path.Closed())
        path.ReverseDirection();
      result[cut.shape].AddPath(std::move(path));
    }
  }
  std::erase_if(result, [](const TZelkOneShape& shape) { return !shape.Curve.HasPath(); });
  shapes.Shape = std::move(result);
  return static_cast<int>(std::ranges::count(cuts, true, &Cut::bad));
}

}  // namespace output
