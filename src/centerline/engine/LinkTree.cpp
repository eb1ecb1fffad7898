// Links the points of the skeleton: first to a tree, then on from its ends, which closes the loops.
#include <limits>
#include <tuple>

#include "centerline/engine/Graph.h"

namespace centerline {

namespace {

// A link is worth this much more when one of its points is a crossing, or both are.
constexpr double CrossingBonus = 1.6;
constexpr double CrossingPairBonus = 1.8;

// This is a squared distance in cells. Nearer points are neighbours on the skeleton, and are linked
// without a test.
constexpr int kSurelyLinked = 50;

struct Candidate {
  int point = -1;
  std::int64_t distanceSq = std::numeric_limits<std::int64_t>::max();

  bool Found() const { return point >= 0; }
  friend bool operator<(const Candidate& a, const Candidate& b) {
    return std::tie(a.distanceSq, a.point) < std::tie(b.distanceSq, b.point);
  }
};

// The seven nearest of the points that were offered and passed their test.
class Candidates {
 public:
  // The test is slow, and is spared a point that is too far away anyhow.
  void Offer(Candidate offered, const auto& passes) {
    if (list_.size() < kMost) {
      if (passes()) list_.push_back(offered);
      return;
    }
    const auto farther = [&](Candidate held) { return offered.distanceSq < held.distanceSq; };
    if (std::ranges::none_of(list_, farther) || !passes()) return;
    for (Candidate& held : list_) {
      if (farther(held)) std::swap(held, offered);
    }
  }
  const std::vector<Candidate>& List() const { return list_; }

 private:
  static constexpr std::size_t kMost = 7;
  std::vector<Candidate> list_;
};

bool IsLeaf(const Run& run, int point) {
  return run.MarkOf(point) == kLeaf || run.MarkOf(point) == kVisitedLeaf;
}
bool IsCrossing(const Run& run, int point) {
  return run.MarkOf(point) == kCrossing || run.MarkOf(point) == kVisitedCrossing;
}

// A link scores high where the shape is thick for its length, and low when it merely joins two
// strokes that lie near each other.
double Score(const Run& run, int from, int to, double pairBonus) {
  const double score =
      IsLeaf(run, from) || IsLeaf(run, to)
          ? 1
          : run.ShapeRaster.MinRadiusAlong(run.At(from), run.At(to)) / run.Length(from, to);
  if (IsCrossing(run, from) && IsCrossing(run, to)) return score * pairBonus;
  return IsCrossing(run, from) || IsCrossing(run, to) ? score * CrossingBonus : score;
}

// Grows the tree from point 0, always by the point that is nearest to it. In a link the new point
// comes first and the point of the tree second.
class TreeGrower {
 public:
  explicit TreeGrower(Run& run) : run_(run), outside_(run.SkeletonPoints.size()) {
    for (int point = 0; point < std::ssize(outside_); ++point) outside_[point].point = point;
  }

  void Grow() {
    if (!outside_.empty()) Visit(0);
    while (!outside_.empty()) {
      const Link nearest = *NearestPair(&Outsider::nearest);
      const std::optional<Link> link = LinkInPlaceOf(nearest);
      Visit(link ? link->first : nearest.first);
      if (link) run_.TreeLinks.push_back(*link);
    }
  }

 private:
  // A point that is not in the tree yet, and the points of the tree that are nearest to it.
  struct Outsider {
    int point = 0;
    Candidate nearest;
    Candidate nearestInSight;
    std::size_t looked = 0;  // how many of the visited points nearestInSight knows of
  };

  Candidate Towards(int point, int from) const {
    return {point, DistanceSq(run_.At(point), run_.At(from))};
  }

  void Visit(int point) {
    run_.SkeletonRaster.Set(run_.At(point), run_.MarkOf(point) + 1);
    visited_.push_back(point);
    outside_.erase(std::ranges::lower_bound(outside_, point, {}, &Outsider::point));
    for (Outsider& outsider : outside_)
      outsider.nearest = std::min(outsider.nearest, Towards(point, outsider.point));
  }

  std::optional<Link> NearestPair(Candidate Outsider::*which) const {
    const auto distance = [&](const Outsider& outsider) { return (outsider.*which).distanceSq; };
    const Outsider& best = *std::ranges::min_element(outside_, {}, distance);
    if (!(best.*which).Found()) return std::nullopt;
    return Link{best.point, (best.*which).point};
  }

  std::optional<Link> NearestPairInSight() {
    for (Outsider& outsider : outside_) {
      for (; outsider.looked < visited_.size(); ++outsider.looked) {
        const Candidate next = Towards(visited_[outsider.looked], outsider.point);
        if (next < outsider.nearestInSight && run_.Sees(outsider.point, next.point))
          outsider.nearestInSight = next;
      }
    }
    return NearestPair(&Outsider::nearestInSight);
  }

  // None when no point outside the tree sees it.
  std::optional<Link> LinkInPlaceOf(Link nearest) {
    if (Towards(nearest.first, nearest.second).distanceSq < kSurelyLinked) return nearest;
    const auto pair = run_.Sees(nearest.first, nearest.second) ? nearest : NearestPairInSight();
    if (!pair) return std::nullopt;
    return BestLinkNear(*pair);
  }

  // The links that differ from the pair in one end only; the pair itself is the first.
  std::vector<Link> Alternatives(Link pair, int Link::*end) const {
    const auto with = [&](int point) {
      Link link = pair;
      link.*end = point;
      return link;
    };
    const int kept = pair.Other(pair.*end);
    const auto inTree = [&](int point) { return run_.MarkOf(point) % 2 == 0; };
    Candidates candidates;
    candidates.Offer(Towards(pair.*end, kept), [] { return true; });
    for (int point = 0; point < std::ssize(run_.SkeletonPoints); ++point) {
      if (point == pair.*end || inTree(point) == inTree(kept)) continue;
      const Link link = with(point);
      candidates.Offer(Towards(point, kept), [&] { return run_.Sees(link.first, link.second); });
    }
    std::vector<Link> links;
    for (const Candidate& candidate : candidates.List()) links.push_back(with(candidate.point));
    return links;
  }

  Link BestLinkNear(Link pair) const {
    Link best = pair;
    double highest = -1;
    const auto weigh = [&](Link link, double score) {
      if (score <= highest) return;
      highest = score;
      best = link;
    };
    for (const Link link : Alternatives(pair, &Link::second))
      weigh(link, Score(run_, link.second, link.first, CrossingPairBonus));
    // A link along which the stroke is nowhere thinner than at the new point is hard to beat.
    if (run_.ShapeRaster.MinRadiusAlong(run_.At(best.second), run_.At(best.first)) ==
        run_.Radius(best.first)) {
      highest *= 2;
    }
    for (const Link link : Alternatives(pair, &Link::first))
      weigh(link, Score(run_, link.first, link.second, CrossingPairBonus));
    return best;
  }

  Run& run_;
  std::vector<Outsider> outside_;  // in the order of the points
  std::vector<int> visited_;       // in the order of visiting
};

// The best point that lies ahead of a line's end.
std::optional<int> PointAhead(const Run& run, int before, int end) {
  constexpr double kAhead = 100;  // degrees from the way back
  Candidates candidates;
  for (int point = 0; point < std::ssize(run.SkeletonPoints); ++point) {
    if (point == end || point == before) continue;
    candidates.Offer({point, DistanceSq(run.At(end), run.At(point))}, [&] {
      return run.Angle(before, end, point) >= kAhead && run.Sees(end, point);
    });
  }
  if (candidates.List().empty()) return std::nullopt;
  const auto score = [&](Candidate ahead) { return Score(run, ahead.point, end, CrossingBonus); };
  return std::ranges::max_element(candidates.List(), {}, score)->point;
}

// Whether the links lead from one point to the other on a way that is shorter than the limit.
bool PathWithin(const Run& run, const Neighbours& neighbours, int from, int to, double limit) {
  std::vector<double> travelled(neighbours.size(), limit);
  travelled[from] = 0;
  std::vector<int> reached{from};
  for (std::size_t i = 0; i < reached.size(); ++i) {
    const int point = reached[i];
    for (const int next : neighbours[point]) {
      const double way = travelled[point] + run.Length(point, next);
      if (way >= travelled[next]) continue;
      travelled[next] = way;
      reached.push_back(next);
    }
  }
  return travelled[to] < limit;
}

void AddLink(Run& run, Neighbours& neighbours, Link link) {
  run.TreeLinks.push_back(link);
  neighbours[link.first].push_back(link.second);
  neighbours[link.second].push_back(link.first);
}

// Joins two points of one crossing that the tree has reached from different sides.
void ConnectCrossings(Run& run, Neighbours& neighbours) {
  constexpr double kNear = 1.4, kDetour = 1.5;  // times the sum of their radii
  std::vector<int> crossings;
  for (int point = 0; point < std::ssize(neighbours); ++point) {
    if (IsCrossing(run, point)) crossings.push_back(point);
  }
  for (auto one = crossings.begin(); one != crossings.end(); ++one) {
    for (auto other = one + 1; other != crossings.end(); ++other) {
      const double radii = run.Radius(*one) + run.Radius(*other);
      if (run.Length(*one, *other) < kNear * radii &&
          !PathWithin(run, neighbours, *one, *other, kDetour * radii)) {
        AddLink(run, neighbours, {*one, *other});
      }
    }
  }
}

}  // namespace

void BuildLinkTree(Run& run) {
  run.TreeLinks.clear();
  run.SkeletonPoints = run.SkeletonRaster.SetCells();
  TreeGrower(run).Grow();
}

// A link across a bend of the line itself is left out: the bend would be taken for a loop, and be
// lost.
void ConnectEndPoints(Run& run) {
  constexpr double kBend = 1.5;  // The way along a bend is shorter than this many times the link.
  Neighbours neighbours = NeighboursOf(run);
  for (int end = 0; end < std::ssize(neighbours); ++end) {
    if (neighbours[end].size() != 1) continue;
    const std::optional<int> ahead = PointAhead(run, neighbours[end].front(), end);
    if (ahead && !PathWithin(run, neighbours, end, *ahead, kBend * run.Length(end, *ahead)))
      AddLink(run, neighbours, {end, *ahead});
  }
  ConnectCrossings(run, neighbours);
}

}  // namespace centerline
