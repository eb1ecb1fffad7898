#include "nesting/rectangles/Packing.h"

#include <algorithm>
#include <atomic>
#include <functional>
#include <optional>

#include "base/Random.h"
#include "nesting/rectangles/ScanLines.h"

namespace nesting {

namespace {

using TPpi = std::vector<int>;  // an order of boxes

int LongerSide(TSingleShapeData size) { return std::max(size.W, size.H); }

// Boxes of equal measure keep their order.
template <class Measure>
TPpi Falling(const PackingJob& job, TPpi order, Measure measure) {
  std::ranges::stable_sort(order, std::greater(),
                           [&](int box) { return std::invoke(measure, job.NestBoxes[box]); });
  return order;
}

// It holds only the boxes that fit on an empty sheet.
TPpi DiagonalOrder(const PackingJob& job) {
  const auto fits = [&](int width, int height) {
    return width <= job.SheetWidthUnits && height <= job.SheetHeightUnits;
  };
  TPpi order;
  for (int box = 0; box < std::ssize(job.NestBoxes); ++box) {
    const auto [width, height] = job.NestBoxes[box];
    if (fits(width, height) || (!job.BinFixAngle && fits(height, width))) order.push_back(box);
  }
  return Falling(job, order, [](TSingleShapeData size) {
    return std::int64_t{size.W} * size.W + std::int64_t{size.H} * size.H;
  });
}

// It gives up, and returns nothing, as soon as a box reaches the height `limit`.
std::optional<TNestResult> PlaceBoxesGreedy(const PackingJob& job, const TPpi& order,
                                            std::int64_t limit = INT64_MAX) {
  SheetStack stack(job);
  for (const int box : order) {
    stack.PlaceGreedy(box);
    if (stack.Result().Length.top >= limit) return std::nullopt;
  }
  return stack.Result();
}

TPpi SwapTwoRandom(TPpi order) {
  const int count = static_cast<int>(order.size());
  const int first = Random(count);
  int second = first;
  while (second == first) second = Random(count);
  std::swap(order[first], order[second]);
  return order;
}

TPpi ShuffleOrder(const TPpi& order) {
  constexpr int kDraws = 10;
  const int count = static_cast<int>(order.size());
  std::vector<bool> used(count);
  TPpi shuffled;
  while (std::ssize(shuffled) < count) {
    int at = Random(count);
    for (int draw = 1; draw < kDraws && used[at]; ++draw) at = Random(count);
    if (used[at]) {
      const int step = Random(2) == 0 ? 1 : -1;
      for (at = step > 0 ? 0 : count - 1; used[at];) at += step;
    }
    used[at] = true;
    shuffled.push_back(order[at]);
  }
  return shuffled;
}

// Few trials are better than the best, so a batch of them is tried at once, on all cores. Those
// after the first better one were drawn from an order that is out of date, and do not count.
TNestResult Search(const PackingJob& job, Progress& progress, BarStretch stretch,
                   const std::function<TPpi(const TPpi& best, const TPpi& previous)>& draw) {
  constexpr int kBatch = 32;
  TPpi bestOrder = DiagonalOrder(job), previous = bestOrder;
  TNestResult best = *PlaceBoxesGreedy(job, bestOrder);
  const int trials = bestOrder.size() > 1 ? job.Genetics_BinCount : 0;
  for (int done = 0; done < trials && progress.Step(stretch.At(1.0 * done / trials));) {
    const int count = std::min(kBatch, trials - done);
    std::vector<TPpi> orders;
    for (int i = 0; i < count; ++i) orders.push_back(previous = draw(bestOrder, previous));
    std::vector<std::optional<TNestResult>> better(count);
    std::atomic<int> found = count;
    ForAll(count, [&](int i) {
      if (i < found && (better[i] = PlaceBoxesGreedy(job, orders[i], best.Length.top))) found = i;
    });
    int first = 0;
    while (first < count && !better[first]) ++first;
    done += std::min(first + 1, count);
    if (first == count) continue;
    best = std::move(*better[first]);
    previous = bestOrder = orders[first];
  }
  return best;
}

// It keeps the boxes that have no place yet by falling width and by falling height.
class GapFiller {
 public:
  explicit GapFiller(const PackingJob& job)
      : job_(job),
        stack_(job),
        byWidth_(Falling(job, DiagonalOrder(job), &TSingleShapeData::W)),
        byHeight_(job.BinFixAngle ? TPpi()
                                  : Falling(job, DiagonalOrder(job), &TSingleShapeData::H)) {}

  TNestResult Run() {
    while (!byWidth_.empty() && FillLowestGap()) {
    }
    return stack_.Result();
  }

 private:
  bool FillLowestGap() {
    for (int sheet = 0; sheet < stack_.SheetCount(); ++sheet) {
      for (int line = 0; line < std::ssize(stack_.Lines(sheet)); ++line) {
        const auto fill = [&](int left, int right) { return Fill(sheet, line, left, right); };
        if (stack_.Lines(sheet)[line].AnyGap(job_.SheetWidthUnits, fill)) return true;
      }
    }
    return false;
  }

  std::optional<int> LargestFit(const TPpi& order, bool turned, int limit) const {
    const auto fit = std::ranges::partition_point(
        order, [&](int box) { return stack_.SizeOf(box, turned).W > limit; });
    return fit == order.end() ? std::nullopt : std::optional(*fit);
  }

  bool Fill(int sheet, int line, int left, int right) {
    const std::optional<int> wide = LargestFit(byWidth_, false, right - left);
    const std::optional<int> high = LargestFit(byHeight_, true, right - left);
    if (!wide && !high) return false;
    const bool turned = high && (!wide || job_.NestBoxes[*high].H >= job_.NestBoxes[*wide].W);
    const int box = turned ? *high : *wide, y = stack_.Lines(sheet)[line].D;
    const TSingleShapeData size = stack_.SizeOf(box, turned);
    if (y + size.H > job_.SheetHeightUnits) return false;
    const int x = left + stack_.CheckBoxFit(sheet, line, left, size);
    if (x > left && (x + size.W >= right || stack_.CheckBoxFit(sheet, line, x, size) > 0))
      return false;
    stack_.AddPlacedBox(box, {.Sheet = sheet, .X = x, .Y = y, .Rotated = turned});
    std::erase(byWidth_, box);
    std::erase(byHeight_, box);
    return true;
  }

  const PackingJob& job_;
  SheetStack stack_;
  TPpi byWidth_;
  TPpi byHeight_;
};

}  // namespace

TNestResult PackBySwapSearch(const PackingJob& job, Progress& progress, BarStretch stretch) {
  return Search(job, progress, stretch,
                [](const TPpi& best, const TPpi&) { return SwapTwoRandom(best); });
}

TNestResult PackByShuffleSearch(const PackingJob& job, Progress& progress, BarStretch stretch) {
  if (job.BinFixAngle) return PackBySwapSearch(job, progress, stretch);
  return Search(job, progress, stretch,
                [](const TPpi&, const TPpi& previous) { return ShuffleOrder(previous); });
}

TNestResult PackByGapFill(const PackingJob& job) { return GapFiller(job).Run(); }

TNestResult PackByShelves(const PackingJob& job) {
  if (job.BinFixAngle) return PackByGapFill(job);
  SheetStack stack(job);
  TPpi rest = Falling(job, Falling(job, DiagonalOrder(job), &TSingleShapeData::W), LongerSide);
  for (int sheet = 0, y = 0;;) {
    const auto first = std::ranges::find_if(
        rest, [&](int box) { return y + LongerSide(job.NestBoxes[box]) <= job.SheetHeightUnits; });
    if (first == rest.end()) {
      if (y == 0) return stack.Result();
      ++sheet;
      y = 0;
      continue;
    }
    const TSingleShapeData size = job.NestBoxes[*first];
    const Band shelf{y, y + LongerSide(size)};
    stack.AddPlacedBox(*first, {.Sheet = sheet, .Y = y, .Rotated = size.W >= size.H});
    rest.erase(first);
    for (const int box : rest) stack.PlaceGreedy(box, sheet, shelf);
    std::erase_if(rest, [&](int box) { return stack.Result().Position[box].Placed; });
    y = shelf.MaxY;
  }
}

TNestResult BestPacking(const PackingJob& job, Progress& progress) {
  TNestResult swapped = PackBySwapSearch(job, progress, {0, 0.5});
  if (progress.Stopped()) return swapped;
  return std::ranges::min({std::move(swapped), PackByGapFill(job), PackByShelves(job),
                           PackByShuffleSearch(job, progress, {0.5, 1})},
                          {}, &TNestResult::Length);
}

}  // namespace nesting
