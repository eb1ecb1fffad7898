#include "output/plot/Bands.h"

#include <optional>
#include <span>

#include "output/order/NearestFirst.h"

namespace output {

namespace {

using Band = std::span<TCMXOneRecord>;

constexpr std::size_t kFewestChained = 3;
constexpr std::size_t kMostImproved = 399;  // the improvement compares all pairs

void Reorder(Band band, const std::vector<int>& order) {
  TCMXRecords ordered;
  ordered.reserve(band.size());
  for (const int index : order) ordered.push_back(std::move(band[index]));
  std::move(ordered.begin(), ordered.end(), band.begin());
}

// Always on to the nearest start. The knife stays at the end of the chain.
std::vector<int> Chain(Band band, TCMXPoint& knife) {
  TNodeSimpleArr starts;
  for (const TCMXOneRecord& record : band) starts.push_back(InJobUnits(record.Point.front()));
  NearestFirst left(starts, NearestFirst::Tie::kLater);
  std::vector<int> order;
  while (const auto next = left.Nearest(InJobUnits(knife))) {
    left.Remove(*next);
    order.push_back(*next);
    knife = band[*next].Point.back();
  }
  return order;
}

struct TGreedRec {  // the link to a neighbour
  int ShN = 0;
  double Dist = 0;
  bool Locked = false;  // a curve was moved here: nothing may come between the two
};

struct TGreedOrder {
  TGreedRec Prev, Next;
};

// The curves of a band as a round trip. A chain passes some curves by and has to come back for
// them: these are moved beside a curve that ends near their start.
class RoundTrip {
 public:
  explicit RoundTrip(Band band) : band_(band), stops_(band.size()) {
    for (int i = 0; i < Count(); ++i) {
      const int next = (i + 1) % Count();
      Link(i, next, Travel(i, next), false);
    }
  }

  std::vector<int> Improved() {
    for (int stop = 0; stop < Count(); ++stop) {
      if (const auto other = NearerStop(stop)) MoveIfShorter(stop, *other);
    }
    std::vector<int> order{0};
    while (std::ssize(order) < Count()) order.push_back(stops_[order.back()].Next.ShN);
    return order;
  }

 private:
  int Count() const { return static_cast<int>(stops_.size()); }
  double Travel(int from, int to) const { return TravelDistance(band_[from], band_[to]); }

  void Link(int from, int to, double distance, bool locked) {
    stops_[from].Next = {to, distance, locked};
    stops_[to].Prev = {from, distance, locked};
  }

  // The nearest stop that is nearer than both neighbours and has room beside it.
  std::optional<int> NearerStop(int stop) const {
    const auto& [prev, next] = stops_[stop];
    std::optional<int> nearest;
    double least = std::min(prev.Dist, next.Dist);
    for (int other = 0; other < Count(); ++other) {
      if (other == stop || other == prev.ShN || other == next.ShN) continue;
      if (stops_[other].Prev.Locked && stops_[other].Next.Locked) continue;
      const double travel = Travel(other, stop);
      if (travel >= least) continue;
      least = travel;
      nearest = other;
    }
    return nearest;
  }

  void MoveIfShorter(int stop, int other) {
    constexpr double kMuchNearer = 10;  // times: then it moves, whatever the sums say
    const auto [prev, next] = stops_[stop];
    const auto [before, behind] = stops_[other];
    const double near = Travel(other, stop), bridge = Travel(next.ShN, prev.ShN);
    const double fromBefore = before.Locked ? kNothing : Travel(before.ShN, stop);
    const double fromBehind = behind.Locked ? kNothing : Travel(behind.ShN, stop);
    const double putAfter = before.Dist + near + fromBehind;
    const double putBefore = fromBefore + near + behind.Dist;
    const double now = prev.Dist + next.Dist + before.Dist + behind.Dist;
    const bool shorter = now > bridge + std::min(putAfter, putBefore);
    if (!shorter && near >= std::max(prev.Dist, next.Dist) / kMuchNearer) return;

    Link(prev.ShN, next.ShN, bridge, false);
    if (putAfter <= putBefore) {
      Link(other, stop, near, true);
      Link(stop, behind.ShN, fromBehind, true);
    } else {
      Link(before.ShN, stop, fromBefore, true);
      Link(stop, other, near, true);
    }
  }

  Band band_;
  std::vector<TGreedOrder> stops_;
};

void ShortenTravel(Band band, TCMXPoint& knife) {
  if (band.size() < kFewestChained) return;
  Reorder(band, Chain(band, knife));
  if (band.size() <= kMostImproved) Reorder(band, RoundTrip(band).Improved());
}

}  // namespace

void SortPlotOrder(PlotRun& run) {
  const Sorting sorting = run.PlotParameters.SortCombo;
  const bool optimized = sorting == Sorting::kOptimizedBlock;
  const double given = run.PlotJobTransform.SortBandHeight;
  const double height = optimized ? std::trunc(given) : given;
  if (sorting == Sorting::kNone || height <= 0) return;

  const auto bandOf = [height](const TCMXOneRecord& record) {
    return Trunc(static_cast<double>(record.PointRect.Bottom) / height);
  };
  TCMXRecords& order = run.PlotOrder;
  std::ranges::stable_sort(order, {}, bandOf);
  if (!optimized) return;
  TCMXPoint knife;
  for (auto first = order.begin(); first != order.end();) {
    const auto end = std::ranges::upper_bound(first, order.end(), bandOf(*first), {}, bandOf);
    ShortenTravel({first, end}, knife);
    first = end;
  }
}

double TravelDistance(const TCMXOneRecord& from, const TCMXOneRecord& to) {
  return MillimetresBetween(from.Point.back(), to.Point.front());
}

}  // namespace output
