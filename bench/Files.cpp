// Opening and saving drawings.
#include <benchmark/benchmark.h>

#include "drawing/files/Files.h"
#include "host/IVGDocument.h"

namespace {

// Parts of a sign: every other one a rectangle, the others curves of eight nodes.
void MakeDrawing(int shapes) {
  ReplaceDrawing(std::make_unique<Drawing>());
  const IVGLayer layer = ActiveDocument().ActiveLayer();
  for (int i = 0; i < shapes; ++i) {
    const double x = i % 300 * 10.1, y = i / 300 * 10.3;
    if (i % 2 == 0) {
      layer.CreateRectangle(x, y, x + 9.7, y + 8.9);
      continue;
    }
    const IVGCurve curve = IVGCurve::Create();
    const IVGSubPath path = curve.AddSubPath(x, y);
    for (int step = 0; step < 3; ++step) {
      path.AppendLine(x + step, y + 3.3 + step);
      path.AppendCurve({x + 1.7 + step, y + 4.4}, {x + 0.3, y + 3.9}, {x + 1.1, y + 4.7});
    }
    path.SetClosed(true);
    layer.CreateCurve(curve);
  }
}

void BM_SaveSvg(benchmark::State& state) {
  MakeDrawing(static_cast<int>(state.range(0)));
  for (auto _ : state) benchmark::DoNotOptimize(WriteSvg(OpenDrawing()));
}
BENCHMARK(BM_SaveSvg)->RangeMultiplier(10)->Range(1000, 100'000)->Unit(benchmark::kMillisecond);

void BM_OpenSvg(benchmark::State& state) {
  MakeDrawing(static_cast<int>(state.range(0)));
  const std::string file = WriteSvg(OpenDrawing());
  for (auto _ : state) benchmark::DoNotOptimize(ReadSvg(file));
  state.counters["MB"] = static_cast<double>(file.size()) / 1e6;
}
BENCHMARK(BM_OpenSvg)->RangeMultiplier(10)->Range(1000, 100'000)->Unit(benchmark::kMillisecond);

}  // namespace
