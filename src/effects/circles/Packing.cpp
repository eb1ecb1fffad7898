#include "effects/circles/Packing.h"

#include <algorithm>
#include <cassert>
#include <cmath>
#include <map>

#include "base/Random.h"

namespace effects {

namespace {

constexpr int kMissLimit = 100;      // misses in a row after which a triangle counts as full
constexpr int kSampleBase = 500;     // points tried in the largest triangle
constexpr double kLeastArea = 0.01;  // square millimetres
constexpr double kPreparing = 0.5;   // the share of the bar

TNodeSimple RandomPointInTriangle(const TOneTriangle& triangle) {
  constexpr int kSteps = 1000;
  int first = kSteps, second = kSteps;
  while (first + second >= kSteps) {
    first = Random(kSteps);
    second = Random(kSteps);
  }
  const auto& [a, b, c] = triangle.corner;
  return (a * first + b * second + c * (kSteps - first - second)) * (1.0 / kSteps);
}

// The circles of one region.
class RegionPacker {
 public:
  RegionPacker(const TOneShape& region, const TInputCircles& request, TOutputCircles& circles)
      : region_(region),
        CircleRequest(request),
        circles_(circles),
        smallest_(request.Circle.front().R),
        largest_(request.Circle.back().R),
        cellSize_(std::max(2 * largest_ + request.CircDist, kLeastCell)),
        outline_(region) {}

  void PackCircles(const TOneTriangle& triangle) {
    const double largestArea = std::max(TriangleArea(region_.TGs.front()), kLeastArea);
    const double share = TriangleArea(triangle) / largestArea;
    const int samples = std::max(static_cast<int>(kSampleBase * share), 1);
    for (int drawn = 0, misses = 0; drawn < samples && misses < kMissLimit; ++drawn) {
      misses = PlaceAt(RandomPointInTriangle(triangle)) ? 0 : misses + 1;
    }
  }

 private:
  static constexpr double kLeastCell = 0.01;  // mm
  using Cell = std::pair<std::int64_t, std::int64_t>;

  bool PlaceAt(TNodeSimple point) {
    double room = RoomAmongCircles(point);
    if (room >= smallest_ && !CircleRequest.IgnoreEdge) room = outline_.Room(point, room);
    // Where contours cross each other, a triangle can reach out of the region.
    if (room < smallest_ || !outline_.Surround(point)) return false;
    const auto tooLarge =
        std::ranges::upper_bound(CircleRequest.Circle, room, {}, &TOneInputCircle::R);
    const int fitting = static_cast<int>(tooLarge - CircleRequest.Circle.begin()) - 1;
    const auto [id, radius] =
        CircleRequest.Circle[CircleRequest.AlwaysRandomR ? Random(fitting) : fitting];
    circles_.push_back({point.X, point.Y, id, radius});
    cells_[CellOf(point)].push_back(circles_.back());
    return true;
  }

  Cell CellOf(TNodeSimple point) const {
    return {std::llround(point.X / cellSize_), std::llround(point.Y / cellSize_)};
  }

  // Cells are so large that only circles in the nine round the point can be in the way.
  double RoomAmongCircles(TNodeSimple point) const {
    const auto [column, row] = CellOf(point);
    double room = largest_;
    for (const std::int64_t x : {column, column - 1, column + 1}) {
      const auto end = cells_.upper_bound({x, row + 1});
      for (auto cell = cells_.lower_bound({x, row - 1}); cell != end; ++cell) {
        for (const TOneOutputCircle& other : cell->second) {
          room = std::min(room,
                          Distance(point, {other.x, other.y}) - other.R - CircleRequest.CircDist);
          if (room < smallest_) return room;
        }
      }
    }
    return room;
  }

  const TOneShape& region_;
  const TInputCircles& CircleRequest;
  TOutputCircles& circles_;
  double smallest_, largest_, cellSize_;
  RegionEdges outline_;
  std::map<Cell, TOutputCircles> cells_;
};

}  // namespace

void CircleFiller::Prepare(double smallestRadius, Progress& progress) {
  std::vector<TOneSbp> contours = FlattenContours(FillShapes);
  CleanContours(contours);
  TAllShapes regions = GroupContours(std::move(contours));
  ResampleContours(regions, smallestRadius);
  for (std::size_t i = 0; i < regions.size(); ++i) {
    if (!progress.Step(kPreparing * i / regions.size())) return;
    TriangulateShape(regions[i]);
  }
  AllShapes = std::move(regions);
}

TOutputCircles CircleFiller::FillCircles(const TInputCircles& request, Progress& progress) {
  assert(std::ranges::is_sorted(request.Circle, {}, &TOneInputCircle::R));
  if (request.Circle.empty()) return {};
  if (!AllShapes) Prepare(request.Circle.front().R, progress);
  if (!AllShapes) return {};
  double triangles = 0, done = 0;
  for (const TOneShape& region : *AllShapes) triangles += region.TGs.size();
  TOutputCircles circles;
  for (const TOneShape& region : *AllShapes) {
    RegionPacker packer(region, request, circles);
    for (const TOneTriangle& triangle : region.TGs) {
      if (!progress.Step(std::lerp(kPreparing, 1.0, done++ / triangles))) return {};
      packer.PackCircles(triangle);
    }
  }
  return circles;
}

}  // namespace effects
