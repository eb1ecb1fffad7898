#include "model/Containment.h"

#include <algorithm>
#include <numeric>

#include "base/Watch.h"

void InsideProbe::Pass(const TZelkOneSegment& segment) {
  const auto nodes = segment.ApproxNode();
  for (std::size_t i = 1; i < nodes.size(); ++i) {
    const TNodeSimple a = nodes[i - 1], b = nodes[i];
    if (std::max(a.Y, b.Y) < point_.Y - clearance_ || std::min(a.Y, b.Y) > point_.Y + clearance_)
      continue;
    if (std::min(a.X, b.X) > point_.X + clearance_) continue;
    if (NearestTo(point_, a, b).squaredDistance < clearance_ * clearance_) onPath_ = true;
    if ((a.Y > point_.Y) == (b.Y > point_.Y)) continue;
    const double crossing = a.X + (b.X - a.X) * ((point_.Y - a.Y) / (b.Y - a.Y));
    if (crossing < point_.X) odd_ = !odd_;
  }
}

const BoxTree& IndexedOutline::Tree() {
  if (!segments_) {
    std::vector<TRectDbl> boxes;
    boxes.reserve(path_.Segment.size());
    for (const TZelkOneSegment& segment : path_.Segment) boxes.push_back(segment.BoundBox());
    segments_.emplace(boxes);
  }
  return *segments_;
}

InsideProbe IndexedOutline::Probed(TNodeSimple point, double clearance) {
  InsideProbe probe(point, clearance);
  VisitSegments(probe.Reaches(), [&](const TZelkOneSegment& segment) { probe.Pass(segment); });
  return probe;
}

bool IndexedOutline::Surrounds(const TZelkOnePath& path) {
  const InsideProbe start = Probed(path.Segment.front().ApproxNode().front(), kOnPath);
  if (!start.OnPath() || !path.Closed()) return start.Inside();
  if (std::abs(path.Length() - path_.Length()) < kOnPath) return false;  // It is a copy.
  constexpr double kClear = 0.01;  // The flattenings of two curves that coincide may part a little.
  for (const TZelkOneSegment& segment : path.Segment) {
    const auto nodes = segment.ApproxNode();
    const std::size_t last = nodes.size() - 1;
    const TNodeSimple middle = Between(nodes[last / 2], nodes[(last + 1) / 2], 0.5);
    for (const TNodeSimple point : {nodes[0], middle}) {
      const InsideProbe probe = Probed(point, kClear);
      if (!probe.OnPath()) return probe.Inside();
    }
  }
  return false;
}

namespace {

// Calls visit(inner, outer) wherever a closed path lies around the start of another path.
template <class Visitor>
void VisitNested(std::span<const TZelkOnePath* const> paths, Visitor&& visit) {
  if (paths.size() < 2) return;
  std::vector<TRectDbl> boxes;
  std::vector<IndexedOutline> outlines;
  for (const TZelkOnePath* path : paths) {
    boxes.push_back(path->Closed() ? path->BoundBox() : TRectDbl::Empty());
    outlines.emplace_back(*path);
  }
  const ScatteredBoxes tree(boxes);
  for (std::size_t inner = 0; inner < paths.size(); ++inner) {
    GoOn();
    if (paths[inner]->Segment.empty()) continue;
    const TNodeSimple first = paths[inner]->Segment.front().ApproxNode().front();
    tree.Visit(MakeRect(first, first), kOnPath, [&](std::size_t outer) {
      if (outer != inner && outlines[outer].Surrounds(*paths[inner])) visit(inner, outer);
    });
  }
}

std::vector<std::size_t> Ordered(std::span<const TZelkOnePath> paths, ContourOrder rule) {
  std::vector<std::size_t> order(paths.size());
  std::iota(order.begin(), order.end(), 0);
  if (rule == ContourOrder::kAsGiven) return order;
  std::vector<double> sizes;
  for (const TZelkOnePath& path : paths) {
    sizes.push_back(path.Width() + (rule == ContourOrder::kSmallestFirst ? path.Height() : 0));
  }
  std::ranges::stable_sort(order, {}, [&](std::size_t i) { return sizes[i]; });
  return order;
}

// Gives 1 for an outer contour, -1 for a hole and 0 for neither.
int TypeOf(const TZelkOnePath& path, HoleTest test, std::size_t pathsAround) {
  if (test == HoleTest::kType) return path.Type_;
  const bool hole = test == HoleTest::kWiderPaths ? pathsAround % 2 == 1 : path.Area() < 0;
  return hole ? -1 : 1;
}

}  // namespace

bool FitsWithin(const TZelkOnePath& inner, const TZelkOnePath& outer) {
  const TRectDbl box = inner.BoundBox();
  const double play = 0.05 + (box.Width() + box.Height()) / 200;
  const TRectDbl room = Widened(outer.BoundBox(), play);
  TRectDbl both = room;
  both.Grow(box);
  return both == room;
}

std::vector<int> NestingDepth(std::span<const TZelkOnePath* const> paths) {
  std::vector<int> depth(paths.size());
  std::vector<std::size_t> indexes;  // Thousands of open lines may lie in one long outline.
  std::vector<const TZelkOnePath*> closed;
  for (std::size_t i = 0; i < paths.size(); ++i) {
    if (!paths[i]->Closed()) continue;
    indexes.push_back(i);
    closed.push_back(paths[i]);
  }
  VisitNested(closed, [&](std::size_t inner, std::size_t outer) {
    if (FitsWithin(*closed[inner], *closed[outer])) ++depth[indexes[inner]];
  });
  return depth;
}

std::vector<std::vector<std::size_t>> PathsAround(std::span<const TZelkOnePath* const> paths) {
  std::vector<std::vector<std::size_t>> around(paths.size());
  VisitNested(paths, [&](std::size_t inner, std::size_t outer) { around[inner].push_back(outer); });
  for (std::vector<std::size_t>& outers : around) std::ranges::sort(outers);
  return around;
}

ContourGroups GroupHoles(std::span<const TZelkOnePath> paths, HoleRule rule) {
  // From here on, paths are numbered by their place in the order.
  const std::vector<std::size_t> order = Ordered(paths, rule.order);
  std::vector<const TZelkOnePath*> sorted;
  for (const std::size_t i : order) sorted.push_back(&paths[i]);
  std::vector<std::vector<std::size_t>> around(paths.size());
  VisitNested(sorted, [&](std::size_t inner, std::size_t outer) {
    if ((outer > inner || rule.order == ContourOrder::kAsGiven) &&
        FitsWithin(*sorted[inner], *sorted[outer]))
      around[inner].push_back(outer);
  });

  ContourGroups result;
  std::vector<int> types;
  std::vector<std::size_t> groupOf(paths.size());
  for (std::size_t i = 0; i < paths.size(); ++i) {
    types.push_back(TypeOf(*sorted[i], rule.test, around[i].size()));
    groupOf[i] = result.groups.size();
    if (types[i] == 1) result.groups.push_back({order[i]});
  }
  for (std::size_t i = 0; i < paths.size(); ++i) {
    if (types[i] != -1) continue;
    std::erase_if(around[i], [&](std::size_t outer) { return types[outer] != 1; });
    if (around[i].empty()) {
      result.looseHoles.push_back(order[i]);
    } else {
      result.groups[groupOf[std::ranges::min(around[i])]].holes.push_back(order[i]);
    }
  }
  return result;
}

TZelkOneCurve CurveOfGroup(std::span<const TZelkOnePath> paths, const ContourGroup& group) {
  TZelkOneCurve curve;
  curve.AddPath(paths[group.outer]);
  for (const std::size_t hole : group.holes) curve.AddPath(paths[hole]);
  return curve;
}
