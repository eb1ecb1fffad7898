#include "nesting/raster/Placer.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <optional>

#include "base/Parallel.h"
#include "nesting/raster/Polygons.h"
#include "nesting/raster/Sheets.h"

namespace nesting {

// A shape at all its angles.
class Placer::TurnedShape {
 public:
  // The shape as it is placed. Its angle may be kept in single precision then, so that nodes may
  // round to other cells than in the search.
  struct Pose {
    Outline outline;
    Footprint footprint;
  };

  TurnedShape(const NestingJob& job, int shape)
      : job_(job),
        shape_(*job.NestShapes[shape]),
        turner_(shape_),
        poses_(shape_.AnglesSRR.size()) {
    for (const TNestAngleOneRect& angle : shape_.AnglesSRR)
      candidates_.push_back({angle.Value, angle.Rect, OutlineOf(turner_.At(angle.Value))});
  }

  std::vector<Start> inVain;  // searches that would find nothing

  const std::vector<Candidate>& Candidates() const { return candidates_; }

  const Pose& PoseAt(const TNestPlacedShape& place) const {
    return poses_[place.AngC].Get([&] {
      const std::vector<CellPath> nodes = turner_.At(place.a);
      const FootprintRule rule{
          .distance = job_.NestParams.Distance,
          .fillEnclosed = !job_.NestParams.PlaceInside_Enable && nodes.size() > 1};
      return Pose{OutlineOf(nodes), FootprintOf(nodes, candidates_[place.AngC].Rect,
                                                TurnedEdges(shape_, nodes), rule)};
    });
  }

 private:
  Outline OutlineOf(const std::vector<CellPath>& nodes) const {
    std::vector<Cell> probes;
    for (const NodeNumber probe : shape_.CPS) probes.push_back(nodes[probe.path].nodes[probe.node]);
    return Outline(nodes, probes, job_.rules.testsLinks);
  }

  const NestingJob& job_;
  const TNShape& shape_;
  NodeTurner turner_;
  std::vector<Candidate> candidates_;
  std::vector<Lazy<Pose>> poses_;
};

Placer::Placer(const NestingJob& job) : job_(job), expected_(job.NestShapes.size()), fine_(job) {}

void Placer::Expect(std::span<const int> shapes) {
  constexpr std::size_t kMostCells = 20'000'000;  // of outlines; they take 120 MB
  std::atomic<std::size_t> cells = 0;
  ForAll(static_cast<int>(shapes.size()), [&](int i) {
    if (cells > kMostCells) return;
    auto& turned = expected_[shapes[i]];
    turned = std::make_shared<TurnedShape>(job_, shapes[i]);
    for (const Candidate& candidate : turned->Candidates())
      cells += candidate.outline.Items().size();
  });
}

void Placer::Forget(std::span<const int> shapes) {
  for (const int shape : shapes) expected_[shape].reset();
}

void Placer::RuleOutSheets(const Layout& layout, std::span<const int> shapes) {
  ForAll(static_cast<int>(shapes.size()), [&](int i) {
    const int shape = shapes[i], twin = layout.LooksLike[shape];
    const auto movesTheStart = [&](int earlier) {
      return twin >= job_.rules.firstTwin && layout.LooksLike[earlier] == twin;
    };
    if (!expected_[shape] || std::ranges::any_of(shapes.first(i), movesTheStart)) return;
    TurnedShape& turned = *expected_[shape];
    // The last sheet mostly has room.
    for (Start at = TwinStart(layout, shape); at.sheet + 1 < std::ssize(layout.Sheets);
         at = {at.sheet + 1}) {
      const TBlockSingle& sheet = layout.Sheets[at.sheet];
      if (!sheet.EnableToPlace) continue;
      if (HasFreeSpot(sheet.m, turned.Candidates(), RuleFor(shape, at.row, kAllAngles))) return;
      turned.inVain.push_back(at);
    }
  });
}

void Placer::LinkTwins(Layout& layout, const std::vector<int>& order) {
  std::vector<int>& looksLike = layout.LooksLike;
  looksLike.resize(job_.NestShapes.size(), -1);
  const auto alike = [](double a, double b) { return std::abs(1 - (a + 1) / (b + 1)) < 0.1; };
  for (std::size_t i = 1; i < order.size(); ++i) {
    if (layout.Place[order[i]].placedManually) continue;
    const TNShape& shape = *job_.NestShapes[order[i]];
    const auto twin = std::find_if(order.begin(), order.begin() + i, [&](int earlier) {
      const TNShape& other = *job_.NestShapes[earlier];
      return !layout.Place[earlier].placedManually && alike(shape.Width, other.Width) &&
             alike(shape.Height, other.Height) && alike(shape.Area, other.Area);
    });
    if (twin != order.begin() + i) looksLike[order[i]] = *twin;
  }
  followers_.assign(looksLike.size(), {});
  for (int shape = 0; shape < std::ssize(looksLike); ++shape)
    if (looksLike[shape] >= 0) followers_[looksLike[shape]].push_back(shape);
}

Placer::Start Placer::TwinStart(const Layout& layout, int shape) const {
  Start start;
  if (followers_.empty() || layout.LooksLike[shape] < job_.rules.firstTwin) return start;
  for (const int i : followers_[layout.LooksLike[shape]]) {
    const TNestPlacedShape& place = layout.Place[i];
    if (i == shape || !place.placed || place.sheetNo < start.sheet) continue;
    if (place.sheetNo > start.sheet) {
      start = {place.sheetNo, place.VeryMinY};
    } else {
      start.row = std::max(start.row, place.VeryMinY - RoundCell(job_.NestShapes[i]->MaxSize()));
    }
  }
  return start;
}

SearchRule Placer::RuleFor(int shape, int startRow, int angleLimit) const {
  return {.angleLimit = angleLimit,
          .startRow = startRow,
          .fromLeft = job_.NestParams.Origin_point,
          .alignPercent = std::max(0, job_.NestParams.Align_Left_Percent),
          .centreOnShape = job_.NestShapes[shape]->CenterIsOnShape};
}

// A new sheet is of no use when the shape is too large at any angle, or has just found no place on
// a sheet as empty as the new one would be.
bool Placer::MayOpenSheet(const Layout& layout, int shape) const {
  if (job_.rules.onlyInContainer && job_.HasContainer()) return false;
  if (job_.rules.keepsEmptySheets) return true;
  const TNestParameters& own = job_.NestParams;
  const auto fits = [&](const TNestAngleOneRect& angle) {
    return angle.Rect.Width() <= own.Media_W - 2 && angle.Rect.Height() < own.Media_H - 2;
  };
  if (std::ranges::none_of(job_.NestShapes[shape]->AnglesSRR, fits)) return false;
  if (layout.Sheets.empty()) return true;
  const TBlockSingle& last = layout.Sheets.back();
  const int lastSheet = static_cast<int>(layout.Sheets.size()) - 1;
  return !last.EnableToPlace || last.NP.Media_W != own.Media_W || last.NP.Media_H != own.Media_H ||
         last.NP.Padding != own.Padding ||
         std::any_of(layout.Place.begin(), layout.Place.end(), [&](const TNestPlacedShape& place) {
           return place.placed && place.sheetNo == lastSheet;
         });
}

bool Placer::PlaceShape(Layout& layout, int shape, int angleLimit, int& cost) const {
  TNestPlacedShape& place = layout.Place[shape];
  place.placed = false;
  std::shared_ptr<const TurnedShape> turned = expected_[shape];
  if (!turned) turned = std::make_shared<TurnedShape>(job_, shape);
  const Start start = TwinStart(layout, shape);
  const int last = static_cast<int>(layout.Sheets.size());
  for (int sheet = start.sheet; sheet <= last && !place.placed; ++sheet) {
    if (sheet == last) {
      if (!MayOpenSheet(layout, shape)) return false;
      CreateSheet(job_, job_.NestParams, layout);
    }
    const Start at{sheet, sheet == start.sheet ? start.row : 1};
    if (!layout.Sheets[sheet].EnableToPlace || std::ranges::count(turned->inVain, at) > 0) continue;
    PlaceOnSheet(layout, *turned, shape, sheet, RuleFor(shape, at.row, angleLimit));
  }
  if (!place.placed) return false;
  TBlockSingle& sheet = layout.Sheets[place.sheetNo];
  sheet.m.Occupy(turned->PoseAt(place).footprint, place.x, place.y);
  sheet.Boxes.push_back(job_.BoxOf(shape, place));
  cost = std::max(cost, place.sheetNo * job_.NestParams.Media_H + sheet.Boxes.back().Top);
  return true;
}

void Placer::PlaceOnSheet(Layout& layout, const TurnedShape& turned, int shape, int sheet,
                          SearchRule rule) const {
  TNestPlacedShape& place = layout.Place[shape];
  const Grid& grid = layout.Sheets[sheet].m;
  while (const std::optional<Spot> spot = FindLowestSpot(grid, turned.Candidates(), rule)) {
    place.x = spot->x;
    place.y = spot->y;
    place.AngC = spot->angle;
    place.a = job_.NestShapes[shape]->AsStored(turned.Candidates()[spot->angle].Value);
    place.placedDistance = job_.NestParams.Distance;
    place.sheetNo = sheet;
    place.VeryMinY = spot->lowest;
    place.TopY = job_.BoxOf(shape, place).Top;
    SettleShape(layout, turned, shape);
    place.placed = !LiesAroundAnother(layout, shape);
    if (place.placed) return CloseGaps(layout, shape);
    rule.without |= std::uint64_t{1} << spot->angle;
  }
}

// Free cells under the outline don't prove a place free: a smaller shape may lie wholly inside it.
bool Placer::LiesAroundAnother(const Layout& layout, int shape) const {
  const TNestPlacedShape& place = layout.Place[shape];
  const TBlockSingle& sheet = layout.Sheets[place.sheetNo];
  const auto isInBox = [outer = job_.BoxOf(shape, place)](const TNestRectInt& inner) {
    return outer.Bottom < inner.Bottom && inner.Top < outer.Top && outer.Left < inner.Left &&
           inner.Right < outer.Right;
  };
  if (std::ranges::none_of(sheet.Boxes, isInBox)) return false;
  const TNestRectInt& box = job_.NestShapes[shape]->AnglesSRR[place.AngC].Rect;
  const std::vector<CellPath> nodes = NodeTurner(*job_.NestShapes[shape]).At(place.a);
  const bool withHoles = !job_.NestParams.PlaceInside_Enable && nodes.size() > 1;
  return !sheet.m.IsFree(
      FootprintOf(nodes, box, {}, {.fillEnclosed = withHoles, .cover = Cover::kShrunk}), place.x,
      place.y);
}

// From the search's coarse steps to the final cell.
void Placer::SettleShape(Layout& layout, const TurnedShape& turned, int shape) const {
  TNestPlacedShape& place = layout.Place[shape];
  const Grid& grid = layout.Sheets[place.sheetNo].m;
  const PlacedOutline outline{turned.PoseAt(place).outline, turned.Candidates()[place.AngC].Rect,
                              job_.NestShapes[shape]->CenterIsOnShape};
  Cell centre{place.x, place.y};
  RefinePlacement(grid, outline, job_.NestParams.Origin_point, centre);
  if (job_.rules.compactsDown && job_.NestParams.Align_Left_Percent <= 30)
    CompactDown(grid, outline, centre);
  place.x = centre.x;
  place.y = centre.y;
}

void Placer::CloseGaps(Layout& layout, int shape) const {
  TNestPlacedShape& place = layout.Place[shape];
  place.RealX = static_cast<float>(place.x);
  place.RealY = static_cast<float>(place.y);
  if (!job_.NestParams.ExactDistance()) return;
  using enum SlideDirection;
  const SlideDirection aside = job_.NestParams.Origin_point ? kLeft : kRight;
  if (job_.rules.slidesDownAgain) {
    SlideToZeroDistance(fine_, layout, shape, {kDown, aside, kDown});
  } else {
    SlideToZeroDistance(fine_, layout, shape, {kDown, aside});
  }
}

}  // namespace nesting
