#include "model/Sides.h"

#include "base/Watch.h"
#include "model/PathWalk.h"

static std::vector<Side> SidesOf(std::span<const TZelkOnePath> paths) {
  std::vector<Side> sides;
  for (const TZelkOnePath& path : paths) {
    const TNodeSimpleArr points = PolylineOf(path);
    for (std::size_t i = 1; i < points.size(); ++i) sides.push_back({points[i - 1], points[i]});
  }
  return sides;
}

Sides::Sides(std::vector<Side> sides) : sides_(std::move(sides)) {
  std::vector<TRectDbl> boxes;
  boxes.reserve(sides_.size());
  for (const Side& side : sides_) {
    GoOn();
    boxes.push_back(MakeRect(side.from, side.to));
  }
  boxes_ = BoxTree(boxes);
}

Sides::Sides(std::span<const TZelkOnePath> paths) : Sides(SidesOf(paths)) {}

std::optional<Sides::Place> Sides::NearestPlace(TNodeSimple point, double nearerThan) const {
  std::optional<Place> place;
  double least = nearerThan * nearerThan;
  boxes_.Visit(MakeRect(point, point), nearerThan, [&](int i) {
    const NearestOnChord nearest = NearestTo(point, sides_[i].from, sides_[i].to);
    if (nearest.squaredDistance >= least) return;
    least = nearest.squaredDistance;
    place = {i, nearest};
  });
  return place;
}
