#include "nesting/raster/Placer.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "base/Parallel.h"
#include "nesting/raster/Polygons.h"
#include "nesting/raster/Sheets.h"

namespace nesting {

Placer::Placer(const NestingJob& job)
    : job_(job),
      looksLike_(job.NestShapes.size(), -1),
      candidates_(job.NestShapes.size()),
      poses_(job.NestShapes),
      fine_(job) {
  ForAll(static_cast<int>(job.NestShapes.size()), [&](int i) {
    const TNShape& shape = *job.NestShapes[i];
    const NodeTurner turner(shape);
    for (const TNestAngleOneRect& angle : shape.AnglesSRR)
      candidates_[i].push_back({angle.Value, angle.Rect, Outline(turner.At(angle.Value))});
  });
}

const Placer::Pose& Placer::PoseOf(int index, int angle) const {
  return poses_.Get(index, angle, [&] {
    const TNShape& shape = *job_.NestShapes[index];
    const double turn = static_cast<float>(shape.AnglesSRR[angle].Value);
    const std::vector<CellPath> nodes = NodeTurner(shape).At(turn);
    const FootprintRule rule{
        .distance = job_.NestParams.Distance,
        .fillEnclosed = !job_.NestParams.PlaceInside_Enable && nodes.size() > 1};
    return Pose{Outline(nodes),
                FootprintOf(nodes, shape.AnglesSRR[angle].Rect, TurnedEdges(shape, nodes), rule)};
  });
}

void Placer::LinkTwins(const Layout& layout, const std::vector<int>& order) {
  const auto alike = [](double a, double b) { return std::abs(1 - (a + 1) / (b + 1)) < 0.1; };
  for (std::size_t i = 1; i < order.size(); ++i) {
    if (layout.Place[order[i]].placedManually) continue;
    const TNShape& shape = *job_.NestShapes[order[i]];
    const auto twin = std::find_if(order.begin(), order.begin() + i, [&](int earlier) {
      const TNShape& other = *job_.NestShapes[earlier];
      return !layout.Place[earlier].placedManually && alike(shape.Width, other.Width) &&
             alike(shape.Height, other.Height) && alike(shape.Area, other.Area);
    });
    if (twin != order.begin() + i) looksLike_[order[i]] = *twin;
  }
}

Placer::Start Placer::TwinStart(const Layout& layout, int shape) const {
  Start start;
  if (looksLike_[shape] < 0) return start;
  for (int i = 0; i < static_cast<int>(layout.Place.size()); ++i) {
    const TNestPlacedShape& place = layout.Place[i];
    if (i == shape || !place.placed || looksLike_[i] != looksLike_[shape] ||
        place.sheetNo < start.sheet)
      continue;
    if (place.sheetNo > start.sheet) {
      start = {place.sheetNo, place.VeryMinY};
    } else {
      start.row = std::max(start.row, place.VeryMinY - RoundCell(job_.NestShapes[i]->MaxSize()));
    }
  }
  return start;
}

// No, when the shape is too large at any angle, or has just found no place on a sheet as empty as
// the new one would be.
bool Placer::MayOpenSheet(const Layout& layout, int shape) const {
  const TNestParameters& own = job_.NestParams;
  const auto fits = [&](const Candidate& candidate) {
    return candidate.Rect.Width() <= own.Media_W - 2 && candidate.Rect.Height() < own.Media_H - 2;
  };
  if (std::none_of(candidates_[shape].begin(), candidates_[shape].end(), fits)) return false;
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
  const Start start = TwinStart(layout, shape);
  const int last = static_cast<int>(layout.Sheets.size());
  for (int sheet = start.sheet; sheet <= last && !place.placed; ++sheet) {
    if (sheet == last) {
      if (!MayOpenSheet(layout, shape)) return false;
      CreateSheet(job_, job_.NestParams, layout);
    }
    if (!layout.Sheets[sheet].EnableToPlace) continue;
    PlaceOnSheet(layout, shape, sheet,
                 {.angleLimit = angleLimit,
                  .startRow = sheet == start.sheet ? start.row : 1,
                  .fromLeft = job_.NestParams.Origin_point,
                  .alignPercent = std::max(0, job_.NestParams.Align_Left_Percent),
                  .centreOnShape = job_.NestShapes[shape]->CenterIsOnShape});
  }
  if (!place.placed) return false;
  cost = std::max(cost, place.sheetNo * job_.NestParams.Media_H + job_.TopOf(shape, place));
  return true;
}

void Placer::PlaceOnSheet(Layout& layout, int shape, int sheet, SearchRule rule) const {
  TNestPlacedShape& place = layout.Place[shape];
  const Grid& grid = layout.Sheets[sheet].m;
  while (const std::optional<Spot> spot = FindLowestSpot(grid, candidates_[shape], rule)) {
    place.x = spot->x;
    place.y = spot->y;
    place.AngC = spot->angle;
    place.a = static_cast<float>(candidates_[shape][spot->angle].Value);
    place.placedDistance = job_.NestParams.Distance;
    place.sheetNo = sheet;
    place.VeryMinY = spot->lowest;
    SettleShape(layout, shape);
    place.placed = !LiesAroundAnother(layout, shape);
    if (place.placed) return CloseGaps(layout, shape);
    rule.without |= std::uint64_t{1} << spot->angle;
  }
}

// Its outline is free then, too.
bool Placer::LiesAroundAnother(const Layout& layout, int shape) const {
  const TNestPlacedShape& place = layout.Place[shape];
  const TNestRectInt& box = candidates_[shape][place.AngC].Rect;
  const auto isInBox = [&](int other) {
    const TNestPlacedShape& there = layout.Place[other];
    if (other == shape || !there.placed || there.sheetNo != place.sheetNo) return false;
    const TNestRectInt& inner = candidates_[other][there.AngC].Rect;
    const int dx = there.x - place.x, dy = there.y - place.y;
    return box.Left < dx + inner.Left && dx + inner.Right < box.Right &&
           box.Bottom < dy + inner.Bottom && dy + inner.Top < box.Top;
  };
  bool mayLieAround = false;
  for (int i = 0; i < static_cast<int>(layout.Place.size()); ++i) mayLieAround |= isInBox(i);
  if (!mayLieAround) return false;
  const std::vector<CellPath> nodes = NodeTurner(*job_.NestShapes[shape]).At(place.a);
  const bool withHoles = !job_.NestParams.PlaceInside_Enable && nodes.size() > 1;
  return !layout.Sheets[place.sheetNo].m.IsFree(
      FootprintOf(nodes, box, {}, {.fillEnclosed = withHoles, .shrink = true}), place.x, place.y);
}

void Placer::CommitShape(Layout& layout, int shape) const {
  const TNestPlacedShape& place = layout.Place[shape];
  layout.Sheets[place.sheetNo].m.Occupy(PoseOf(shape, place.AngC).footprint, place.x, place.y);
}

// From the search's coarse steps to the final cell.
void Placer::SettleShape(Layout& layout, int shape) const {
  TNestPlacedShape& place = layout.Place[shape];
  const Grid& grid = layout.Sheets[place.sheetNo].m;
  const PlacedOutline outline{PoseOf(shape, place.AngC).outline,
                              candidates_[shape][place.AngC].Rect,
                              job_.NestShapes[shape]->CenterIsOnShape};
  Cell centre{place.x, place.y};
  RefinePlacement(grid, outline, job_.NestParams.Origin_point, centre);
  if (job_.NestParams.Align_Left_Percent <= 30) CompactDown(grid, outline, centre);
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
  SlideToZeroDistance(fine_, layout, shape, {kDown, aside, kDown});
}

}  // namespace nesting
