#include "nesting/raster/RunDriver.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <future>
#include <limits>
#include <mutex>

#include "base/Parallel.h"
#include "base/Random.h"
#include "nesting/raster/Placer.h"

namespace nesting {

namespace {

using Clock = std::chrono::steady_clock;
using Order = std::vector<int>;
constexpr int kNoLimit = std::numeric_limits<int>::max();

// A stretch of the progress bar.
struct Span {
  double from = 0;
  double to = 1;

  double At(double part) const { return from + (to - from) * std::min(part, 1.0); }
  Span Part(double begin, double end) const { return {At(begin), At(end)}; }
};

struct Attempt {
  Order order;
  int angleLimit = Placer::kAllAngles;
  bool needed = false;  // goes on when the time is up: there may be no other result
};

// What came of an attempt. A shape without a place counts more than any height.
struct Result {
  Layout layout;
  int unplaced = std::numeric_limits<int>::max();
  double cost = 0;

  bool BetterThan(const Result& other) const {
    return unplaced != other.unplaced ? unplaced < other.unplaced : cost < other.cost;
  }
};

// An attempt reports through this how much of its order it has placed. Only the thread that the
// user watches reports.
using Report = std::function<void(double part)>;

// Drops the sheets behind the last one with a shape, as long as `least` stay.
void DropEmptySheets(Layout& layout, std::size_t least) {
  for (const TNestPlacedShape& place : layout.Place)
    if (place.placed) least = std::max<std::size_t>(least, place.sheetNo + 1);
  layout.Sheets.resize(least);
}

class RunDriver {
 public:
  RunDriver(const NestingJob& job, Layout& layout, Progress& progress, const bool& skipSearch)
      : job_(job), layout_(layout), progress_(progress), skipSearch_(skipSearch), placer_(job) {}

  // A search by the timer ends at `deadline`, or as soon after it as there is a result.
  void NestGroup(Order order, Span span, Clock::time_point deadline);
  bool Stopped() const { return stopped_; }

 private:
  bool IsNested(int shape) const {
    return job_.ShapeOptions[shape].ProcessShape && !job_.IsContainer(shape) &&
           !layout_.Place[shape].placedManually;
  }
  void SortByBoxSize(Order& order, int angle) const;
  int Unplaced(const Order& order, const Layout& layout) const;
  void Judge(const Order& order, Result& result) const;
  void ShowProgress(double fraction);
  bool HasTimer() const { return job_.NestParams.G_Enable && job_.NestParams.G_Time > 0; }
  bool TimeIsUp() const { return HasTimer() && (skipped_ || Clock::now() > deadline_); }

  int PlaceAll(const Attempt& attempt, const std::atomic<int>& costLimit, Layout& layout,
               const Report& report);
  void PlaceOnce(const Order& order, Span span);
  Result TryFixedOrders(Order& order, Span span);
  struct Trials {
    int best = 0;
    int last = 0;
  };
  Trials TryAll(const std::vector<Attempt>& attempts, Span span, Result& best);
  void SearchOrders(Order chunk, Span span, bool needed);

  const NestingJob& job_;
  Layout& layout_;
  Progress& progress_;
  const bool& skipSearch_;  // Only the thread that reports may read it.
  Placer placer_;
  Clock::time_point deadline_;
  std::atomic<bool> skipped_ = false;  // the user wants no further orders
  std::atomic<bool> stopped_ = false;
};

void RunDriver::NestGroup(Order order, Span span, Clock::time_point deadline) {
  deadline_ = deadline;
  const Rules& rules = job_.rules;
  if (rules.linksTwinsSorted) SortByBoxSize(order, rules.sortAngle);
  placer_.LinkTwins(layout_, order);
  if (!job_.NestParams.G_Enable) {
    SortByBoxSize(order, rules.sortAngle);
    return PlaceOnce(order, span);
  }
  placer_.Expect(order);
  Result tried;
  if (rules.triesFixedOrders) {
    tried = TryFixedOrders(order, span.Part(0, 0.5));
    span = span.Part(0.5, 1);
  }
  SortByBoxSize(order, rules.sortAngle);
  const std::size_t size = HasTimer() ? order.size() : job_.NestParams.G_Group;
  for (std::size_t i = 0; i < order.size(); i += size) {
    const std::size_t end = std::min(order.size(), i + size);
    SearchOrders({order.begin() + i, order.begin() + end},
                 span.Part(1.0 * i / order.size(), 1.0 * end / order.size()),
                 !HasTimer() || !rules.triesFixedOrders);
  }
  placer_.Forget(order);
  Result searched{layout_};
  Judge(order, searched);
  if (tried.BetterThan(searched)) layout_ = tried.layout;
}

// Largest first; equal ones stay in their order.
void RunDriver::SortByBoxSize(Order& order, int angle) const {
  const auto size = [&](int shape) {
    const std::vector<TNestAngleOneRect>& angles = job_.NestShapes[shape]->AnglesSRR;
    if (angles.empty()) return 0;
    const TNestRectInt& box = angles[angle % angles.size()].Rect;
    return box.Width() + box.Height();
  };
  std::stable_sort(order.begin(), order.end(), [&](int a, int b) { return size(a) > size(b); });
}

int RunDriver::Unplaced(const Order& order, const Layout& layout) const {
  return static_cast<int>(std::count_if(order.begin(), order.end(), [&](int shape) {
    return IsNested(shape) && !layout.Place[shape].placed;
  }));
}

// The cost is the highest top edge, counted through all sheets.
void RunDriver::Judge(const Order& order, Result& result) const {
  result.unplaced = Unplaced(order, result.layout);
  result.cost = 0;
  for (const int shape : order) {
    const TNestPlacedShape& place = result.layout.Place[shape];
    if (!IsNested(shape) || !place.placed) continue;
    double top = job_.BoxOf(shape, place).Top;
    for (int sheet = 0; sheet < place.sheetNo; ++sheet)
      top += result.layout.Sheets[sheet].NP.Media_H;
    result.cost = std::max(result.cost, top);
  }
}

// Here the user may stop the run, or the search for better orders.
void RunDriver::ShowProgress(double fraction) {
  if (!progress_.Step(fraction)) stopped_ = true;
  if (skipSearch_) skipped_ = true;
}

// Returns the highest top edge, and gives up when it exceeds the limit.
int RunDriver::PlaceAll(const Attempt& attempt, const std::atomic<int>& costLimit, Layout& layout,
                        const Report& report) {
  int cost = 0;
  for (std::size_t i = 0; i < attempt.order.size(); ++i) {
    if (report) report(1.0 * i / attempt.order.size());
    if (stopped_ || cost > costLimit || (!attempt.needed && TimeIsUp())) break;
    const int shape = attempt.order[i];
    if (IsNested(shape)) placer_.PlaceShape(layout, shape, attempt.angleLimit, cost);
  }
  return cost;
}

// Batch by batch, because the outlines of thousands of shapes at all angles would fill the memory.
// While one batch is placed, the next one is made ready.
void RunDriver::PlaceOnce(const Order& order, Span span) {
  constexpr std::size_t kBatch = 250;
  const auto batchFrom = [&](std::size_t i) {
    return Order(order.begin() + std::min(order.size(), i),
                 order.begin() + std::min(order.size(), i + kBatch));
  };
  Order done;
  placer_.Expect(batchFrom(0));
  for (std::size_t i = 0; i < order.size() && !stopped_; i += kBatch) {
    const Order batch = batchFrom(i);
    placer_.RuleOutSheets(layout_, batch);
    std::future<void> next = std::async(std::launch::async, [&] {
      placer_.Forget(done);
      placer_.Expect(batchFrom(i + kBatch));
    });
    PlaceAll({batch}, kNoLimit, layout_,
             [&](double part) { ShowProgress(span.At((i + part * batch.size()) / order.size())); });
    next.get();
    done = batch;
  }
  placer_.Forget(done);
}

// Sorts the shapes by their size as seen at different angles, then tries the best of these orders
// with fewer angles to place shapes at.
Result RunDriver::TryFixedOrders(Order& order, Span span) {
  int mostAngles = 1;
  for (const int shape : order)
    mostAngles = std::max<int>(mostAngles, job_.NestShapes[shape]->AnglesSRR.size());
  Result best;
  std::vector<Attempt> attempts;
  for (int angle = 0; angle < std::max(1, mostAngles / 8); ++angle) {
    SortByBoxSize(order, angle);
    attempts.push_back({.order = order, .needed = angle == 0});
  }
  const Trials orders = TryAll(attempts, span.Part(0, 0.5), best);
  order = attempts[orders.last].order;
  if (mostAngles <= 4) return best;

  SortByBoxSize(order, orders.best);
  attempts.clear();
  for (const int limit : {48, 24, 12, 8, 4})
    if (limit <= mostAngles) attempts.push_back({order, limit});
  TryAll(attempts, span.Part(0.5, 1), best);
  return best;
}

// Tells which attempt was the best and with which it ended: the first one that is worse.
RunDriver::Trials RunDriver::TryAll(const std::vector<Attempt>& attempts, Span span, Result& best) {
  const int count = static_cast<int>(attempts.size());
  std::vector<Result> results(count);
  std::atomic<int> next = 0;
  OnAllCores([&](int thread) {
    for (int i = next++; i < count; i = next++) {
      results[i].layout = layout_;
      PlaceAll(
          attempts[i], kNoLimit, results[i].layout,
          thread > 0 ? Report() : [&](double part) { ShowProgress(span.At((i + part) / count)); });
      Judge(attempts[i].order, results[i]);
    }
  });
  Trials trials;
  for (int i = 0; i < count; ++i) {
    trials.last = i;
    if (best.BetterThan(results[i])) break;
    if (!results[i].BetterThan(best)) continue;
    best = std::move(results[i]);
    trials.best = i;
  }
  return trials;
}

// Places the shapes in random orders and keeps the best. Of equal ones the last counts. When a
// result is `needed`, the first order is placed to its end however long that takes.
void RunDriver::SearchOrders(Order chunk, Span span, bool needed) {
  const Clock::time_point start = Clock::now();
  const auto timeGone = [&] {
    const std::chrono::duration<double> gone = Clock::now() - start;
    return gone / std::max(deadline_ - start, Clock::duration(1));
  };
  const int rounds = skipped_ ? 1 : HasTimer() ? kNoLimit : job_.NestParams.G_Mut;
  const Order sorted = chunk;
  std::mt19937 random(Random(std::numeric_limits<int>::max()));

  std::mutex guard;  // of what follows
  int next = 0, bestRound = 0;
  Result best;
  std::atomic<int> lowest = kNoLimit;
  OnAllCores([&](int thread) {
    Result mine;
    for (;;) {
      Attempt attempt;
      int round;
      {
        const std::lock_guard lock(guard);
        if (next == rounds || (next > 0 && (stopped_ || skipped_ || TimeIsUp()))) return;
        round = next++;
        attempt = {.order = chunk, .needed = needed && round == 0};
        // Large shapes first is mostly better. A timer leaves room for thousands of shuffles, which
        // would drift ever further from that order, so each starts from it anew.
        if (HasTimer()) chunk = sorted;
        ShuffleChunk(chunk, random);
      }
      mine.layout = layout_;
      mine.cost = PlaceAll(
          attempt, lowest, mine.layout, thread > 0 ? Report() : [&](double part) {
            ShowProgress(span.At(HasTimer() ? timeGone() : (round + part) / rounds));
          });
      mine.unplaced = Unplaced(attempt.order, mine.layout);
      const std::lock_guard lock(guard);
      if (best.BetterThan(mine) || (!mine.BetterThan(best) && round < bestRound)) continue;
      std::swap(best, mine);
      bestRound = round;
      if (!stopped_ && !TimeIsUp()) lowest = static_cast<int>(best.cost);
    }
  });
  DropEmptySheets(best.layout, layout_.Sheets.size());
  layout_ = std::move(best.layout);
}

// Nothing of another colour may come to lie under what was placed.
void FillBelowShapes(TBlockSingle& sheet, int padding) {
  for (int x = 1; x <= sheet.NP.Media_W; ++x) {
    int y = std::max(0, sheet.NP.Media_H - padding - 1);
    while (y > 2 && !sheet.m.Occupied(x, y)) --y;
    if (y > 2) sheet.m.OccupyRun(x, 1, y);
  }
}

// A sheet on which the user has placed shapes takes only others of their group, and these begin
// there rather than on an empty sheet before it. A container belongs to no group.
void OpenSheetsFor(const std::vector<int>& group, const NestingJob& job, Layout& layout) {
  if (!job.NestParams.SheetsAreApart()) return;
  const std::vector<std::vector<int>> shapesOn = layout.ShapesOnSheets();
  const auto isHeld = [&](int shape) {
    return layout.Place[shape].placedManually && !job.IsContainer(shape);
  };
  const auto isOther = [&](int shape) {
    return isHeld(shape) && std::ranges::count(group, shape) == 0;
  };
  const auto isForGroup = [&](const std::vector<int>& shapes) {
    return std::ranges::any_of(shapes, isHeld) && std::ranges::none_of(shapes, isOther);
  };
  const auto begin = std::ranges::find_if(shapesOn, isForGroup) - shapesOn.begin();
  for (int i = 0; i < std::ssize(shapesOn); ++i) {
    if (std::ranges::any_of(shapesOn[i], isHeld))
      layout.Sheets[i].EnableToPlace = isForGroup(shapesOn[i]);
    else if (shapesOn[i].empty() && i < begin && begin < std::ssize(shapesOn))
      layout.Sheets[i].EnableToPlace = false;
  }
}

// Readies the sheets for the next group.
void CloseGroup(const NestingJob& job, Layout& layout) {
  const bool keepsEmpty = job.rules.keepsEmptySheets;
  if (!keepsEmpty) DropEmptySheets(layout, 1);
  const std::vector<std::vector<int>> shapesOn = layout.ShapesOnSheets();
  for (std::size_t i = 0; i < shapesOn.size(); ++i) {
    TBlockSingle& sheet = layout.Sheets[i];
    if (job.NestParams.SheetsAreApart()) sheet.EnableToPlace = shapesOn[i].empty() && !keepsEmpty;
    if (job.NestParams.Media_ByColor == kOnSameSheetWithoutMix)
      FillBelowShapes(sheet, job.NestParams.Padding);
  }
}

// A group that began on the sheet of a dragged shape may have left an empty one before it. The last
// sheet takes its place, unless the user has placed shapes there.
void FillEmptySheets(Layout& layout) {
  const std::vector<std::vector<int>> shapesOn = layout.ShapesOnSheets();
  const auto isFixed = [&](int shape) { return layout.Place[shape].placedManually; };
  int last = static_cast<int>(shapesOn.size()) - 1;
  for (int empty = 0; empty < last; ++empty) {
    if (!shapesOn[empty].empty()) continue;
    while (last > empty && (shapesOn[last].empty() || std::ranges::any_of(shapesOn[last], isFixed)))
      --last;
    if (last == empty) return;
    std::swap(layout.Sheets[empty], layout.Sheets[last]);
    std::swap(layout.Sheets[empty].BoundBox, layout.Sheets[last].BoundBox);
    for (const int shape : shapesOn[last]) layout.Place[shape].sheetNo = empty;
    --last;
  }
}

}  // namespace

void ShuffleChunk(std::vector<int>& order, std::mt19937& random) {
  const int n = static_cast<int>(order.size());
  if (n < 3) return;
  for (int i = 0; i < n; ++i) {
    const int high = std::min(n - 1, std::max(0, i - n / 4) + n / 2);
    const int low = std::max(0, high - n / 2);
    std::swap(order[i], order[std::uniform_int_distribution(low, std::max(low, high - 1))(random)]);
  }
}

void NestRun(const NestingJob& job, const std::vector<std::vector<int>>& groups, Layout& layout,
             Progress& progress, Clock::time_point start, const bool& skipSearch) {
  RunDriver driver(job, layout, progress, skipSearch);
  const double count = static_cast<double>(groups.size());
  const std::chrono::milliseconds time(job.NestParams.G_Time);
  int shapesDone = 0;  // the groups share the time by their numbers of shapes
  for (std::size_t i = 0; i < groups.size() && !driver.Stopped(); ++i) {
    shapesDone += static_cast<int>(groups[i].size());
    OpenSheetsFor(groups[i], job, layout);
    driver.NestGroup(groups[i], {i / count, (i + 1) / count},
                     start + time * shapesDone / std::ssize(job.NestShapes));
    CloseGroup(job, layout);
  }
  if (job.NestParams.SheetsAreApart() && !job.rules.keepsEmptySheets) FillEmptySheets(layout);
  DropEmptySheets(layout, 1);
}

}  // namespace nesting
