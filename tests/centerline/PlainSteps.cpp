// Thinning, linking, merging and fitting without anything that is kept from one pass to the next.
#include "PlainSteps.h"

#include <array>

#include "centerline/engine/Graph.h"

namespace centerline::plain {

namespace {

constexpr Cell kEdges[] = {{0, -1}, {-1, 0}, {1, 0}, {0, 1}};
constexpr Cell kBlock[] = {{-1, -1}, {-1, 0}, {-1, 1}, {0, -1}, {0, 0},
                           {0, 1},   {1, -1}, {1, 0},  {1, 1}};

bool IsPeeled(const Raster& raster, Cell cell) {
  return std::ranges::any_of(kBlock, [&](Cell towards) {
    const auto surrounds = [&](Cell edge) { return raster[cell + towards + edge] == 1; };
    const auto staysJoined = [&](Cell edge) {
      return StepsBetween(edge, towards) <= 1 || raster[cell + edge] == 0;
    };
    return towards != Cell{} && std::ranges::all_of(kEdges, staysJoined) &&
           std::ranges::all_of(kEdges, surrounds);
  });
}

bool MatchesLeafTemplate(const Raster& raster, Cell cell) {
  using Free = std::array<Cell, 2>;  // the two neighbours that may be set
  for (Free free : {Free{{{-1, 0}, {-1, 1}}}, Free{{{-1, -1}, {-1, 0}}}}) {
    for (int turn = 0; turn < 4; ++turn) {
      const auto fits = [&](Cell at) {
        return at == Cell{} || at == free[0] || at == free[1] || raster[cell + at] == 0;
      };
      if (std::ranges::all_of(kBlock, fits)) return true;
      for (Cell& at : free) at = {at.col, -at.row};
    }
  }
  return false;
}

bool Remove(Raster& raster, bool (*goes)(const Raster&, Cell)) {
  const Raster before = raster;
  for (const Cell cell : before.SetCells()) {
    if (goes(before, cell)) raster.Set(cell, 0);
  }
  return raster != before;
}

bool IsVisited(const Run& run, int point) { return run.MarkOf(point) % 2 == 0; }
std::int64_t LengthSq(const Run& run, Link link) {
  return DistanceSq(run.At(link.first), run.At(link.second));
}

// From a point outside the tree to one in it.
std::vector<Link> OpenPairs(const Run& run) {
  std::vector<int> outside, inside;
  for (int point = 0; point < std::ssize(run.SkeletonPoints); ++point)
    (IsVisited(run, point) ? inside : outside).push_back(point);
  std::vector<Link> pairs;
  for (const int from : outside) {
    for (const int to : inside) pairs.push_back({from, to});
  }
  return pairs;
}

Link Nearest(const Run& run, const std::vector<Link>& pairs) {
  return std::ranges::min(pairs, {}, [&](Link pair) { return LengthSq(run, pair); });
}

void Enter(const Run& run, std::vector<Link>& list, Link carried) {
  if (list.size() < 7) return list.push_back(carried);
  for (Link& entry : list) {
    if (LengthSq(run, carried) < LengthSq(run, entry)) std::swap(carried, entry);
  }
}

double Narrowest(const Run& run, int from, int to) {
  return run.ShapeRaster.MinRadiusAlong(run.At(from), run.At(to));
}

Link BestScored(const Run& run, Link pair, const std::vector<Link>& inSight) {
  std::vector<Link> toTree{pair}, fromOutside{pair};
  for (const Link other : inSight) {
    if (other != pair && other.first == pair.first) Enter(run, toTree, other);
    if (other != pair && other.second == pair.second) Enter(run, fromOutside, other);
  }
  double best = -1;
  const auto weigh = [&](Link link, double narrowest) {
    const int outer = run.MarkOf(link.first), inner = run.MarkOf(link.second);
    const bool leaf = outer == kLeaf || inner == kVisitedLeaf;
    const int crossings = (outer == kCrossing) + (inner == kVisitedCrossing);
    const double score = (leaf ? 1 : narrowest / run.Length(link.first, link.second)) *
                         std::array{1.0, 1.6, 1.8}[crossings];
    if (score <= best) return;
    best = score;
    pair = link;
  };
  for (const Link link : toTree) weigh(link, Narrowest(run, link.second, link.first));
  if (Narrowest(run, pair.second, pair.first) == run.Radius(pair.first)) best *= 2;
  for (const Link link : fromOutside) weigh(link, Narrowest(run, link.first, link.second));
  return pair;
}

struct Junction {
  Cell at;
  int degree = 0;
  bool merged = false;
};

std::optional<Link> NearPair(const FilledShape& shape, const std::vector<Junction>& junctions) {
  std::optional<Link> best;
  for (int j = 0; j < std::ssize(junctions); ++j) {
    for (int k = j + 1; k < std::ssize(junctions); ++k) {
      const Junction a = junctions[j], b = junctions[k];
      double reach = shape.InscribedRadius(a.at) * (a.degree >= 4 ? 0.3 : 1) +
                     shape.InscribedRadius(b.at) * (b.degree >= 4 ? 0.3 : 1);
      if (a.merged || b.merged) reach *= 0.75;
      const double least =
          best ? Apart(junctions[best->first].at, junctions[best->second].at) : kNothing;
      if (Apart(a.at, b.at) <= 0.9 * reach && Apart(a.at, b.at) < least) best = {j, k};
    }
  }
  return best;
}

std::optional<Link> PairOnLine(const FilledShape& shape, const std::vector<Junction>& junctions) {
  for (int j = 0; j < std::ssize(junctions); ++j) {
    for (int k = j + 1; k < std::ssize(junctions); ++k) {
      const Cell a = junctions[j].at, b = junctions[k].at;
      if (!shape.HasLineOfSight(a, b)) continue;
      for (int step = 0; step <= StepsBetween(a, b); ++step) {
        const Cell centre = Sample(a, b, step, StepsBetween(a, b));
        const double reach = 1.2 * shape.InscribedRadius(centre);
        if (Apart(centre, a) < reach && Apart(centre, b) < reach) return Link{j, k};
      }
    }
  }
  return std::nullopt;
}

template <class Item>
void Replace(std::vector<Item>& items, int a, int b, Item merged) {
  items[a] = merged;
  items[b] = items.back();
  items.pop_back();
}

struct Chord {
  int a = 0;
  int b = 0;
  Edge merged;
  double mean = 0;
  double max = 0;
};

std::optional<Chord> ChordOf(const Run& run, int a, int b) {
  const Edge &one = run.GraphEdges[a], &other = run.GraphEdges[b];
  for (const Link ends : {Link{one.first, other.first}, Link{one.second, other.first},
                          Link{one.first, other.second}, Link{one.second, other.second}}) {
    const int shared = ends.first;
    if (shared != ends.second || run.MarkOf(shared) == kVisitedCrossing) continue;
    Edge merged = one;
    merged.Replace(shared, other.Other(shared));
    if (merged.first == merged.second) break;
    std::vector<int>& members = merged.EdgeMembers;
    members.insert(members.end(), other.EdgeMembers.begin(), other.EdgeMembers.end());
    double sum = 0, most = 0;
    for (const int point : members) {
      const double off =
          std::abs(OffLine(run.At(merged.first), run.At(merged.second), run.At(point)));
      sum += off;
      most = std::max(most, off);
    }
    const double length = run.Length(merged.first, merged.second);
    const double mean = sum / length / static_cast<double>(members.size());
    members.erase(std::ranges::find(members, shared));
    return Chord{a, b, merged, mean, most / length};
  }
  return std::nullopt;
}

struct Fit {
  int a = 0;
  int b = 0;
  std::vector<int> points;
  Polynomial piece;
};

bool IsGood(const Polynomial& piece) { return piece.err_all < 3 && piece.err_max < 9; }

void Consider(const Run& run, int a, int b, std::optional<Fit>& best) {
  const Polynomial &one = run.Polynomials[a], &other = run.Polynomials[b];
  const int shared = one.p1 == other.p1 || one.p1 == other.p2 ? one.p1 : one.p2;
  if (shared != other.p1 && shared != other.p2) return;
  std::vector<int> points = run.GraphEdges[a].EdgeMembers;
  if (points.front() == shared) std::ranges::reverse(points);
  const std::vector<int>& rest = run.GraphEdges[b].EdgeMembers;
  if (rest.front() == shared) {
    points.insert(points.end(), rest.begin() + 1, rest.end());
  } else {
    points.insert(points.end(), rest.rbegin() + 1, rest.rend());
  }
  std::optional<Polynomial> piece = FitPolynomialPiece(run, points, 3);
  if (!piece) return;
  if (best && (piece->err_all >= best->piece.err_all || piece->err_max >= best->piece.err_max))
    return;
  if (one.PolyOrder == 1 && other.PolyOrder == 1 && run.MarkOf(shared) == kVisitedCrossing) {
    piece = FitPolynomialPiece(run, points, 1);
    if (!IsGood(*piece)) return;
  }
  best = {a, b, points, *piece};
}

}  // namespace

Raster ThinRaster(const Raster& source, const Bounds&) {
  Raster skeleton = source, shortened = source;
  while (Remove(skeleton, IsPeeled)) continue;
  for (bool changed = true; changed;) {
    changed = Remove(shortened, IsPeeled);
    Remove(shortened, MatchesLeafTemplate);
  }
  for (const Cell cell : skeleton.SetCells()) {
    const bool inner = std::ranges::all_of(kBlock, [&](Cell at) { return source[cell + at]; });
    skeleton.Set(cell, !inner ? 0 : shortened[cell] ? kBase : kLeaf);
  }
  return skeleton;
}

void BuildLinkTree(Run& run) {
  run.TreeLinks.clear();
  run.SkeletonPoints = run.SkeletonRaster.SetCells();
  if (run.SkeletonPoints.empty()) return;
  const auto visit = [&](int point) {
    run.SkeletonRaster.Set(run.At(point), run.MarkOf(point) + 1);
  };
  visit(0);
  for (auto pairs = OpenPairs(run); !pairs.empty(); pairs = OpenPairs(run)) {
    Link link = Nearest(run, pairs);
    if (LengthSq(run, link) >= 50) {
      std::erase_if(pairs, [&](Link pair) { return !run.Sees(pair.first, pair.second); });
      if (!pairs.empty()) link = BestScored(run, Nearest(run, pairs), pairs);
    }
    visit(link.first);
    if (!pairs.empty()) run.TreeLinks.push_back(link);
  }
}

void MergeJunctions(Run& run) {
  const Neighbours neighbours = NeighboursOf(run);
  std::vector<Junction> junctions;
  for (int point = 0; point < std::ssize(neighbours); ++point) {
    run.SkeletonRaster.Set(run.At(point), kBase);
    const int degree = static_cast<int>(neighbours[point].size());
    if (degree > 2) junctions.push_back({run.At(point), degree});
  }
  const auto clear = [&](Cell centre, double share) {
    const double radius = run.ShapeRaster.InscribedRadius(centre);
    for (int point = 0; point < std::ssize(neighbours); ++point) {
      if (neighbours[point].size() > 1 && Apart(centre, run.At(point)) < std::sqrt(share) * radius)
        run.SkeletonRaster.Set(run.At(point), 0);
    }
  };
  for (const Junction& one : junctions) {
    const auto near = [&](const Junction& other) { return DistanceSq(one.at, other.at) < 50; };
    clear(one.at, one.degree < 4 && std::ranges::count_if(junctions, near) == 1 ? 0.75 : 0.1);
  }
  for (const auto find : {NearPair, PairOnLine}) {
    while (const std::optional<Link> pair = find(run.ShapeRaster, junctions)) {
      const Junction a = junctions[pair->first], b = junctions[pair->second];
      junctions[pair->first] = {Halfway(a.at, b.at), a.degree + b.degree, true};
      junctions.erase(junctions.begin() + pair->second);
    }
  }
  for (const Junction& one : junctions) clear(one.at, 0.4 * 0.4);
  for (const Junction& one : junctions)
    run.SkeletonRaster.Set(one.at, one.degree == 3 ? kBase : kCrossing);
}

void MergeStraightSegments(Run& run) {
  for (const Link link : run.TreeLinks) run.GraphEdges.push_back({link, {link.first, link.second}});
  for (;;) {
    std::optional<Chord> best;
    for (int a = 0; a < std::ssize(run.GraphEdges); ++a) {
      for (int b = a + 1; b < std::ssize(run.GraphEdges); ++b) {
        const std::optional<Chord> chord = ChordOf(run, a, b);
        if (chord && (!best || (chord->mean < best->mean && chord->max < best->max))) best = chord;
      }
    }
    if (!best || best->mean >= LineMeanDeviation || best->max >= LineMaxDeviation) return;
    Replace(run.GraphEdges, best->a, best->b, best->merged);
  }
}

void FitPolynomials(Run& run) {
  for (const Edge& edge : run.GraphEdges) run.Polynomials.push_back({edge.first, edge.second});
  for (;;) {
    std::optional<Fit> best;
    for (int a = 0; a <= std::ssize(run.Polynomials) - 3; ++a) {
      for (int b = a + 1; b < std::ssize(run.Polynomials); ++b) Consider(run, a, b, best);
    }
    if (!best || !IsGood(best->piece)) return;
    Replace(run.Polynomials, best->a, best->b, best->piece);
    Replace(run.GraphEdges, best->a, best->b, Edge{{best->piece.p1, best->piece.p2}, best->points});
  }
}

}  // namespace centerline::plain
