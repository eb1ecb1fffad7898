/*
 * Finds a free place for a shape near a wanted cell by trying centres on rings around it, for one
 * turning angle after another. DropShapeAt takes the shape off its sheet, has an empty grid built
 * and hands over to DropSearch::Near. A centre must pass three tests there: the box lies within
 * the sheet, the outline meets no occupied cell, and no other shape lies inside the outline.
 * Successes go straight into the layout, where a later one replaces them. Only the last one is
 * checked for occupied cells inside the outline, and this can still undo the placing.
 */
#include "nesting/DropPlacement.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/Rounding.h"
#include "nesting/Polygons.h"
#include "nesting/Sheets.h"

namespace {

// Cells on ever wider rings around the one asked for.
constexpr int kRings = 6;
// The radius is the number times its widening, which gives 0, 1, 4, 9, 20 and 35 cells. Ring 0 is
// just the centre itself, and ring 5 has 32 cells. The number has to be below kRings.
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

TRectDbl Moved(const TNestRectInt& box, Cell centre) {
  return {1.0 * centre.x + box.Left, 1.0 * centre.y + box.Top, 1.0 * centre.x + box.Right,
          1.0 * centre.y + box.Bottom};
}

// One search for one shape. It writes to the layout while it is still looking, so the shape's own
// entry has to be left out when others are compared with it.
class DropSearch {
 public:
  DropSearch(const NestingJob& job, const TZelkShapes& selection, Layout& layout, int shape,
             int sheet)
      : job_(job), selection_(selection), layout_(layout), index_(shape), sheet_(sheet) {}

  DropResult Near(Cell wanted);

 private:
  bool IsInside(const TNestRectInt& box, Cell centre) const;
  bool KeepsOthersOutside(const TNestAngleOneRect& angle, Cell centre) const;
  bool CoversNothing() const;
  void Place(int angle, Cell centre, bool again);

  const TNShape& Shape() const { return *job_.NestShapes[index_]; }
  const Grid& Cells() const { return layout_.Sheets[sheet_].m; }

  const NestingJob& job_;
  const TZelkShapes& selection_;
  Layout& layout_;
  // The same number finds the shape in the job, in the selection and among the places of the
  // layout.
  int index_;
  int sheet_;
};

DropResult DropSearch::Near(Cell wanted) {
  DropResult result;
  // Shared by all the angles: after a success on ring 3, later angles only try rings 0 to 2, and
  // after one on ring 0 they try none.
  int rings = kRings;
  for (std::size_t i = 0; i < Shape().AnglesSRR.size(); ++i) {
    const TNestAngleOneRect& angle = Shape().AnglesSRR[i];
    const Outline outline(TurnedNodes(Shape(), angle.Value));
    bool hasHit = false;
    // Kept from one centre to the next, because the same part of the outline often hits again. It
    // starts anew for each angle, as the outline is then another one.
    Cell hit;  // from the centre
    for (int ring = 0; ring < rings; ++ring) {
      for (const Cell centre : Ring(ring, wanted)) {
        if (!IsInside(angle.Rect, centre)) continue;
        // A quick refusal by one cell. If that cell is free here, the whole outline is still
        // tested below.
        if (hasHit && Cells().Occupied(centre.x + hit.x, centre.y + hit.y)) continue;
        const Outline::Item* item = outline.FirstHit(Cells(), centre.x, centre.y);
        hasHit = item != nullptr;
        if (hasHit) {
          const Cell cell = item->At(centre.x, centre.y);
          hit = {cell.x - centre.x, cell.y - centre.y};
          continue;
        }
        if (!KeepsOthersOutside(angle, centre)) continue;
        // Further free centres on this ring overwrite the place, so the last of them counts.
        Place(static_cast<int>(i), centre, result.Found);
        result = {true, std::hypot(centre.x - wanted.x, centre.y - wanted.y)};
        rings = ring;  // the rest of this ring, then only nearer ones
      }
    }
  }
  if (!result.Found || CoversNothing()) return result;
  layout_.Place[index_].placed = layout_.Place[index_].placedManually = false;
  return {};
}

bool DropSearch::IsInside(const TNestRectInt& box, Cell centre) const {
  // Row and column 0 are not used: on a grid 100 cells wide, the centre and the box have to keep
  // within 1 to 99.
  const int right = Cells().Width() - 1, top = Cells().Height() - 1;
  return centre.x >= 1 && centre.x <= right && centre.y >= 1 && centre.y <= top &&
         centre.x + box.Left >= 1 && centre.x + box.Right <= right && centre.y + box.Bottom >= 1 &&
         centre.y + box.Top <= top;
}

// The outline may be free and yet lie round another shape.
bool DropSearch::KeepsOthersOutside(const TNestAngleOneRect& angle, Cell centre) const {
  const TZelkOneShape& shape = selection_.Shape[index_];
  const TRectDbl box = Moved(angle.Rect, centre);
  for (int i = 0; i < static_cast<int>(layout_.Place.size()); ++i) {
    const TNestPlacedShape& place = layout_.Place[i];
    if (i == index_ || !place.placed || place.sheetNo != sheet_) continue;
    const TNShape& other = *job_.NestShapes[i];
    if (!RectsOverlap(box, Moved(other.AnglesSRR[place.AngC].Rect, {place.x, place.y}))) continue;
    // One point of a path is enough. The outline has already been found free, so a path of another
    // shape lies either wholly inside it or wholly outside.
    for (const CellPath& path : TurnedNodes(other, place.a)) {
      const TNodeSimple start{1.0 * place.x + path.nodes[0].x - centre.x,
                              1.0 * place.y + path.nodes[0].y - centre.y};
      // Turns the point back by the angle of the placing and by the optimal angle, so that it can
      // be compared with the curve as it was drawn.
      const TNodeSimple inDrawing =
          RotatePoint({0, 0}, start, -(angle.Value + Shape().OptimalAngle));
      if (shape.Curve.IsPointInsideCurve(shape.OriginalPointerPosition + inDrawing)) return false;
    }
  }
  return true;
}

bool DropSearch::CoversNothing() const {
  const TNestPlacedShape& place = layout_.Place[index_];
  // Reads the angle and the centre from the layout, so Place must have run before.
  const Footprint inside = InsideOf(TurnedNodes(Shape(), Shape().AnglesSRR[place.AngC].Value));
  for (const Footprint::Run& run : inside.columns)
    for (int y = run.from; y <= run.to; ++y)
      if (Cells().Occupied(place.x + run.line, place.y + y)) return false;
  return true;
}

void DropSearch::Place(int angle, Cell centre, bool again) {
  const TNestAngleOneRect& item = Shape().AnglesSRR[angle];
  TNestPlacedShape& place = layout_.Place[index_];
  const int bottom = centre.y + item.Rect.Bottom;
  // VeryMinY keeps the lowest bottom edge of the places tried in this search: 12, 9 and 11 leave
  // 9. The first time it starts afresh, as the old value belongs to an earlier placing. The new
  // value is worked out before the entry is overwritten.
  place = {.x = centre.x,
           .y = centre.y,
           .a = static_cast<float>(item.Value),
           .AngC = angle,
           .placed = true,
           .placedManually = true,
           .placedDistance = layout_.Sheets[sheet_].NP.Distance,
           .sheetNo = sheet_,
           .VeryMinY = again ? std::min(place.VeryMinY, bottom) : bottom,
           .RealX = static_cast<float>(centre.x),
           .RealY = static_cast<float>(centre.y)};
}

}  // namespace

DropResult DropShapeAt(const NestingJob& job, const TZelkShapes& selection, Layout& layout,
                       int shape, int sheet, int x, int y) {
  // This comes first, so that the shape is on no sheet when the search is refused or finds
  // nothing.
  layout.Place[shape].placed = layout.Place[shape].placedManually = false;
  const TBlockSingle& target = layout.Sheets[sheet];
  if (!target.EnableToPlace) return {};
  if (target.m.IsEmpty()) RebuildSheet(job, layout, sheet, shape);
  return DropSearch(job, selection, layout, shape, sheet)
      .Near({std::clamp(x, 0, target.NP.Media_W - 1), std::clamp(y, 0, target.NP.Media_H - 1)});
}
