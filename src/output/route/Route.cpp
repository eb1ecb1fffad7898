#include "output/route/Route.h"

#include <chrono>
#include <limits>
#include <map>
#include <numbers>
#include <numeric>

#include "model/Containment.h"
#include "output/order/ContentsFirst.h"
#include "output/route/RouteSearch.h"

namespace output {

namespace {

constexpr double kFar = std::numeric_limits<double>::infinity();

std::vector<int> Indexes(std::size_t count) {
  std::vector<int> indexes(count);
  std::iota(indexes.begin(), indexes.end(), 0);
  return indexes;
}

// ---- Before the ordering

bool IsSharp(const TZelkOnePath& closed, int node) {
  constexpr double kLeastTurn = 0.01;  // radians
  const int count = closed.SegmentCount();
  const TZelkOneSegment &before = closed.Segment[(node + count - 1) % count],
                        &after = closed.Segment[node];
  const double angle =
      AngleBetween(before.Type_ == 0 ? before.StartNode : before.EndControlNode, after.StartNode,
                   after.Type_ == 0 ? after.EndNode : after.StartControlNode);
  return std::numbers::pi - std::abs(angle) >= kLeastTurn;
}

void SetFirstNodeByCorner(TZelkOnePath& path, const RouteOptions& options) {
  if (options.FChangeFirstPoint < FirstNode::kLeftBottom || !path.Closed()) return;
  // Both lists have the corners in the same order.
  const auto which = static_cast<RouteOrigin>(static_cast<int>(options.FChangeFirstPoint) -
                                              static_cast<int>(FirstNode::kLeftBottom));
  const TNodeSimple corner = CornerOf(path.BoundBox(), which);
  std::pair best{kFar, 0};
  for (int node = 0; node < path.SegmentCount(); ++node) {
    if (options.FFirstNodeSharp && !IsSharp(path, node)) continue;
    best = std::min(best, {SquaredDistance(path.ArrayOfNodes(3 * node), corner), node});
  }
  StartAtSegment(path, best.second);
}

// How far along the search lines they first cross the path, or else come nearest to a node of it.
double PlaceAlong(const std::vector<TZelkOnePath>& lines, const TZelkOnePath& path) {
  constexpr double kCrossingMargin = 0.01;
  double place = kFar, before = 0;
  for (const TZelkOnePath& line : lines) {
    for (const TNodeSimple crossing : path.GetIntersections(line, kCrossingMargin))
      place = std::min(place, before + line.GetNearestPoint(crossing).offset);
    before += line.Length();
  }
  if (place < kFar) return place;
  double nearest = kFar;
  for (const TZelkOneSegment& segment : path.Segment) {
    before = 0;
    for (const TZelkOnePath& line : lines) {
      const auto point = line.GetNearestPoint(segment.StartNode);
      if (point.distance < nearest) place = before + point.offset;
      nearest = std::min(nearest, point.distance);
      before += line.Length();
    }
  }
  return place;
}

// For each closed shape, the other closed shapes in whose area its first node lies. A shape counts
// as closed when its first path is.
std::vector<std::vector<int>> ContainerList(const TZelkShapes& shapes) {
  std::vector<const TZelkOnePath*> paths;
  std::vector<int> owner, firstPath;
  for (int shape = 0; shape < shapes.ShapeCount(); ++shape) {
    firstPath.push_back(static_cast<int>(paths.size()));
    for (const TZelkOnePath& path : shapes.Shape[shape].Curve.Path) {
      paths.push_back(&path);
      owner.push_back(shape);
    }
  }
  const auto closed = [&](int shape) { return paths[firstPath[shape]]->Closed(); };
  const auto around = PathsAround(paths);
  std::vector<std::vector<int>> containers(shapes.Shape.size());
  for (int shape = 0; shape < shapes.ShapeCount(); ++shape) {
    std::vector<int>& own = containers[shape];
    for (const std::size_t path : around[firstPath[shape]]) {
      const int other = owner[path];
      if (other == shape || !closed(shape) || !closed(other)) continue;
      const bool inItsHole = !own.empty() && own.back() == other;
      inItsHole ? own.pop_back() : own.push_back(other);
    }
  }
  return containers;
}

// ---- The sequences. Each ends early when the user has stopped it.

bool GoesOn(const RouteWalk& walk, Progress& progress) {
  return !walk.Done() && progress.Step(static_cast<double>(walk.order.size()) /
                                       static_cast<double>(walk.available.size()));
}

void TakeAll(RouteWalk& walk, std::span<const int> shapes, Progress& progress) {
  Candidates candidates(walk, shapes);
  while (GoesOn(walk, progress)) {
    const auto next = candidates.FindNearestShape();
    if (!next) return;
    walk.Take(next->shape);
  }
}

void OrderByColor(RouteWalk& walk, Progress& progress) {
  const auto ColorKey = [&](int shape) {
    const TShapeColor& color = walk.shapes.Shape[shape].Color;
    return color.Fill >= 0 ? color.Fill : std::max(color.Outline, 0);
  };
  const std::vector<int> all = Indexes(walk.available.size());
  std::map<int, std::vector<int>> byColor;
  for (const int shape : all) byColor[ColorKey(shape)].push_back(shape);
  Candidates any(walk, all);
  while (GoesOn(walk, progress)) {
    walk.Take(any.FindNearestShape().value().shape);
    TakeAll(walk, byColor[ColorKey(walk.order.back())], progress);
  }
}

void OrderInsideOut(RouteWalk& walk, Progress& progress) {
  const auto containers = ContainerList(walk.shapes);
  std::map<std::size_t, std::vector<int>, std::greater<>> byNestingLevel;
  for (const int shape : Indexes(containers.size()))
    byNestingLevel[containers[shape].size()].push_back(shape);
  for (const auto& [level, shapes] : byNestingLevel) TakeAll(walk, shapes, progress);
}

// The nearest child comes next, and all that lies in it before its next sibling.
void TakeNearestChild(RouteWalk& walk, const std::vector<std::vector<int>>& children, int parent) {
  Candidates candidates(walk, children[parent], true);
  while (const auto child = candidates.FindNearestShape()) {
    walk.Take(child->shape);
    walk.position = walk.EntryOf(child->shape, child->path);
    TakeNearestChild(walk, children, child->shape);
  }
}

// Lines that were drawn in a shape keep their place in it.
void PutHolesFirst(TZelkOneCurve& curve) {
  TZelkShapes paths;
  for (TZelkOnePath& path : curve.Path) paths.Shape.emplace_back().AddPath(std::move(path));
  const auto pathAt = [&](int i) -> TZelkOnePath& { return paths.Shape[i].Curve.Path.front(); };
  const auto isHole = [&](int content, int) { return CutsLoose(pathAt(content)); };
  const std::vector<int> order =
      ContentsFirst(paths, Indexes(curve.Path.size()), {.mayMove = isHole});
  std::ranges::transform(order, curve.Path.begin(), [&](int i) { return std::move(pathAt(i)); });
}

// Shapes in containers that overlap may be nobody's direct child. They follow the last family.
void OrderByFamily(RouteWalk& walk, Progress& progress) {
  const auto containers = ContainerList(walk.shapes);
  const std::vector<int> all = Indexes(containers.size());
  std::vector<int> outermost;
  std::vector<std::vector<int>> children(all.size());
  for (const int shape : all) {
    if (containers[shape].empty()) outermost.push_back(shape);
    for (const int parent : containers[shape]) {
      if (containers[shape].size() == containers[parent].size() + 1)
        children[parent].push_back(shape);
    }
  }
  for (const std::vector<int>& heads : {outermost, all}) {
    Candidates candidates(walk, heads);
    while (GoesOn(walk, progress)) {
      const auto head = candidates.FindNearestShape();
      if (!head) break;
      const auto slot = std::ssize(walk.order);
      walk.Take(head->shape);
      TakeNearestChild(walk, children, head->shape);
      if (walk.options.FSequenceCB == RouteSequence::kChildParent)
        std::reverse(walk.order.begin() + slot, walk.order.end());
    }
  }
  if (walk.options.FSequenceCB != RouteSequence::kChildParent || !walk.Done()) return;
  walk.order = ContentsFirst(walk.shapes, walk.order);
  for (TZelkOneShape& shape : walk.shapes.Shape) {
    if (shape.Curve.PathCount() > 1) PutHolesFirst(shape.Curve);
  }
}

// ---- After the ordering

bool CanBeImproved(const RouteWalk& walk) {
  const RouteOptions& options = walk.options;
  return walk.order.size() > 2 && options.FProcessUnit == RouteUnit::kEachPath &&
         options.FBestDirection == RouteSearch::kNearest &&
         options.FSequenceCB == RouteSequence::kAny &&
         options.FChangeFirstPoint == FirstNode::kAsDrawn &&
         options.FChangeCurveDirection == CurveDirections::kAsDrawn;
}

struct Legs {
  double total = 0;
  double longest = 0;
  std::size_t afterLongest = 0;  // the slot to which that one leads
};

Legs LegsOf(const RouteWalk& walk) {
  Legs legs;
  for (std::size_t slot = 1; slot < walk.order.size(); ++slot) {
    const double leg = Distance(walk.ExitOf(walk.order[slot - 1]), walk.EntryOf(walk.order[slot]));
    legs.total += leg;
    if (leg > legs.longest) legs = {legs.total, leg, slot};
  }
  return legs;
}

// The longest leg leads to a shape that was passed by. It is taken after its nearest neighbour
// instead, and the rest of the way is searched anew. False: it has no such neighbour.
bool TakeStragglerEarlier(RouteWalk& walk, const Legs& legs) {
  const int straggler = walk.order[legs.afterLongest];
  const TNodeSimple end = walk.ExitOf(straggler);
  std::pair nearest{legs.longest, std::size_t{0}};  // its distance, and the slot after it
  for (std::size_t slot = 0; slot < legs.afterLongest; ++slot)
    nearest = std::min(nearest, {Distance(end, walk.EntryOf(walk.order[slot])), slot + 1});
  if (nearest.second == 0) return false;
  for (; walk.order.size() > nearest.second; walk.order.pop_back())
    walk.available[walk.order.back()] = true;
  walk.Take(straggler);
  Progress unseen;
  TakeAll(walk, Indexes(walk.available.size()), unseen);
  return true;
}

// Open paths that a round has reversed stay so, also when its order is dropped.
void Improve(RouteWalk& walk, Progress& progress) {
  constexpr int kMostRoundsWithoutGain = 11;
  const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(10);
  std::vector<int> best;
  double shortest = kFar;
  for (int withoutGain = 0; withoutGain < kMostRoundsWithoutGain;) {
    const Legs legs = LegsOf(walk);
    ++withoutGain;
    if (legs.total < shortest) {
      shortest = legs.total;
      best = walk.order;
      withoutGain = 0;
    }
    if (!progress.Step(1) || std::chrono::steady_clock::now() > deadline) break;
    if (!TakeStragglerEarlier(walk, legs)) break;
  }
  walk.order = std::move(best);
}

// A shape belongs to the first band whose far edge lies beyond its own near edge.
void SortIntoBands(Route& route, const RouteOptions& options) {
  const auto side =
      options.FBlockOrientaionCB == RouteBands::kStacked ? &TRectDbl::Bottom : &TRectDbl::Left;
  std::vector<double> edges;
  for (const TZelkOneShape& shape : route.RouteShapes.Shape)
    edges.push_back(shape.BoundBox().*side);
  std::vector<int> byEdge = Indexes(edges.size());
  std::ranges::sort(byEdge, {}, [&](int shape) { return edges[shape]; });
  std::vector<double> bandEnd(edges.size());
  double line = route.RouteShapes.BoundBox().*side;
  for (const int shape : byEdge) {
    while (line <= edges[shape]) line += options.FBlockHeight;
    bandEnd[shape] = line;
  }
  std::ranges::stable_sort(route.RouteOrder, {}, [&](int shape) { return bandEnd[shape]; });
}

void Order(RouteWalk& walk, Progress& progress) {
  switch (walk.options.FSequenceCB) {
    case RouteSequence::kAny:
      return TakeAll(walk, Indexes(walk.available.size()), progress);
    case RouteSequence::kByColor:
      return OrderByColor(walk, progress);
    case RouteSequence::kInsideOutside:
      return OrderInsideOut(walk, progress);
    case RouteSequence::kParentChild:
    case RouteSequence::kChildParent:
      return OrderByFamily(walk, progress);
  }
}

}  // namespace

Route UnorderedRoute(const TZelkShapes& selection, RouteUnit unit) {
  Route route;
  if (unit == RouteUnit::kSelectedGroups) {
    route.RouteShapes = selection;
  } else {
    route.RouteShapes.Shape.reserve(selection.Shape.size());
    for (const TZelkOneShape& shape : selection.Shape) {
      for (const TZelkOnePath& path : shape.Curve.Path) {
        TZelkOneShape& single = route.RouteShapes.Shape.emplace_back();
        single.Name = path.Name;
        single.Color = path.Color;
        single.AddPath(path);
      }
    }
  }
  route.RouteOrder = Indexes(route.RouteShapes.Shape.size());
  return route;
}

std::optional<Route> OptimizeRoute(const TZelkShapes& selection, const RouteOptions& options,
                                   const std::vector<TZelkOnePath>& searchLines,
                                   Progress& progress) {
  const bool manual = options.FBestDirection == RouteSearch::kManual;
  Route route = UnorderedRoute(selection, manual ? RouteUnit::kEachPath : options.FProcessUnit);
  RouteWalk walk{route.RouteShapes, options};
  walk.alongLines = options.FBestDirection == RouteSearch::kSearchPath && !searchLines.empty();
  walk.position = CornerOf(selection.BoundBox(), options.FOrigin);
  for (TZelkOneShape& shape : route.RouteShapes.Shape) {
    if (!progress.Step(0)) return std::nullopt;
    for (TZelkOnePath& path : shape.Curve.Path) {
      SetFirstNodeByCorner(path, options);
      if (walk.alongLines) path.TagFloat = PlaceAlong(searchLines, path);
    }
  }
  if (manual) return route;
  Order(walk, progress);
  if (!progress.Stopped() && CanBeImproved(walk)) Improve(walk, progress);
  if (progress.Stopped()) return std::nullopt;
  route.RouteOrder = std::move(walk.order);
  if (options.FBlockEnable) SortIntoBands(route, options);
  if (options.FReverse) std::ranges::reverse(route.RouteOrder);
  return route;
}

void SetCurveDirections(TZelkShapes& shapes, CurveDirections directions) {
  using enum CurveDirections;
  if (directions == kAsDrawn) return;
  shapes.CalculateParentCount();
  for (TZelkOneShape& shape : shapes.Shape) {
    for (TZelkOnePath& path : shape.Curve.Path) {
      const bool hole = path.ParentCount % 2 == 1;
      const bool clockwise = directions == kCwCw || directions == (hole ? kCcwCw : kCwCcw);
      if (clockwise ? path.Area() < 0 : path.Area() > 0) path.ReverseDirection();
    }
  }
}

TNodeSimple CornerOf(const TRectDbl& box, RouteOrigin corner) {
  using enum RouteOrigin;
  return {corner == kLeftBottom || corner == kLeftTop ? box.Left : box.Right,
          corner == kLeftBottom || corner == kRightBottom ? box.Bottom : box.Top};
}

double TravelOf(const Route& route, RouteOrigin origin) {
  double travel = 0;
  TNodeSimple at = CornerOf(route.RouteShapes.BoundBox(), origin);
  for (const int shape : route.RouteOrder) {
    for (const TZelkOnePath& path : route.RouteShapes.Shape[shape].Curve.Path) {
      travel += Distance(at, path.Segment.front().StartNode);
      at = path.Segment.back().EndNode;
    }
  }
  return travel;
}

}  // namespace output
