#include "drawing/files/svg/SvgClip.h"

#include <algorithm>
#include <numeric>

#include "drawing/files/FilledPaths.h"

namespace {

constexpr double kOnEdge = 0.05;  // mm

CurveData AllOf(const std::vector<CurveData>& areas) {
  CurveData all;
  for (const CurveData& area : areas)
    all.paths.insert(all.paths.end(), area.paths.begin(), area.paths.end());
  return all;
}

}  // namespace

ClipArea::ClipArea(const std::vector<CurveData>& areas)
    : outline_(AllOf(areas)), index_(outline_), box_(BoxOf(outline_)) {
  for (std::size_t i = 0; i < areas.size(); ++i)
    areaOf_.insert(areaOf_.end(), areas[i].paths.size(), i);
}

bool ClipArea::IsOutside(TNodeSimple point) const {
  if (areaOf_.empty() || areaOf_.back() == 0)
    return index_.PlaceOf(point, kOnEdge) == VGPlace::Outside;
  const TNodeSimple margin{kOnEdge, kOnEdge};
  std::size_t area = 0;
  bool inside = false;
  for (const std::size_t path : index_.PathsNear(MakeRect(point - margin, point + margin))) {
    if (inside && areaOf_[path] != area) return false;
    area = areaOf_[path];
    const VGPlace place = index_.Paths()[path].PlaceOf(point, kOnEdge);
    if (place == VGPlace::OnEdge) return false;
    inside = inside != (place == VGPlace::Inside);
  }
  return !inside;
}

bool ClipArea::Cuts(const CurvePath& path) const {
  const auto isOutside = [&](const CurveNode& node) { return IsOutside(node.position); };
  if (std::ranges::any_of(path.nodes, isOutside)) return true;
  // Between two nodes, the path may run out of the clip and back.
  std::vector<double> places(static_cast<std::size_t>(path.SegmentCount()) + 1);
  std::iota(places.begin(), places.end(), 0);
  for (const std::size_t edge : index_.PathsNear(BoxOf(path))) {
    for (const Meeting& meeting : MeetingsOf(path, index_.Paths()[edge]))
      places.insert(places.end(), {meeting.from, meeting.to});
  }
  std::ranges::sort(places);
  for (std::size_t i = 1; i < places.size(); ++i) {
    const double middle = (places[i - 1] + places[i]) / 2;
    const int segment = std::min(static_cast<int>(middle), path.SegmentCount() - 1);
    if (IsOutside(PointOf(SegmentOf(path, segment), middle - segment))) return true;
  }
  return false;
}

// Returns hidden points close to the edges of the clip. Round every hole there are some.
const std::vector<TNodeSimple>& ClipArea::PointsBeside() const {
  if (beside_) return *beside_;
  beside_.emplace();
  constexpr std::size_t kMost = 32, kLeast = 1, kAll = 2000;  // looks
  const std::size_t looks = std::clamp(kAll / (outline_.paths.size() + 1), kLeast, kMost);
  for (const CurvePath& path : outline_.paths) {
    for (std::size_t look = 0; look < looks; ++look) {
      const double place =
          (static_cast<double>(look) + 0.5) / static_cast<double>(looks) * path.SegmentCount();
      const int index = static_cast<int>(place);
      const Bezier segment = SegmentOf(path, index);
      // A few looks could all fall on corners, where the next edge is too close on either side.
      const double along = path.nodes.size() > looks ? 0.5 : place - index;
      const TNodeSimple edge = PointOf(segment, along);
      const TNodeSimple aside = LeftOf(DirectionOf(segment, along)) * (2 * kOnEdge);
      for (const TNodeSimple point : {edge + aside, edge - aside})
        if (IsOutside(point)) beside_->push_back(point);
    }
  }
  return *beside_;
}

bool ClipArea::CutsWindowInto(const CurveData& area) const {
  const TRectDbl box = BoxOf(area);
  CurveData filled = {};
  std::optional<IndexedCurve> index;  // most areas lie beside all these points
  return std::ranges::any_of(PointsBeside(), [&](TNodeSimple point) {
    if (!RectsOverlap(box, MakeRect(point, point))) return false;
    if (!index) {
      filled = area;
      CloseFilledPaths(filled, false);  // The fill goes on behind the gap of an outline.
      index.emplace(filled);
    }
    return index->PlaceOf(point, kOnEdge) == VGPlace::Inside;
  });
}
