#include "nesting/current/DropPlacement.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/Rounding.h"
#include "nesting/raster/Polygons.h"
#include "nesting/raster/Sheets.h"

namespace nesting {

namespace {

// Cells on ever wider rings around the one asked for.
constexpr int kRings = 6;
std::vector<Cell> Ring(int number, Cell centre) {
  constexpr double kWidening[kRings] = {0, 1, 2, 3, 5, 7};
  const int count = static_cast<int>(2 * std::numbers::pi * number) + 1;
  std::vector<Cell> cells;
  for (int i = 1; i <= count; ++i) {
    const double angle = 2 * std::numbers::pi * i / count, radius = number * kWidening[number];
    cells.push_back({static_cast<int>(Round(centre.x + radius * std::cos(angle))),
                     static_cast<int>(Round(centre.y + radius * std::sin(angle)))});
  }
  return cells;
}

// The shape at one angle.
struct DroppedShape {
  TNestRectInt box;
  Outline outline;
  Footprint inside;

  bool FitsAt(const Grid& grid, Cell centre) const {
    return centre.x + std::min(0, box.Left) >= 1 && centre.y + std::min(0, box.Bottom) >= 1 &&
           centre.x + std::max(0, box.Right) < grid.Width() &&
           centre.y + std::max(0, box.Top) < grid.Height() &&
           !outline.FirstHit(grid, centre.x, centre.y) && grid.IsFree(inside, centre.x, centre.y);
  }
};

DroppedShape ShapeAt(const NodeTurner& shape, const TNestAngleOneRect& angle) {
  const std::vector<CellPath> nodes = shape.At(angle.Value);
  return {angle.Rect, Outline(nodes),
          FootprintOf(nodes, angle.Rect, {}, {.cover = Cover::kShrunk})};
}

}  // namespace

DropResult DropShapeAt(const NestingJob& job, Layout& layout, int index, int sheet, int x, int y) {
  TNestPlacedShape& place = layout.Place[index];
  place.placed = place.placedManually = false;
  const TBlockSingle& target = layout.Sheets[sheet];
  if (!target.EnableToPlace) return {};
  if (target.m.IsEmpty()) RebuildSheet(job, layout, sheet, index);
  const Cell wanted{std::clamp(x, 0, target.NP.Media_W - 1),
                    std::clamp(y, 0, target.NP.Media_H - 1)};
  const TNShape& shape = *job.NestShapes[index];
  const NodeTurner turner(shape);
  DropResult result;
  int rings = kRings;  // only nearer places are of use than the one found
  for (int angle = 0; angle < static_cast<int>(shape.AnglesSRR.size()) && rings > 0; ++angle) {
    const DroppedShape turned = ShapeAt(turner, shape.AnglesSRR[angle]);
    for (int ring = 0; ring < rings; ++ring) {
      for (const Cell centre : Ring(ring, wanted)) {
        if (!turned.FitsAt(target.m, centre)) continue;
        place = {.x = centre.x,
                 .y = centre.y,
                 .a = static_cast<float>(shape.AnglesSRR[angle].Value),
                 .AngC = angle,
                 .placed = true,
                 .placedManually = true,
                 .placedDistance = job.NestParams.Distance,
                 .sheetNo = sheet,
                 .RealX = static_cast<float>(centre.x),
                 .RealY = static_cast<float>(centre.y)};
        result = {true, std::hypot(centre.x - wanted.x, centre.y - wanted.y)};
        rings = ring;
      }
    }
  }
  return result;
}

}  // namespace nesting
