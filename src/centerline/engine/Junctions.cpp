// Where two strokes cross, a skeleton has two forks. They are merged into one crossing here, and
// the bent lines around every junction are cleared, so that the next tree runs straight into it.
#include <tuple>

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
    MergeOverlapping();
    MergeInWidenings();
    for (const Junction& junction : junctions_) {
      const double reach = kFinally * RadiusAt(junction.position);
      ClearAround(junction.position, reach * reach);
    }
    for (const Junction& junction : junctions_)
      run_.SkeletonRaster.Set(junction.position, junction.degree == kFork ? kBase : kCrossing);
  }

 private:
  int Count() const { return static_cast<int>(junctions_.size()); }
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

  bool Overlap(const Junction& one, const Junction& other) const {
    // A junction that is a crossing already, or was merged before, reaches only a share of its
    // radius.
    constexpr double kOfCrossing = 0.3, kOfMerged = 0.75, kOverlap = 0.9;
    const auto reach = [&](const Junction& junction) {
      return RadiusAt(junction.position) * (junction.degree > kFork ? kOfCrossing : 1);
    };
    const double both = (reach(one) + reach(other)) * (one.merged || other.merged ? kOfMerged : 1);
    return Apart(one.position, other.position) <= kOverlap * both;
  }

  // The nearest pair goes first. A merge changes only the pairs of its own two junctions.
  void MergeOverlapping() {
    std::vector<Link> pairs;
    const auto note = [&](int j, int k) {
      if (j != k && Overlap(junctions_[j], junctions_[k]))
        pairs.push_back({std::min(j, k), std::max(j, k)});
    };
    const auto rank = [&](Link pair) {
      const Cell one = junctions_[pair.first].position, other = junctions_[pair.second].position;
      return std::tuple(DistanceSq(one, other), pair.first, pair.second);
    };
    for (int j = 0; j < Count(); ++j) {
      for (int k = j + 1; k < Count(); ++k) note(j, k);
    }
    while (!pairs.empty()) {
      const Link best = std::ranges::min(pairs, {}, rank);
      Merge(best.first, best.second);
      std::erase_if(pairs,
                    [&](Link pair) { return pair.Has(best.first) || pair.Has(best.second); });
      for (Link& pair : pairs) {
        pair.first -= pair.first > best.second;
        pair.second -= pair.second > best.second;
      }
      for (int k = 0; k < Count(); ++k) note(best.first, k);
    }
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

  // The first pair in the list goes first. Of the pairs before it, only those of the junction that
  // has just moved need another look.
  void MergeInWidenings() {
    bool moved = false;
    for (int j = 0; j < Count();) {
      const std::optional<Link> pair = FirstPairOf(j, moved ? 0 : j + 1);
      moved = pair.has_value();
      if (pair) Merge(pair->first, pair->second);
      j = pair ? pair->first : j + 1;
    }
  }

  std::optional<Link> FirstPairOf(int j, int from) const {
    for (int k = from; k < Count(); ++k) {
      const Link pair{std::min(j, k), std::max(j, k)};
      if (j != k &&
          InOneWidening(junctions_[pair.first].position, junctions_[pair.second].position))
        return pair;
    }
    return std::nullopt;
  }

  void Merge(int j, int later) {
    const Junction one = junctions_[j], other = junctions_[later];
    junctions_[j] = {Halfway(one.position, other.position), one.degree + other.degree, true};
    junctions_.erase(junctions_.begin() + later);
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
