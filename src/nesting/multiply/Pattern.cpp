#include "nesting/multiply/Pattern.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <numbers>

#include "base/Rounding.h"
#include "base/Watch.h"
#include "nesting/multiply/Clearance.h"
#include "nesting/raster/ExactSlide.h"
#include "nesting/raster/Polygons.h"
#include "nesting/raster/Preparation.h"
#include "nesting/raster/Sheets.h"

namespace nesting {

namespace {

// Three copies make the bottom row. The other two are such rows as a whole: one may be shifted, and
// the last one lies straight above the bottom row.
enum Role { kFirst, kSecond, kThird, kOddRow, kEvenRow };
constexpr int kRoles = 5;

int Cells(double length) { return static_cast<int>(Trunc(length, 1e-6)); }

// How many steps fit into what one copy leaves of a side of the block.
double RoomBeside(double side, double copy) { return std::max(1, Cells(side - copy)); }
double Steps(double room, double step) { return std::floor(room / step); }

TNestParameters ScratchParameters(const Motif& motif, double distance, bool fixAngle) {
  TNestParameters parameters;
  parameters.Media_W = Cells(motif.width + 1) * 5;
  parameters.Media_H = Cells(motif.height + 1) * 5;
  parameters.DistanceD = distance;
  parameters.DistanceTolToProcess = 0.999999;
  parameters.Distance = Cells(std::max(1.0, distance)) + (parameters.ExactDistance() ? 1 : 0);
  parameters.Rotate = fixAngle ? kNoTurn : kHalfTurns;
  return parameters;
}

// What stands in the way of a shape mostly does so at the next place too. For the long outline of a
// whole text this rules places out many times sooner than a look at its cells from the first on.
class RoomInRow {
 public:
  RoomInRow(const Outline& outline, const Grid& grid) : items_(outline.Items()), grid_(grid) {}

  bool Any(int first, int last, int y) {
    for (int x = first; x <= last; ++x) {
      if (!IsHit(x, y)) return true;
    }
    return false;
  }

 private:
  bool IsHit(int x, int y) {
    for (std::size_t i = 0; i < items_.size(); ++i) {
      const Cell cell = items_[last_].At(x, y);
      if (grid_.Occupied(cell.x, cell.y)) return true;
      last_ = last_ + 1 < items_.size() ? last_ + 1 : 0;
    }
    return false;
  }

  const std::vector<Outline::Item>& items_;
  const Grid& grid_;
  std::size_t last_ = 0;  // the item that was hit
};

class ScratchSheet {
 public:
  ScratchSheet(const Motif& motif, const MultiplyBlock& block, const ComplexMultiply& options)
      : motif_(motif), block_(block), rowShift_(options.rowShift) {
    job_.NestParams = ScratchParameters(motif, block.distance, options.fixAngle);
    job_.ShapeOptions.resize(kRoles);
    job_.NestShapes.assign(kRoles, Prepared(motif.shape));
    layout_.Place.resize(kRoles);
    CreateSheet(job_, job_.NestParams, layout_);
  }

  Pattern Search(Progress& progress, BarStretch stretch) {
    std::optional<FineOutlines> outlines;
    for (int copy = 0; copy < kRoles && progress.Step(stretch.At(1.0 * copy / kRoles)); ++copy) {
      if (copy == kOddRow) {
        job_.NestShapes[kOddRow] = job_.NestShapes[kEvenRow] = Prepared(Row());
        outlines.reset();
      }
      if (copy < kOddRow)
        PlaceInRow(copy);
      else if (copy == kOddRow)
        PlaceOddRow();
      else if (const auto cell = Lowest(copy, 0, 0))
        Put(copy, *cell, 0);
      if (!layout_.Place[copy].placed) continue;
      if (job_.NestParams.ExactDistance()) {
        if (!outlines) outlines.emplace(job_);
        SlideToZeroDistance(*outlines, layout_, copy,
                            {SlideDirection::kDown, SlideDirection::kLeft});
      }
      if (copy < kEvenRow) RasterizeShape(job_, layout_, copy);
    }
    return Found();
  }

 private:
  std::shared_ptr<const TNShape> Prepared(const TZelkOneShape& shape) const {
    return std::make_shared<TNShape>(PrepareShape(shape, job_.NestParams, {}, ColorSource::kAuto));
  }

  // Where a copy has found no place, the step is that of the boxes.
  Pattern Found() const {
    const std::vector<TNestPlacedShape>& at = layout_.Place;
    const auto step = [&](int from, int to, float TNestPlacedShape::*axis, double otherwise) {
      if (!at[from].placed || !at[to].placed) return otherwise;
      return std::max(0.0, 1.0 * at[to].*axis - at[from].*axis);
    };
    const auto x = &TNestPlacedShape::RealX, y = &TNestPlacedShape::RealY;
    const int distance = job_.NestParams.Distance;
    return {.dxOdd = step(kFirst, kSecond, x, motif_.width + distance),
            .dxEven = step(kSecond, kThird, x, motif_.width + distance),
            .dyOdd = step(kFirst, kOddRow, y, motif_.height + distance),
            .dyEven = step(kOddRow, kEvenRow, y, motif_.height + distance),
            .rowShift = step(kFirst, kOddRow, x, 0),
            .turnSecond = at[kSecond].AngC > 0};
  }

  TZelkOneShape Row() const {
    const Pattern pattern = Found();
    TZelkOneShape row = motif_.shape, second = row, third = row;
    if (pattern.turnSecond) second.Rotate(row.OriginalPointerPosition, std::numbers::pi);
    second.Move(pattern.dxOdd, 0);
    third.Move(pattern.dxOdd + pattern.dxEven, 0);
    for (const TZelkOneShape* copy : {&third, &second})
      for (const TZelkOnePath& path : copy->Curve.Path) row.AddPath(path);
    return row;
  }

  // The first free cell, row by row. The shape is moved by up to `shift` from the left edge, and
  // lies between `fromRow` and `toRow`, as far as the sheet allows.
  std::optional<Cell> Lowest(int copy, int angle, int shift, int fromRow = 0,
                             int toRow = INT_MAX) const {
    const TNShape& shape = *job_.NestShapes[copy];
    const Outline outline(NodeTurner(shape).At(shape.AnglesSRR[angle].Value));
    if (outline.Items().empty()) return std::nullopt;
    const TNestRectInt& box = shape.AnglesSRR[angle].Rect;
    const PlacedOutline placed{outline, box, shape.CenterIsOnShape};
    const Grid& grid = layout_.Sheets[0].m;
    const int first = 1 - box.Left, last = std::min(first + shift, grid.Width() - box.Right);
    toRow = std::min(toRow, grid.Height() - box.Top - 1);
    RoomInRow room(outline, grid);
    for (int y = std::max(fromRow, 1 - box.Bottom); y <= toRow; ++y) {
      GoOn();
      if (!room.Any(first, last, y)) continue;
      for (int x = first; x <= last; ++x) {
        std::optional<Cell> hit = placed.FirstHit(grid, x, y);
        if (!hit) return Cell{x, y};
        for (; hit->x < last && grid.Occupied(hit->x + 1, hit->y); ++hit->x) ++x;
      }
    }
    return std::nullopt;
  }

  void Put(int copy, Cell cell, int angle) {
    const TNestParameters& sheet = job_.NestParams;
    layout_.Place[copy] = {
        .x = cell.x,
        .y = cell.y,
        .a = job_.NestShapes[copy]->AnglesSRR[angle].Value,
        .AngC = angle,
        .placed = true,
        .placedDistance = std::min(sheet.Distance, sheet.Media_W + sheet.Media_H),  // covers all
        .RealX = static_cast<float>(cell.x),
        .RealY = static_cast<float>(cell.y)};
  }

  // Only the second copy may be turned, and only when that brings it further left.
  void PlaceInRow(int copy) {
    const std::vector<TNestAngleOneRect>& angles = job_.NestShapes[copy]->AnglesSRR;
    const TNestPlacedShape& place = layout_.Place[copy];
    for (int angle = 0; angle < (copy == kSecond ? std::ssize(angles) : 1); ++angle) {
      const int row = 1 - angles[angle].Rect.Bottom;
      const auto cell = Lowest(copy, angle, job_.NestParams.Media_W, row, row);
      if (cell && (!place.placed || cell->x < place.x)) Put(copy, *cell, angle);
    }
  }

  void PlaceOddRow() {
    auto cell = Lowest(kOddRow, 0, rowShift_ == RowShift::kNo ? 0 : Cells(motif_.width) / 2);
    if (cell && rowShift_ == RowShift::kAuto) {
      const auto straight = Lowest(kOddRow, 0, 0, cell->y + 1);
      if (!straight || !HoldsMore(*cell, *straight)) cell = straight;
    }
    if (!cell) return;
    // Rows that do not reach into each other are stacked plainly.
    constexpr int kPlainGap = 2;
    const TNestPlacedShape& first = layout_.Place[kFirst];
    const int plain =
        first.y + job_.NestShapes[kOddRow]->AnglesSRR[0].Rect.Height() + job_.NestParams.Distance;
    Put(kOddRow, std::abs(cell->y - plain) < kPlainGap ? Cell{first.x, plain + kPlainGap} : *cell,
        0);
  }

  // Whether the block holds more copies with shifted rows than with straight ones.
  bool HoldsMore(Cell shifted, Cell straight) const {
    const Pattern row = Found();
    const TNestPlacedShape& first = layout_.Place[kFirst];
    const double room = RoomBeside(block_.width, motif_.width);
    const double period = std::max(1.0, row.dxOdd + row.dxEven), pairs = Steps(room, period);
    const auto copies = [&](double shift, int y) {
      const double rows =
          Steps(RoomBeside(block_.height, motif_.height), std::max(1.0f, y - first.RealY)) + 1;
      return rows * (2 * pairs + 1 + (room - pairs * period - shift > row.dxOdd ? 1 : 0));
    };
    return copies(0, straight.y) < copies(straight.x - first.RealX, shifted.y);
  }

  const Motif& motif_;
  const MultiplyBlock& block_;
  RowShift rowShift_;
  NestingJob job_;
  Layout layout_;
};

}  // namespace

Pattern FindPattern(Motif motif, const MultiplyBlock& block, const ComplexMultiply& options,
                    Progress& progress, BarStretch stretch) {
  const bool exact = ScratchParameters(motif, block.distance, options.fixAngle).ExactDistance();
  const auto search = [&](double from, double to) {
    const Pattern found =
        ScratchSheet(motif, block, options).Search(progress, {stretch.At(from), stretch.At(to)});
    return progress.Stopped() ? found : WithClearance(found, motif, block.distance, exact);
  };
  if (options.fixAngle || options.rowShift != RowShift::kAuto) return search(0, 1);

  const Pattern upright = search(0, 0.5);
  motif.shape.Rotate(motif.shape.OriginalPointerPosition, std::numbers::pi);
  Pattern turned = search(0.5, 1);
  turned.SecondPassChosen = true;
  const auto count = [&](const Pattern& pattern) {
    return (2 * Steps(RoomBeside(block.width, motif.width), pattern.dxOdd + pattern.dxEven) + 1) *
           (2 * Steps(RoomBeside(block.height, motif.height), pattern.dyOdd + pattern.dyEven) + 1);
  };
  return count(upright) > count(turned) ? upright : turned;
}

}  // namespace nesting
