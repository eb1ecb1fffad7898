#include "drawing/files/svg/SvgClip.h"

#include <algorithm>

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

SvgClip::SvgClip(const std::vector<CurveData>& areas, const SvgClip* outer)
    : outline_(AllOf(areas)), index_(outline_), box_(BoxOf(outline_)), outer_(outer) {
  for (std::size_t i = 0; i < areas.size(); ++i)
    areaOf_.insert(areaOf_.end(), areas[i].paths.size(), i);
}

bool SvgClip::IsOutside(TNodeSimple point) const {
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

bool SvgClip::Cuts(const CurveData& curve) const {
  constexpr int kLooks = 8;     // at each segment
  constexpr double kShort = 1;  // mm
  const bool isPlain = outline_.paths.size() == 1 && outline_.paths[0].nodes.size() <= 4;
  for (const CurvePath& path : curve.paths) {
    if (IsOutside(path.nodes[0].position)) return true;
    for (int i = 0; i < path.SegmentCount(); ++i) {
      const Bezier segment = SegmentOf(path, i);
      // A line between two points inside a plain clip lies inside it, too.
      const bool isInside =
          segment.line && (isPlain || Distance(segment.start, segment.end) < kShort);
      for (int look = isInside ? kLooks : 1; look <= kLooks; ++look) {
        if (IsOutside(PointOf(segment, static_cast<double>(look) / kLooks))) return true;
      }
    }
    if (RunsOutBetweenEdges(path)) return true;
  }
  return false;
}

// A long line may run through a small window between two looks.
bool SvgClip::RunsOutBetweenEdges(const CurvePath& path) const {
  std::vector<double> edges;
  for (const std::size_t edge : index_.PathsNear(BoxOf(path))) {
    for (const Meeting& meeting : MeetingsOf(path, index_.Paths()[edge]))
      edges.insert(edges.end(), {meeting.from, meeting.to});
  }
  std::ranges::sort(edges);
  for (std::size_t i = 1; i < edges.size(); ++i) {
    const double middle = (edges[i - 1] + edges[i]) / 2;
    const int segment = std::min(static_cast<int>(middle), path.SegmentCount() - 1);
    if (IsOutside(PointOf(SegmentOf(path, segment), middle - segment))) return true;
  }
  return false;
}

// Returns hidden points close to the edges of the clip. Round every hole there are some.
const std::vector<TNodeSimple>& SvgClip::PointsBeside() const {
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

bool SvgClip::CutsWindowInto(const CurveData& area) const {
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
