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

// It lies between the outermost crossings with the two circles and the two parallels at that
// distance.
Stretch PartNear(TNodeSimple start, TNodeSimple way, const Side& side, double reach) {
  Stretch part;
  const auto grow = [&](double along) {
    part = {std::min(part.from, along), std::max(part.to, along)};
  };
  for (const TNodeSimple end : {side.from, side.to}) {
    const double off = Cross(way, end - start);
    if (std::abs(off) >= reach) continue;
    const double half = std::sqrt(reach * reach - off * off);
    grow(Dot(way, end - start) - half);
    grow(Dot(way, end - start) + half);
  }
  if (side.from == side.to) return part;
  const TNodeSimple across = LeftOf(DirectionOf(side));
  const double approach = Dot(across, way);
  if (std::abs(approach) < 1e-9) return part;
  for (const double off : {-reach, reach}) {
    const double along = (off - Dot(across, start - side.from)) / approach;
    const double place = Dot(start + way * along - side.from, side.to - side.from);
    if (place >= 0 && place <= SquaredDistance(side.from, side.to)) grow(along);
  }
  return part;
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
