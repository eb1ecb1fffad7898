/*
 * Chooses, step by step, the shape nearest to the cutter or next along the search lines.
 * Candidates lists the doors, which are the nodes where a path may be entered; FindNearestShape
 * picks one and turns the path to start there. RouteWalk::Take has to follow that turn, because it
 * reads the new position from the end of the path as it then is. Take also marks the shape as used
 * for all sets that share the walk.
 */
#include "output/route/RouteSearch.h"

namespace output {

namespace {

// A step across the direction that the user favours counts this many times.
constexpr double SecondaryAxisWeight = 3;

const TZelkOnePath& PathOf(const RouteWalk& walk, int shape, int path) {
  return walk.shapes.Shape[shape].Curve.Path[path];
}

}  // namespace

TNodeSimple RouteWalk::EntryOf(int shape, int path) const {
  if (options.FUseCenter) return shapes.Shape[shape].BoundBox().Centre();
  return PathOf(*this, shape, path).Segment.front().StartNode;
}

TNodeSimple RouteWalk::ExitOf(int shape) const {
  const TZelkOneShape& left = shapes.Shape[shape];
  if (options.FUseCenter) return left.BoundBox().Centre();
  return left.Curve.Path.back().Segment.back().EndNode;
}

void RouteWalk::Take(int shape) {
  available[shape] = false;
  order.push_back(shape);
  position = ExitOf(shape);
}

Candidates::Candidates(RouteWalk& walk, std::span<const int> shapes, bool children)
    : walk_(walk), children_(children) {
  const bool alongLines = walk.alongLines && !children;
  const bool anyPath = walk.options.FChangeFirstPoint == FirstNode::kNearest;
  for (const int shape : shapes) {
    if (!walk.available[shape]) continue;
    const int paths = anyPath ? walk.shapes.Shape[shape].Curve.PathCount() : 1;
    for (int path = 0; path < paths; ++path)
      alongLines ? doors_.push_back({shape, path}) : AddDoors(shape, path, doors_);
  }
  if (alongLines) {
    // Sorting and then reversing puts the smallest TagFloat last, where it is cheap to remove;
    // among equal ones the earlier door is still taken first.
    std::ranges::stable_sort(
        doors_, {}, [&](const Door& door) { return PathOf(walk, door.shape, door.path).TagFloat; });
    std::ranges::reverse(doors_);
  } else if (!doors_.empty()) {
    nearest_ = SearchOver(doors_);
  }
}

// With the nearest first node, a closed path of 4 segments gets the nodes 0 to 3, as its end is
// its start. An open one gets 0 and, if it may be reversed, 4.
void Candidates::AddDoors(int shape, int path, std::vector<Door>& doors) const {
  const RouteOptions& options = walk_.options;
  const TZelkOnePath& line = PathOf(walk_, shape, path);
  doors.push_back({shape, path, 0});
  if (options.FUseCenter) return;
  if (line.Closed() && options.FChangeFirstPoint == FirstNode::kNearest) {
    for (int node = 1; node < line.SegmentCount(); ++node) doors.push_back({shape, path, node});
  }
  if (!line.Closed() && options.FAllowReverse && !children_)
    doors.push_back({shape, path, line.SegmentCount()});
}

NearestFirst Candidates::SearchOver(const std::vector<Door>& doors) const {
  TNodeSimpleArr points;
  points.reserve(doors.size());
  for (const auto& [shape, path, node] : doors) {
    points.push_back(node == 0 ? walk_.EntryOf(shape, path)
                               : PathOf(walk_, shape, path).Segment[node - 1].EndNode);
  }
  // A horizontal search counts X once and Y three times, so 10 sideways beats 4 upwards, which
  // counts as 12. Where neither is favoured both count three times, which does not change what is
  // nearest.
  const RouteSearch search = walk_.options.FBestDirection;
  return {points,
          NearestFirst::Tie::kEarlier,
          {search == RouteSearch::kHorizontal ? 1 : SecondaryAxisWeight,
           search == RouteSearch::kVertical ? 1 : SecondaryAxisWeight}};
}

// A shape that was taken through another set is dropped from this one when it turns up.
std::optional<Candidates::Door> Candidates::NearestDoor() {
  while (const auto found = nearest_->Nearest(walk_.position)) {
    const Door door = doors_[*found];
    // All doors of the shape go at once, since turning its path makes their node numbers stale.
    // The search by halves needs doors_ sorted by shape, hence the ascending input.
    const auto own = std::ranges::equal_range(doors_, door.shape, {}, &Door::shape);
    for (auto one = own.begin(); one != own.end(); ++one)
      nearest_->Remove(static_cast<int>(one - doors_.begin()));
    if (walk_.available[door.shape]) return door;
  }
  return std::nullopt;
}

// The lines choose the path, and the distance only the node on it.
std::optional<Candidates::Door> Candidates::NextAlongLines() {
  while (!doors_.empty() && !walk_.available[doors_.back().shape]) doors_.pop_back();
  if (doors_.empty()) return std::nullopt;
  std::vector<Door> own;
  AddDoors(doors_.back().shape, doors_.back().path, own);
  return own[SearchOver(own).Nearest(walk_.position).value()];
}

std::optional<Candidates::Door> Candidates::FindNearestShape() {
  const auto door = nearest_ ? NearestDoor() : NextAlongLines();
  if (!door || door->node == 0) return door;
  TZelkOnePath& path = walk_.shapes.Shape[door->shape].Curve.Path[door->path];
  path.Closed() ? StartAtSegment(path, door->node) : path.ReverseDirection();
  return door;
}

// With the segments A B C D and `segment` 2, the path becomes C D A B. An open path would be torn
// apart by this.
void StartAtSegment(TZelkOnePath& closed, int segment) {
  std::rotate(closed.Segment.begin(), closed.Segment.begin() + segment, closed.Segment.end());
}

}  // namespace output
