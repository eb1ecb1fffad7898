#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdlib>

#include "nesting/raster/RasterCore.h"

namespace nesting {

namespace {

constexpr int kStep = Grid::kRowStep;  // from candidate to candidate, in both directions

// A bit for each of the next places along a line; it is set where the shape can't lie.
using Places = std::uint64_t;
constexpr Places kNoPlace = ~Places{0};
Places PlacesFrom(int count) {
  return count < kBitsAtOnce ? kNoPlace << std::max(count, 0) : kNoPlace << kBitsAtOnce;
}

// Tells for many places along a line whether an outline is free there; but for the outline's cells
// between two others, see HitsBetween. `PlaceOf` gives the place of an outline cell in the grid,
// seen from where a line begins.
template <class PlaceOf>
class OutlineProbe {
 public:
  static constexpr int kLines = 4;  // at once
  using Lines = std::array<const std::uint8_t*, kLines>;
  using Blocked = std::array<Places, kLines>;

  OutlineProbe(const Outline& outline, PlaceOf placeOf) : outline_(outline), placeOf_(placeOf) {
    const std::vector<Outline::Item>& items = outline.Items();
    std::size_t at = 0;
    for (BitPlace& probe : few_) {
      while (!items[at].IsFixed()) at = outline.Next(at);  // a node is fixed, so there is one
      probe = placeOf(items[at]);
      at = outline.Next(at);
    }
  }

  // Adds what a few cells from all along the outline meet: mostly that rules out every place. False
  // when none is left.
  bool LookRoughly(const Lines& lines, Blocked& blocked) const {
    Blocked found = blocked;
    for (const BitPlace probe : few_) {
      Places none = kNoPlace;
      for (int i = 0; i < kLines; ++i) none &= found[i] |= BitsFrom(lines[i], probe);
      if (none == kNoPlace) return false;
    }
    blocked = found;
    return true;
  }

  // Adds what the outline meets.
  Places Look(const std::uint8_t* line, Places blocked) {
    if (all_.empty()) AddAll();
    for (auto probe = all_.begin(); probe != all_.end() && blocked != kNoPlace; ++probe)
      blocked |= BitsFrom(line, *probe);
    return blocked;
  }

 private:
  void AddAll() {
    all_.reserve(few_.size() + outline_.Items().size());
    all_.assign(few_.begin(), few_.end());
    for (const Outline::Item& item : outline_.Items())
      if (item.IsFixed()) all_.push_back(placeOf_(item));
  }

  const Outline& outline_;
  PlaceOf placeOf_;
  std::array<BitPlace, 24> few_;
  std::vector<BitPlace> all_;  // made when it is needed
};

// Whether such a cell is occupied.
bool HitsBetween(const Grid& grid, const Outline& outline, int x, int y) {
  return std::any_of(outline.Between().begin(), outline.Between().end(),
                     [&](const Outline::Item& item) {
                       const Cell cell = item.At(x, y);
                       return grid.Occupied(cell.x, cell.y);
                     });
}

// For lines that run up a column, from search row to search row.
struct PlaceInColumn {
  const Grid& grid;
  int firstRow;
  BitPlace operator()(const Outline::Item& item) const {
    return grid.PlaceInColumn(item.x, firstRow + item.y);
  }
};
// For lines that run along a row.
struct PlaceInRow {
  const Grid& grid;
  int firstColumn;
  BitPlace operator()(const Outline::Item& item) const {
    return grid.PlaceInRow(firstColumn + item.x, item.y);
  }
};

// The search of one sheet. Each spot found leaves less room for the next.
class SpotSearch {
 public:
  SpotSearch(const Grid& grid, std::span<const Candidate> candidates, const SearchRule& rule)
      : grid_(grid), candidates_(candidates), rule_(rule), top_(grid.Height() - 1) {}

  void TryAngle(int angle);
  const std::optional<Spot>& Best() const { return best_; }

 private:
  using ColumnProbe = OutlineProbe<PlaceInColumn>;
  static constexpr int kColumns = ColumnProbe::kLines;

  void SetLimits();
  int StepsTo(int row) const { return std::max(0, row - firstRow_ + kStep - 1) / kStep; }
  bool IsFarther(int column) const { return best_ && column + box_.Right > bestRight_; }
  int TryColumns(int offset, ColumnProbe& probe);
  Places NotWorthwhile(int column, int step) const;
  bool MayPassOver(int column, int row) const;
  std::optional<int> Climb(int column) const;
  void Take(int column, int row);

  const Grid& grid_;
  std::span<const Candidate> candidates_;
  const SearchRule& rule_;
  int top_;  // of the best spot
  std::optional<Spot> best_;

  // For the present angle. Columns are counted from the origin side.
  int angle_ = 0;
  TNestRectInt box_;
  int firstColumn_ = 0;
  int lastOffset_ = 0;
  int firstRow_ = 0;
  int endRow_ = 0;         // from here on rows are no gain
  int fartherEndRow_ = 0;  // the same where the shape reaches further right than the best spot
  int bestRight_ = 0;
  int endStep_ = 0;
  int fartherEndStep_ = 0;
};

void SpotSearch::TryAngle(int angle) {
  angle_ = angle;
  box_ = candidates_[angle].Rect;
  const int left = 1 + std::abs(box_.Left), right = grid_.Width() - 1 - box_.Right;
  firstColumn_ = rule_.fromLeft ? left : right;
  lastOffset_ = right - left;
  firstRow_ = rule_.startRow + std::abs(box_.Bottom);
  SetLimits();
  if (firstRow_ >= endRow_ || candidates_[angle].outline.Items().empty()) return;
  ColumnProbe probe(candidates_[angle].outline, PlaceInColumn{grid_, firstRow_});
  for (int offset = 0; offset <= lastOffset_;) offset = TryColumns(offset, probe);
}

void SpotSearch::SetLimits() {
  endRow_ = fartherEndRow_ = top_ - box_.Top;
  if (best_) {
    const TNestRectInt& found = candidates_[best_->angle].Rect;
    const double gain = found.Top * (rule_.alignPercent + 100) / 100.0 + kStep;
    fartherEndRow_ = std::min(endRow_, static_cast<int>(std::floor(top_ - gain)) + 1);
    bestRight_ = best_->x + found.Right;
  }
  endStep_ = StepsTo(endRow_);
  fartherEndStep_ = StepsTo(fartherEndRow_);
}

// Tries the next columns and returns where to go on.
int SpotSearch::TryColumns(int offset, ColumnProbe& probe) {
  std::array<int, kColumns> column, next;
  int open = 0;  // only these columns count
  for (int i = 0; i < kColumns; ++i) {
    column[i] = firstColumn_ + (rule_.fromLeft ? offset : -offset);
    if (offset > lastOffset_) {
      column[i] = firstColumn_;
      continue;
    }
    // One by one near the far side, so that it is reached exactly.
    next[i] = offset += offset >= lastOffset_ - 2 * kStep ? 1 : kStep;
    ++open;
  }

  // The first column with a spot decides, so only those before it are looked at further up.
  std::optional<int> row;
  for (int step = 0; step < endStep_ && open > 0; step += kBitsAtOnce) {
    ColumnProbe::Lines lines;
    ColumnProbe::Blocked blocked;
    for (int i = 0; i < kColumns; ++i) {
      lines[i] = grid_.Column(column[i]) + step / 8;
      blocked[i] = i < open ? NotWorthwhile(column[i], step) : kNoPlace;
    }
    if (!probe.LookRoughly(lines, blocked)) continue;
    for (int i = 0; i < open; ++i) {
      blocked[i] = probe.Look(lines[i], blocked[i]);
      for (; open > i && blocked[i] != kNoPlace; blocked[i] |= blocked[i] + 1) {
        const int lowest = firstRow_ + (step + std::countr_one(blocked[i])) * kStep;
        if (HitsBetween(grid_, candidates_[angle_].outline, column[i], lowest)) continue;
        open = i;
        row = lowest;
      }
    }
  }
  if (!row) return offset;
  if (MayPassOver(column[open], *row)) row = Climb(column[open]);
  if (row) Take(column[open], *row);
  return next[open];
}

// The rows of a column, from number `step` on, in which a spot would be no gain.
Places SpotSearch::NotWorthwhile(int column, int step) const {
  const Places above = PlacesFrom(endStep_ - step);
  if (!IsFarther(column)) return above;
  if (!rule_.centreOnShape) return PlacesFrom(fartherEndStep_ - step);
  const Places centre =
      BitsFrom(grid_.Column(column) + step / 8, grid_.PlaceInColumn(0, firstRow_));
  return above | (PlacesFrom(fartherEndStep_ - step) & ~centre);
}

// The search has always climbed like this: where an outline cell hits something that goes on above,
// the rows up to its end are passed over. For a cell between two rows that is not quite right: a
// step further it may round the other way and miss. Jobs would nest differently without it.
std::optional<int> SpotSearch::Climb(int column) const {
  const PlacedOutline shape{candidates_[angle_].outline, box_};
  for (int row = firstRow_; row < endRow_; row += kStep) {
    const bool freeCentre = !(rule_.centreOnShape && grid_.Occupied(column, row));
    if (freeCentre && IsFarther(column) && row >= fartherEndRow_) continue;
    std::optional<Cell> hit = shape.FirstHit(grid_, column, row);
    if (!hit) return row;
    for (; hit->y < endRow_ && grid_.Occupied(hit->x, hit->y + kStep); hit->y += kStep)
      row += kStep;
  }
  return std::nullopt;
}

// Whether Climb might not come by this free spot.
bool SpotSearch::MayPassOver(int column, int row) const {
  if (row == firstRow_) return false;
  for (const Outline::Item& item : candidates_[angle_].outline.Between()) {
    if (!item.betweenRows) continue;
    const int lower = row + item.y, other = lower + (lower % 2 == 0 ? 1 : 0);
    if (grid_.Occupied(column + item.x, other) && grid_.Occupied(column + item.x, other - kStep))
      return true;
  }
  return false;
}

void SpotSearch::Take(int column, int row) {
  const int bottom = row + box_.Bottom;
  best_ = {column, row, angle_, best_ ? std::min(best_->lowest, bottom) : bottom};
  top_ = row + box_.Top;
  SetLimits();
}

// The first free cell on the way to the present centre; the centre itself when there is none. What
// was hit and goes on is passed over, as in SpotSearch::Climb.
Cell FirstFree(const Grid& grid, const PlacedOutline& shape, Cell from, Cell centre, Cell step) {
  const auto ahead = [&](Cell cell) {
    return (centre.x - cell.x) * step.x + (centre.y - cell.y) * step.y > 0;
  };
  const auto advance = [&](Cell& cell) { cell = {cell.x + step.x, cell.y + step.y}; };
  for (; ahead(from); advance(from)) {
    std::optional<Cell> hit = shape.FirstHit(grid, from.x, from.y);
    if (!hit) return from;
    for (; ahead(*hit) && grid.Occupied(hit->x + step.x, hit->y + step.y); advance(*hit))
      advance(from);
  }
  return centre;
}

// Finds free places in rows, between two columns.
class RowSearch {
 public:
  RowSearch(const Grid& grid, const PlacedOutline& shape, int first, int last)
      : grid_(grid),
        shape_(shape),
        first_(first),
        last_(last),
        probe_(shape.outline, PlaceInRow{grid, first}) {}

  // The nearest to the middle; the left one of two.
  std::optional<int> Nearest(int middle, int y);

 private:
  std::optional<int> Next(int from, int end, int step, int y);
  void LookAtLine(int number, int y);

  const Grid& grid_;
  const PlacedOutline& shape_;
  int first_;
  int last_;
  OutlineProbe<PlaceInRow> probe_;

  // Of the places in one part of a row.
  int line_ = -1;
  int row_ = -1;
  Places blocked_ = 0;
};

std::optional<int> RowSearch::Nearest(int middle, int y) {
  const std::optional<int> left = Next(std::min(middle, last_), first_, -1, y);
  const int nearer = left ? 2 * middle - *left - 1 : last_;
  const std::optional<int> right =
      Next(std::max(middle + 1, first_), std::min(last_, nearer), 1, y);
  return right ? right : left;
}

// The first free place on the way to `end`.
std::optional<int> RowSearch::Next(int from, int end, int step, int y) {
  for (int x = from; (end - x) * step >= 0; x += step) {
    const int line = (x - first_) / kBitsAtOnce, number = (x - first_) % kBitsAtOnce;
    LookAtLine(line, y);
    if (blocked_ == kNoPlace) {
      x += step > 0 ? kBitsAtOnce - 1 - number : -number;
    } else if (!(blocked_ >> number & 1) && !HitsBetween(grid_, shape_.outline, x, y)) {
      return x;
    }
  }
  return std::nullopt;
}

void RowSearch::LookAtLine(int line, int y) {
  if (line == line_ && y == row_) return;
  line_ = line;
  row_ = y;
  const std::uint8_t* bits = grid_.Row(y) + line * (kBitsAtOnce / 8);
  blocked_ = PlacesFrom(last_ + 1 - first_ - line * kBitsAtOnce);
  if (shape_.centreOnShape) blocked_ |= BitsFrom(bits, grid_.PlaceInRow(first_, 0));
  blocked_ = probe_.Look(bits, blocked_);
}

}  // namespace

std::optional<Spot> FindLowestSpot(const Grid& grid, std::span<const Candidate> candidates,
                                   const SearchRule& rule) {
  SpotSearch search(grid, candidates, rule);
  const int count = static_cast<int>(candidates.size());
  for (int angle = 0, last = -1; angle < count; ++angle) {
    if (rule.angleLimit < count) {
      const int sample = static_cast<int>(static_cast<double>(angle) / count * rule.angleLimit);
      if (sample == last) continue;
      last = sample;
    }
    if (!(rule.without >> angle & 1)) search.TryAngle(angle);
  }
  return search.Best();
}

std::optional<Cell> PlacedOutline::FirstHit(const Grid& grid, int x, int y) const {
  if (centreOnShape && grid.Occupied(x, y)) return Cell{x, y};
  const Outline::Item* item = outline.FirstHit(grid, x, y);
  return item ? std::optional(item->At(x, y)) : std::nullopt;
}

void RefinePlacement(const Grid& grid, const PlacedOutline& shape, bool fromLeft, Cell& centre) {
  const auto sink = [&] {
    const int lowest = std::max(1 + std::abs(shape.Rect.Bottom), centre.y - kStep);
    centre = FirstFree(grid, shape, {centre.x, lowest}, centre, {0, 1});
  };
  sink();
  if (fromLeft) {
    const int first = std::max(1 + std::abs(shape.Rect.Left), centre.x - kStep);
    centre = FirstFree(grid, shape, {first, centre.y}, centre, {1, 0});
  } else {
    const int last = std::min(grid.Width() - 1 - shape.Rect.Right, centre.x + kStep);
    centre = FirstFree(grid, shape, {last, centre.y}, centre, {-1, 0});
  }
  sink();
}

void CompactDown(const Grid& grid, const PlacedOutline& shape, Cell& centre) {
  const int width = shape.Rect.Width();
  const int left = std::max(1 + std::abs(shape.Rect.Left), centre.x - width);
  const int right = std::min(grid.Width() - 1 - shape.Rect.Right, centre.x + width);
  const int bottom =
      std::max({1 + std::abs(shape.Rect.Bottom), centre.y - shape.Rect.Height(), centre.y - width});
  if (left + 1 >= right) return;
  RowSearch search(grid, shape, left + 1, right - 1);
  // On the way any free place will do, and there mostly is one below that of the row above.
  std::optional<int> x = centre.x;
  int y = centre.y - 2;
  for (; y > bottom; --y) {
    const std::optional<int> below = search.Nearest(*x, y - 1);
    if (!below) break;
    x = below;
  }
  if (y == centre.y - 2) return;
  x = search.Nearest(centre.x, y);
  if (centre.y - y > 1.5 * std::abs(centre.x - *x)) centre = {*x, y};
}

}  // namespace nesting
