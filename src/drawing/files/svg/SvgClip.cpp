#include "drawing/files/svg/SvgClip.h"

#include <algorithm>
#include <array>

#include "curves/Areas.h"
#include "curves/Closing.h"
#include "drawing/Outlines.h"
#include "drawing/files/FilledPaths.h"

namespace {

constexpr double kOnEdge = 0.05;                                 // mm
constexpr std::int64_t kLook = 10, kNode = 20, kCrossing = 100;  // what things cost

// Leaves out the nodes where a path runs beside the box, which changes nothing inside it. A coast
// may have many thousands of them, and clip thousands of shapes.
CurveData PartNear(const CurveData& area, const TRectDbl& box) {
  const auto sidesOf = [&](TNodeSimple point) {
    return (point.X < box.Left ? 1 : 0) | (point.X > box.Right ? 2 : 0) |
           (point.Y < box.Bottom ? 4 : 0) | (point.Y > box.Top ? 8 : 0);
  };
  CurveData near;
  for (const CurvePath& path : area.paths) {
    if (!path.closed) continue;
    CurvePath part{{}, path.id, true};
    int beside = 0;  // the sides on which the path has stayed since the last node that counts
    for (int i = 0; i < path.SegmentCount(); ++i) {
      const CurveNode &start = path.SegmentStart(i), &end = path.SegmentEnd(i);
      int sides = sidesOf(start.position) & sidesOf(end.position);
      if (start.segment == VGSegmentType::Curve) sides &= sidesOf(start.out) & sidesOf(end.in);
      if ((beside & sides) != 0) {
        beside &= sides;
        part.nodes.back().segment = VGSegmentType::Line;
      } else {
        beside = sides;
        part.nodes.push_back(start);
      }
    }
    if (part.nodes.size() > 1) near.paths.push_back(std::move(part));
  }
  return near;
}

bool IsStrip(const CurvePath& path) { return WidthOf(path) < 2 * kOnEdge; }

}  // namespace

bool IsHair(const CurvePath& path) {
  constexpr double kWidest = 0.01;  // mm
  return !path.closed || WidthOf(path) < 2 * kWidest;
}

// The clipper has to resolve each crossing, also of a curve with itself, and its time grows faster
// than the number of nodes.
bool PayForClipping(std::span<const CurveData* const> curves, std::int64_t& work, double reach) {
  std::vector<TRectDbl> hulls;
  for (const CurveData* curve : curves) {
    for (const CurvePath& path : curve->paths) {
      for (int i = 0; i < path.SegmentCount(); ++i) hulls.push_back(HullOf(SegmentOf(path, i)));
    }
  }
  const std::int64_t nodes = std::ssize(hulls);
  // Each edge meets itself and those beside it, which costs nothing.
  work -= nodes * (kNode + nodes / 40 - 3 * kCrossing);
  const BoxTree edges(hulls);
  for (std::size_t i = 0; i < hulls.size() && work > 0; ++i)
    edges.Visit(hulls[i], 2 * reach, [&](int) { work -= kCrossing; });
  return work > 0;
}

ClipArea::ClipArea(CurveData area, std::span<const TRectDbl> pages)
    : area_(std::make_shared<CurveData>(std::move(area))), index_(*area_), box_(BoxOf(*area_)) {
  constexpr double kPixel = 0.3;  // mm; the sizes of pages and of their clips are rounded
  showsPage_ = std::ranges::any_of(pages, [&](const TRectDbl& page) {
    const TRectDbl inner = Widened(page, -kPixel);
    std::int64_t work = 1'000'000;
    return RectInRect(inner, box_) && !Cuts(RectangleOutline(inner, 0), /*isFilled=*/true, work);
  });
}

CurveData ClipArea::Joined(const std::vector<CurveData>& parts, std::int64_t& work) {
  if (parts.size() == 1) return parts[0];
  std::vector<const CurveData*> areas;
  for (const CurveData& part : parts) areas.push_back(&part);
  if (!PayForClipping(areas, work)) throw HostError("This clip has too many parts.");
  return Welded(areas);
}

bool ClipArea::IsOutside(TNodeSimple point) const {
  return index_.PlaceOf(point, kOnEdge) == VGPlace::Outside;
}

std::int64_t ClipArea::EdgesNear(const TRectDbl& box) const {
  const TRectDbl around = Widened(box, 2 * kOnEdge);
  std::int64_t count = 0;
  for (const std::size_t path : index_.PathsNear(around))
    count += std::ssize(index_.Paths()[path].SegmentsNear(around));
  return count;
}

// Counts the pairs of edges that may cross, up to about a limit.
std::int64_t ClipArea::CrossingsWith(const CurveData& curve, std::int64_t most) const {
  std::int64_t count = 0;
  for (const CurvePath& path : curve.paths) {
    for (int i = 0; i < path.SegmentCount() && count < most; ++i)
      count += EdgesNear(HullOf(SegmentOf(path, i)));
  }
  return count;
}

VGPlace ClipArea::PlaceOf(const TRectDbl& box) const {
  constexpr int kFewEdges = 20;
  if (EdgesNear(box) > kFewEdges) return VGPlace::OnEdge;
  return index_.PlaceOf(box.Centre(), std::hypot(box.Width(), box.Height()) / 2);
}

bool ClipArea::Cuts(const CurveData& curve, bool isFilled, std::int64_t& work) const {
  if (work <= 0) return true;
  if (curve.paths.empty()) return false;
  const std::int64_t edges = EdgesNear(BoxOf(curve));
  if (edges == 0) return IsOutside(curve.paths[0].nodes[0].position);
  work -= kLook * edges + CrossingsWith(curve, work);
  const auto isCut = [&](const CurvePath& path) { return Cuts(path); };
  return work <= 0 || std::ranges::any_of(curve.paths, isCut) ||
         (isFilled && CutsWindowInto(curve));
}

bool ClipArea::Cuts(const CurvePath& path) const {
  std::vector<int> others;
  for (int i = 0; i < path.SegmentCount(); ++i) {
    if (FollowsEdge(SegmentOf(path, i))) continue;
    if (IsOutside(path.SegmentStart(i).position)) return true;
    others.push_back(i);
  }
  return std::ranges::any_of(others, [&](int segment) { return RunsOut(path, segment); });
}

// Many shapes are clipped to themselves.
bool ClipArea::FollowsEdge(const Bezier& segment) const {
  const auto areSame = [](TNodeSimple a, TNodeSimple b) { return Distance(a, b) < kOnEdge; };
  const auto isSame = [&](const Bezier& edge) {
    const bool isBackwards = !areSame(segment.start, edge.start);
    return areSame(segment.start, isBackwards ? edge.end : edge.start) &&
           areSame(segment.control1, isBackwards ? edge.control2 : edge.control1) &&
           areSame(segment.control2, isBackwards ? edge.control1 : edge.control2) &&
           areSame(segment.end, isBackwards ? edge.start : edge.end);
  };
  const TRectDbl around = Widened(MakeRect(segment.start, segment.start), kOnEdge);
  return std::ranges::any_of(index_.PathsNear(around), [&](std::size_t index) {
    const IndexedPath& path = index_.Paths()[index];
    return std::ranges::any_of(path.SegmentsNear(around),
                               [&](int edge) { return isSame(SegmentOf(path.Path(), edge)); });
  });
}

// Between its ends, a segment may run out of the clip and back.
bool ClipArea::RunsOut(const CurvePath& path, int index) const {
  const CurvePath segment{{path.SegmentStart(index), path.SegmentEnd(index)}};
  std::vector<double> places{0, 1};
  for (const std::size_t edge : index_.PathsNear(BoxOf(segment))) {
    for (const Meeting& meeting : MeetingsOf(segment, index_.Paths()[edge]))
      places.insert(places.end(), {meeting.from, meeting.to});
  }
  std::ranges::sort(places);
  for (std::size_t i = 1; i < places.size(); ++i) {
    const double middle = (places[i - 1] + places[i]) / 2;
    if (IsOutside(PointOf(SegmentOf(segment, 0), middle))) return true;
  }
  return false;
}

// Returns hidden points close to the edges of the clip. Round every hole there are some.
const std::vector<TNodeSimple>& ClipArea::PointsBeside() const {
  if (beside_) return *beside_;
  beside_.emplace();
  constexpr std::size_t kMost = 32, kLeast = 1, kAll = 2000;  // looks
  const std::size_t looks = std::clamp(kAll / (area_->paths.size() + 1), kLeast, kMost);
  for (const CurvePath& path : area_->paths) {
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

CurveRef ClipArea::SeenOf(const CurveData& area, std::int64_t& work) const {
  if (work <= 0) return nullptr;
  const TRectDbl box = BoxOf(area);
  if (EdgesNear(box) == 0) return std::make_shared<CurveData>();
  std::int64_t nodes = 0;
  for (const CurvePath& path : area_->paths) nodes += std::ssize(path.nodes);
  // Many PDF files paint a rectangle and clip it to the letter. Such a clip is taken as it is.
  if (RectInRect(box_, Widened(box, kOnEdge)) &&
      !ClipArea(area, {}).Cuts(*area_, /*isFilled=*/true, work)) {
    return (work -= kNode * nodes) > 0 ? area_ : nullptr;
  }
  work -= nodes / 5;
  constexpr double kClear = 1;  // mm
  const CurveData clip = PartNear(*area_, Widened(box, kClear));
  const CurveData part = PartNear(area, Widened(box_, kClear));
  const CurveData* const clips[] = {&clip};
  if (!PayForClipping(std::array{&clip, &part}, work)) return nullptr;
  try {
    CurveData seen = Intersected(part, clips);
    std::erase_if(seen.paths, IsHair);
    // Where edges are the same but for rounding, strips may be left that nobody sees.
    if (std::ranges::any_of(seen.paths, IsStrip) && std::ranges::none_of(area.paths, IsStrip) &&
        std::ranges::none_of(area_->paths, IsStrip)) {
      std::erase_if(seen.paths, IsStrip);
    }
    return std::make_shared<CurveData>(std::move(seen));
  } catch (const HostError&) {  // the clipper gave up
    return nullptr;
  }
}
