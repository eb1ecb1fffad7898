#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdlib>

#include "nesting/raster/RasterCore.h"

namespace nesting {

namespace {

constexpr int kStep = Grid::kStep;  // from candidate to candidate, in both directions

// A bit for each of the next places along a line; it is set where the shape can't lie.
using Places = std::uint64_t;
constexpr Places kNoPlace = ~Places{0};
Places PlacesFrom(int count) { return count < Grid::kBitsUp ? kNoPlace << std::max(count, 0) : 0; }

// Adds to the places where an outline is blocked, but for its cells between two others: see
// HitsBetween. occupied(x, y) tells at which of the places that cell of the outline is occupied.
template <class Occupied>
Places Look(const Outline& outline, Places blocked, Occupied&& occupied) {
  for (const Outline::Item& item : outline.Items()) {
    if (blocked == kNoPlace) break;
    if (item.IsFixed()) blocked |= occupied(item.x, item.y);
  }
  return blocked;
}

// Whether a cell between two others is occupied.
bool HitsBetween(const Grid& grid, const Outline& outline, int x, int y) {
  return std::any_of(outline.Between().begin(), outline.Between().end(),
                     [&](const Outline::Item& item) {
                       const Cell cell = item.At(x, y);
                       return grid.Occupied(cell.x, cell.y);
                     });
}

// The search of one sheet. Each spot found leaves less room for the next.
class SpotSearch {
 public:
  SpotSearch(const Grid& grid, std::span<const Candidate> candidates, const SearchRule& rule)
      : grid_(grid), candidates_(candidates), rule_(rule), top_(grid.Height() - 1) {}

  void TryAngle(int angle);
  const std::optional<Spot>& Best() const { return best_; }
  bool MetFreeSpot() const { return metFreeSpot_; }  // also one that it passed over

 private:
  void SetLimits();
  int StepsTo(int row) const { return std::max(0, row - firstRow_ + kStep - 1) / kStep; }
  bool IsFarther(int column) const { return best_ && column + box_.Right > bestRight_; }
  int ColumnAt(int offset) const { return firstColumn_ + (rule_.fromLeft ? offset : -offset); }
  template <std::size_t kColumns>
  int TryColumns(int offset, int count);
  template <std::size_t kColumns>
  bool LookRoughly(int left, int count, int step, std::array<Places, kColumns>& blocked) const;
  std::optional<int> LowestFree(int column, int step, Places blocked) const;
  bool MayPassOver(int column, int row) const;
  std::optional<int> Climb(int column) const;
  void Take(int column, int row);

  const Grid& grid_;
  std::span<const Candidate> candidates_;
  const SearchRule& rule_;
  int top_;  // of the best spot
  std::optional<Spot> best_;
  bool metFreeSpot_ = false;

  // These hold for the angle that is being tried. Columns are counted from the origin side.
  int angle_ = 0;
  TNestRectInt box_;
  int firstColumn_ = 0;
  int lastOffset_ = 0;
  int firstRow_ = 0;
  // A spot in this row or above is no better than the best one. Where the shape would reach further
  // right than there, that begins at another row.
  int endRow_ = 0;
  int fartherEndRow_ = 0;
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
  const int nearFarSide = lastOffset_ - 2 * kStep;
  int offset = 0;
  while (offset < nearFarSide) {
    const int count = std::min(Grid::kMostColumns, (nearFarSide - offset + kStep - 1) / kStep);
    offset += kStep * TryColumns<Grid::kMostColumns>(offset, count);
  }
  // The last columns are tried one by one, so that the far side is reached exactly.
  for (; offset <= lastOffset_; ++offset) TryColumns<1>(offset, 1);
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

// Tries `count` columns, a step apart, up to the first one with a spot. Returns how many those are.
template <std::size_t kColumns>
int SpotSearch::TryColumns(int offset, int count) {
  const int left = std::min(ColumnAt(offset), ColumnAt(offset + (count - 1) * kStep));
  int open = count;  // only the columns before one with a spot are looked at further up
  std::optional<int> row;
  for (int step = 0; step < endStep_ && open > 0; step += Grid::kBitsUp) {
    std::array<Places, kColumns> blocked;
    if (!LookRoughly(left, count, step, blocked)) continue;
    for (int i = 0; i < open; ++i) {
      const int fromLeft = rule_.fromLeft ? i : count - 1 - i;
      if (blocked[fromLeft] == kNoPlace) continue;
      if (const auto lowest = LowestFree(left + fromLeft * kStep, step, blocked[fromLeft])) {
        open = i;
        row = lowest;
      }
    }
  }
  if (!row) return count;
  metFreeSpot_ = true;
  const int column = ColumnAt(offset + open * kStep);
  if (MayPassOver(column, *row)) row = Climb(column);
  if (row) Take(column, *row);
  return open + 1;
}

// Rules out, in columns from `left` on and rows from number `step` on, the places that would be no
// gain and those where one of the outline's samples is occupied. False when none is left.
template <std::size_t kColumns>
bool SpotSearch::LookRoughly(int left, int count, int step,
                             std::array<Places, kColumns>& blocked) const {
  const int row = firstRow_ + step * kStep;
  const Places tooHigh = PlacesFrom(endStep_ - step);
  const Places tooHighThere = PlacesFrom(fartherEndStep_ - step);
  std::array<Places, kColumns> places;
  places.fill(tooHigh);
  for (int i = count - 1; i >= 0 && IsFarther(left + i * kStep); --i) {
    const Places centre = rule_.centreOnShape ? grid_.BitsUp(left, row)[i] : 0;
    places[i] |= tooHighThere & ~centre;  // an occupied centre lifts that limit
  }
  std::fill(places.begin() + count, places.end(), kNoPlace);

  // Four samples at once: asking after each takes longer than looking at a few more.
  const Outline::Few& samples = candidates_[angle_].outline.Samples();
  const auto at = [&](Cell sample) { return grid_.BitsUp(left + sample.x, row + sample.y); };
  for (auto next = samples.begin(); next != samples.end(); next += 4) {
    const Grid::Words a = at(next[0]), b = at(next[1]), c = at(next[2]), d = at(next[3]);
    Places all = kNoPlace;
    for (std::size_t i = 0; i < kColumns; ++i) all &= places[i] |= a[i] | b[i] | c[i] | d[i];
    if (all == kNoPlace) return false;
  }
  blocked = places;
  return true;
}

// Looks at the rows from number `step` on that are not `blocked`.
std::optional<int> SpotSearch::LowestFree(int column, int step, Places blocked) const {
  const Outline& outline = candidates_[angle_].outline;
  const int first = firstRow_ + step * kStep;
  blocked =
      Look(outline, blocked, [&](int x, int y) { return grid_.BitsUp(column + x, first + y)[0]; });
  for (; blocked != kNoPlace; blocked |= blocked + 1) {
    const int row = first + std::countr_one(blocked) * kStep;
    if (!HitsBetween(grid_, outline, column, row)) return row;
  }
  return std::nullopt;
}

// Where a cell of the outline hits something that goes on above, the rows up to its end are passed
// over. This can skip a free place, because a cell between two rows may round the other way a step
// further. It is kept, since the same job must go on nesting in the same way.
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
      : grid_(grid), shape_(shape), first_(first), last_(last) {}

  // Returns the free place nearest to the middle; of two that are equally near, the left one.
  std::optional<int> Nearest(int middle, int y);

 private:
  std::optional<int> Next(int from, int end, int step, int y);
  void LookAtLine(int number, int y);

  const Grid& grid_;
  const PlacedOutline& shape_;
  int first_;
  int last_;

  // These remember which places are blocked in the part of a row that was looked at last.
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
    const int line = (x - first_) / Grid::kBitsAlong, number = (x - first_) % Grid::kBitsAlong;
    LookAtLine(line, y);
    if (blocked_ == kNoPlace) {
      x += step > 0 ? Grid::kBitsAlong - 1 - number : -number;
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
  const int left = first_ + line * Grid::kBitsAlong;
  const auto occupied = [&](int dx, int dy) { return grid_.BitsAlong(left + dx, y + dy); };
  blocked_ = PlacesFrom(std::min(Grid::kBitsAlong, last_ + 1 - left));
  if (shape_.centreOnShape) blocked_ |= occupied(0, 0);
  for (const Cell sample : shape_.outline.Samples()) blocked_ |= occupied(sample.x, sample.y);
  blocked_ = Look(shape_.outline, blocked_, occupied);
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

bool HasFreeSpot(const Grid& grid, std::span<const Candidate> candidates, const SearchRule& rule) {
  SpotSearch search(grid, candidates, rule);
  for (int angle = 0; angle < std::ssize(candidates) && !search.MetFreeSpot(); ++angle)
    search.TryAngle(angle);
  return search.MetFreeSpot();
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
