#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdlib>
#include <numeric>

#include "nesting/RasterCore.h"

namespace {

constexpr int kStep = Grid::kRowStep;  // from candidate to candidate, in both directions

// A bit for each of the next places along a line; it is set where the shape can't lie.
using Places = std::uint64_t;
constexpr Places kNoPlace = ~Places{0};
Places PlacesFrom(int count) {
  return count < kBitsAtOnce ? kNoPlace << std::max(count, 0) : kNoPlace << kBitsAtOnce;
}

// Tells for many places along a few lines whether an outline is free there. `PlaceOf` gives the
// place of an outline cell in the grid, seen from where a line begins.
template <class PlaceOf>
class OutlineProbe {
 public:
  static constexpr int kLines = 4;  // at once
  using Lines = std::array<const std::uint8_t*, kLines>;
  using Blocked = std::array<Places, kLines>;

  OutlineProbe(const Outline& outline, PlaceOf placeOf) : outline_(outline), placeOf_(placeOf) {
    AddProbes(24);
  }

  // Adds what the outline meets, but for its cells between two others; see HitsBetween. False when
  // no place is left.
  bool Look(const Lines& lines, Blocked& blocked) {
    // A few cells from all along the outline are enough to rule out nearly every place.
    Places none = kNoPlace;
    for (std::size_t at = 0; at < few_; ++at) {
      none = kNoPlace;
      for (int i = 0; i < kLines; ++i) none &= blocked[i] |= BitsFrom(lines[i], probes_[at]);
      if (none == kNoPlace) return false;
    }
    if (made_ < outline_.Items().size()) AddProbes(outline_.Items().size());
    none = kNoPlace;
    for (int i = 0; i < kLines; ++i) {
      Places found = blocked[i];
      for (std::size_t at = few_; at < probes_.size() && found != kNoPlace; ++at)
        found |= BitsFrom(lines[i], probes_[at]);
      none &= blocked[i] = found;
    }
    return none != kNoPlace;
  }

 private:
  void AddProbes(std::size_t count) {
    const std::vector<Outline::Item>& items = outline_.Items();
    for (; made_ < std::min(count, items.size()); ++made_, next_ = outline_.Next(next_))
      if (items[next_].IsFixed()) probes_.push_back(placeOf_(items[next_]));
    if (few_ == 0) few_ = probes_.size();
  }

  const Outline& outline_;
  PlaceOf placeOf_;
  std::vector<BitPlace> probes_;
  std::size_t few_ = 0;
  std::size_t made_ = 0;
  std::size_t next_ = 0;
};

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
  bool IsFarther(int column) const { return best_ && column + box_.Right > bestRight_; }
  std::vector<int> Columns() const;
  int TryColumns(std::span<const int> columns, ColumnProbe& probe);
  Places NotWorthwhile(int column, int step) const;
  bool MayPassOver(int column, int row) const;
  std::optional<int> Climb(int column) const;
  void Take(int column, int row);

  const Grid& grid_;
  std::span<const Candidate> candidates_;
  const SearchRule& rule_;
  int top_;  // of the best spot
  std::optional<Spot> best_;

  // For the present angle.
  int angle_ = 0;
  TNestRectInt box_;
  int firstRow_ = 0;
  int endRow_ = 0;         // from here on rows are no gain
  int fartherEndRow_ = 0;  // the same where the shape reaches further right than the best spot
  int bestRight_ = 0;
};

void SpotSearch::TryAngle(int angle) {
  angle_ = angle;
  box_ = candidates_[angle].Rect;
  firstRow_ = rule_.startRow + std::abs(box_.Bottom);
  SetLimits();
  if (firstRow_ >= endRow_ || candidates_[angle].outline.Items().empty()) return;
  const std::vector<int> columns = Columns();
  ColumnProbe probe(candidates_[angle].outline, PlaceInColumn{grid_, firstRow_});
  for (std::span<const int> rest = columns; !rest.empty();)
    rest = rest.subspan(TryColumns(rest, probe));
}

void SpotSearch::SetLimits() {
  endRow_ = fartherEndRow_ = top_ - box_.Top;
  if (!best_) return;
  const TNestRectInt& found = candidates_[best_->angle].Rect;
  const double gain = found.Top * (rule_.alignPercent + 100) / 100.0 + kStep;
  fartherEndRow_ = std::min(endRow_, static_cast<int>(std::floor(top_ - gain)) + 1);
  bestRight_ = best_->x + found.Right;
}

// From the origin side on; one by one near the far side, so that it is reached exactly.
std::vector<int> SpotSearch::Columns() const {
  const int left = 1 + std::abs(box_.Left), right = grid_.Width() - 1 - box_.Right;
  std::vector<int> columns;
  for (int gone = 0; gone <= right - left; gone += gone >= right - left - 2 * kStep ? 1 : kStep)
    columns.push_back(rule_.fromLeft ? left + gone : right - gone);
  return columns;
}

// Tries the first of these columns; returns how many are done.
int SpotSearch::TryColumns(std::span<const int> columns, ColumnProbe& probe) {
  const int count = std::min<int>(columns.size(), kColumns);
  const auto column = [&](int i) { return columns[std::min(i, count - 1)]; };

  // The first column with a spot decides, so only those before it are looked at further up.
  int open = count, row = 0;
  const int steps = (endRow_ - firstRow_ + kStep - 1) / kStep;
  for (int step = 0; step < steps && open > 0; step += kBitsAtOnce) {
    ColumnProbe::Lines lines;
    ColumnProbe::Blocked blocked;
    for (int i = 0; i < kColumns; ++i) {
      lines[i] = grid_.Column(column(i)) + step / 8;
      blocked[i] = i < open ? NotWorthwhile(column(i), step) : kNoPlace;
    }
    if (!probe.Look(lines, blocked)) continue;
    for (int i = 0; i < open; ++i) {
      for (; open > i && blocked[i] != kNoPlace; blocked[i] |= blocked[i] + 1) {
        const int lowest = firstRow_ + (step + std::countr_one(blocked[i])) * kStep;
        if (HitsBetween(grid_, candidates_[angle_].outline, column(i), lowest)) continue;
        open = i;
        row = lowest;
      }
    }
  }
  if (open == count) return count;
  if (!MayPassOver(column(open), row)) {
    Take(column(open), row);
  } else if (const std::optional<int> reached = Climb(column(open))) {
    Take(column(open), *reached);
  }
  return open + 1;
}

// The rows of a column, from number `step` on, in which a spot would be no gain.
Places SpotSearch::NotWorthwhile(int column, int step) const {
  const auto from = [&](int row) {
    return PlacesFrom(std::max(0, row - firstRow_ + kStep - 1) / kStep - step);
  };
  if (!IsFarther(column)) return from(endRow_);
  if (!rule_.centreOnShape) return from(fartherEndRow_);
  const Places centre =
      BitsFrom(grid_.Column(column) + step / 8, grid_.PlaceInColumn(0, firstRow_));
  return from(endRow_) | (from(fartherEndRow_) & ~centre);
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

// Finds free places in a row, between two columns.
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
  using Probe = OutlineProbe<PlaceInRow>;

  bool Look(int y);
  bool IsFree(int x, int y) const {
    return first_ <= x && x <= last_ &&
           !(blocked_[(x - first_) / kBitsAtOnce] >> (x - first_) % kBitsAtOnce & 1) &&
           !HitsBetween(grid_, shape_.outline, x, y);
  }

  const Grid& grid_;
  const PlacedOutline& shape_;
  int first_;
  int last_;
  Probe probe_;
  std::vector<Places> blocked_;  // of the present row
};

std::optional<int> RowSearch::Nearest(int middle, int y) {
  if (!Look(y)) return std::nullopt;
  for (int aside = 0; middle - aside >= first_ || middle + aside <= last_; ++aside)
    for (const int x : {middle - aside, middle + aside})
      if (IsFree(x, y)) return x;
  return std::nullopt;
}

// False when no place is free for sure.
bool RowSearch::Look(int y) {
  blocked_.clear();
  bool left = false;
  for (int start = first_; start <= last_;) {
    Probe::Lines lines;
    Probe::Blocked blocked;
    for (int i = 0; i < Probe::kLines; ++i, start += kBitsAtOnce) {
      lines[i] = grid_.Row(y) + (start - first_) / 8;
      blocked[i] = PlacesFrom(last_ + 1 - start);
      if (shape_.centreOnShape && start <= last_)
        blocked[i] |= BitsFrom(lines[i], grid_.PlaceInRow(first_, 0));
    }
    if (probe_.Look(lines, blocked)) {
      left = true;
    } else {
      blocked.fill(kNoPlace);
    }
    blocked_.insert(blocked_.end(), blocked.begin(), blocked.end());
  }
  return left;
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
    search.TryAngle(angle);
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
  // On the way only some free place counts, and that of the row above mostly is one.
  std::optional<int> x;
  int y = centre.y - 2;
  for (; y > bottom; --y) {
    if (x && !shape.FirstHit(grid, *x, y - 1)) continue;
    x = search.Nearest(centre.x, y - 1);
    if (!x) break;
  }
  if (y == centre.y - 2) return;
  x = search.Nearest(centre.x, y);
  if (centre.y - y > 1.5 * std::abs(centre.x - *x)) centre = {*x, y};
}
