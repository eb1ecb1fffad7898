// Where two strokes cross, a skeleton has two forks. They are merged into one crossing here, and
// the bent lines around every junction are cleared, so that the next tree runs straight into it.
#include "centerline/engine/Graph.h"

namespace centerline {

namespace {

constexpr int kFork = 3;  // the degree of a junction that is no crossing

struct Junction {
  Cell position;
  int degree = 0;
  bool merged = false;
};

class JunctionMerger {
 public:
  explicit JunctionMerger(Run& run) : run_(run), neighbours_(NeighboursOf(run)) {
    for (int point = 0; point < std::ssize(neighbours_); ++point) {
      const int degree = static_cast<int>(neighbours_[point].size());
      if (degree >= kFork) junctions_.push_back({run.At(point), degree});
    }
  }

  void MergeAndMark() {
    // The shares of the squared radius that are cleared about a lone fork and about the others, and
    // the share of the radius that is cleared after merging.
    constexpr double kLoneFork = 0.75, kCrowded = 0.1, kFinally = 0.4;
    for (const Junction& junction : junctions_) {
      const double radius = RadiusAt(junction.position);
      const bool lone = junction.degree == kFork && IsAlone(junction);
      ClearAround(junction.position, (lone ? kLoneFork : kCrowded) * radius * radius);
    }
    while (const auto pair = NearestOverlappingPair()) Merge(*pair);
    while (const auto pair = FirstPairInOneWidening()) Merge(*pair);
    for (const Junction& junction : junctions_) {
      const double reach = kFinally * RadiusAt(junction.position);
      ClearAround(junction.position, reach * reach);
    }
    for (const Junction& junction : junctions_)
      run_.SkeletonRaster.Set(junction.position, junction.degree == kFork ? kBase : kCrossing);
  }

 private:
  double RadiusAt(Cell cell) const { return run_.ShapeRaster.InscribedRadius(cell); }

  bool IsAlone(const Junction& junction) const {
    constexpr int kNearSq = 50;
    return std::ranges::none_of(junctions_, [&](const Junction& other) {
      return &other != &junction && DistanceSq(other.position, junction.position) < kNearSq;
    });
  }

  // The ends of lines stay.
  void ClearAround(Cell centre, double radiusSq) {
    for (int point = 0; point < std::ssize(neighbours_); ++point) {
      const bool near = static_cast<double>(DistanceSq(centre, run_.At(point))) < radiusSq;
      if (near && neighbours_[point].size() > 1) run_.SkeletonRaster.Set(run_.At(point), 0);
    }
  }

  std::optional<Link> NearestOverlappingPair() const {
    // What is a crossing already, or was merged before, reaches less far.
    constexpr double kOfCrossing = 0.3, kOfMerged = 0.75, kOverlap = 0.9;
    std::vector<double> reach;
    for (const Junction& junction : junctions_)
      reach.push_back(RadiusAt(junction.position) * (junction.degree > kFork ? kOfCrossing : 1));
    std::optional<Link> nearest;
    double least = kNothing;
    for (int j = 0; j < std::ssize(junctions_); ++j) {
      for (int k = j + 1; k < std::ssize(junctions_); ++k) {
        const Junction &one = junctions_[j], &other = junctions_[k];
        const double both = (reach[j] + reach[k]) * (one.merged || other.merged ? kOfMerged : 1);
        if (StepsBetween(one.position, other.position) > both) continue;
        const double distance = Apart(one.position, other.position);
        if (distance > kOverlap * both || distance >= least) continue;
        least = distance;
        nearest = {j, k};
      }
    }
    return nearest;
  }

  // Whether one inscribed circle between the two cells nearly holds them both.
  bool InOneWidening(Cell from, Cell to) const {
    constexpr double kNearly = 1.2;
    if (!run_.ShapeRaster.HasLineOfSight(from, to)) return false;
    const int steps = StepsBetween(from, to);
    for (int step = 0; step <= steps; ++step) {
      const Cell centre = Sample(from, to, step, steps);
      if (std::max(Apart(centre, from), Apart(centre, to)) < kNearly * RadiusAt(centre))
        return true;
    }
    return false;
  }

  std::optional<Link> FirstPairInOneWidening() const {
    for (int j = 0; j < std::ssize(junctions_); ++j) {
      for (int k = j + 1; k < std::ssize(junctions_); ++k) {
        if (InOneWidening(junctions_[j].position, junctions_[k].position)) return Link{j, k};
      }
    }
    return std::nullopt;
  }

  void Merge(Link pair) {
    const Junction one = junctions_[pair.first], other = junctions_[pair.second];
    junctions_[pair.first] = {Halfway(one.position, other.position), one.degree + other.degree,
                              true};
    junctions_.erase(junctions_.begin() + pair.second);
  }

  Run& run_;
  const Neighbours neighbours_;
  std::vector<Junction> junctions_;
};

}  // namespace

void MergeJunctions(Run& run) {
  for (const Cell cell : run.SkeletonPoints) run.SkeletonRaster.Set(cell, kBase);
  JunctionMerger(run).MergeAndMark();
}

}  // namespace centerline
