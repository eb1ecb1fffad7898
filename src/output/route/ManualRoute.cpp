#include "output/route/ManualRoute.h"

#include "model/Containment.h"

namespace output {

namespace {

const TZelkOnePath& PathOf(const TZelkShapes& shapes, int shape) {
  return shapes.Shape[shape].Curve.Path.front();
}

// The outermost free shape around the member, and the free ones in it from the outside in.
std::vector<int> FamilyOf(const TZelkShapes& shapes, const std::vector<int>& free, int member) {
  const auto contains = [&](int outer, int inner) {
    const TNodeSimple first = PathOf(shapes, inner).Segment.front().StartNode;
    return outer != inner && PathOf(shapes, outer).IsPointInsidePath(first);
  };
  int root = member;
  // Shapes that overlap may contain each other, so the steps are counted.
  for (std::size_t step = 0; step < free.size(); ++step) {
    const auto outer = std::ranges::find_if(free, [&](int other) { return contains(other, root); });
    if (outer == free.end()) break;
    root = *outer;
  }
  std::vector<int> family{root};
  std::ranges::copy_if(free, std::back_inserter(family),
                       [&](int other) { return contains(root, other); });
  std::vector<const TZelkOnePath*> paths;
  for (const int shape : family) paths.push_back(&PathOf(shapes, shape));
  const auto around = PathsAround(paths);
  std::vector<std::size_t> level(shapes.Shape.size());
  for (std::size_t i = 1; i < family.size(); ++i) level[family[i]] = around[i].size();
  std::ranges::stable_sort(family, {}, [&](int shape) { return level[shape]; });
  return family;
}

}  // namespace

bool ManualRoute::PickAt(const TZelkShapes& shapes, TNodeSimple point, double reach,
                         RouteSequence sequence) {
  const std::vector<int> free = Available(shapes.ShapeCount());
  const auto hit = std::ranges::find_if(free, [&](int shape) {
    const TZelkOnePath& path = PathOf(shapes, shape);
    return PointInRect(point, Widened(path.BoundBox(), reach)) &&
           path.DistanceToPoint(point) < reach;
  });
  if (hit == free.end()) return false;
  const bool childrenFirst = sequence == RouteSequence::kChildParent;
  std::vector<int> picked{*hit};
  if ((childrenFirst || sequence == RouteSequence::kParentChild) && PathOf(shapes, *hit).Closed())
    picked = FamilyOf(shapes, free, *hit);
  if (childrenFirst) std::ranges::reverse(picked);
  ManualOrder.insert(ManualOrder.end(), picked.begin(), picked.end());
  return true;
}

std::vector<int> ManualRoute::Available(int shapeCount) const {
  std::vector<bool> picked(shapeCount);
  for (const int shape : ManualOrder) picked[shape] = true;
  std::vector<int> free;
  for (int shape = 0; shape < shapeCount; ++shape) {
    if (!picked[shape]) free.push_back(shape);
  }
  return free;
}

std::vector<int> ManualRoute::Order(int shapeCount) const {
  std::vector<int> order = ManualOrder;
  std::ranges::copy(Available(shapeCount), std::back_inserter(order));
  return order;
}

}  // namespace output
