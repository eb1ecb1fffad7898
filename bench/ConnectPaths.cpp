/*
 * Times the joining of loose lines into longer paths. LooseLines makes each side of a net of
 * polygons a path of its own, in shuffled order and random direction, and ConnectLooseLines
 * reports how many paths remain after joining.
 */
#include "cleanup/ConnectPaths.h"

#include <benchmark/benchmark.h>

#include <numeric>
#include <random>

#include "curves/CurveEdit.h"

namespace cleanup {

namespace {

// An imported drawing: a net of polygons, whose sides lie about in any order and direction.
CurveData LooseLines(int count) {
  // A fixed seed gives the same drawing in each run, so times can be compared.
  std::mt19937 random(1);
  std::vector<int> order(count);
  std::iota(order.begin(), order.end(), 0);
  std::shuffle(order.begin(), order.end(), random);
  CurveData lines;
  for (const int line : order) {
    const int polygon = line / 50, side = line % 50;
    const auto corner = [&](int i) {
      const double angle = i % 50 * 0.12566370614;
      return TNodeSimple{polygon % 50 * 30 + 10 * std::cos(angle),
                         polygon / 50 * 30 + 10 * std::sin(angle)};
    };
    const bool backwards = random() % 2 == 0;
    const int path = AddSubPath(lines, corner(backwards ? side + 1 : side));
    AppendLine(lines, path, corner(backwards ? side : side + 1));
  }
  return lines;
}

void ConnectLooseLines(benchmark::State& state) {
  const CurveData lines = LooseLines(static_cast<int>(state.range(0)));
  Progress unseen;
  std::size_t paths = 0;
  for (auto _ : state) paths = ConnectedPaths(lines, 0.01, unseen).paths.size();
  state.counters["paths"] = static_cast<double>(paths);
}
BENCHMARK(ConnectLooseLines)
    ->RangeMultiplier(10)
    ->Range(1000, 100000)
    ->Unit(benchmark::kMillisecond);

}  // namespace

}  // namespace cleanup
