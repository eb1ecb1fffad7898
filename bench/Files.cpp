// Opening and saving drawings.
#include <benchmark/benchmark.h>

#include <random>

#include "drawing/files/Files.h"
#include "host/IVGDocument.h"

namespace {

// Parts of a sign: every other one a rectangle, the others curves of eight nodes.
void MakeDrawing(int shapes) {
  ReplaceDrawing(std::make_unique<Drawing>());
  const IVGLayer layer = ActiveDocument().ActiveLayer();
  for (int i = 0; i < shapes; ++i) {
    // Rows of 300 shapes. The integer division comes before the multiplication, so shape 301 lies
    // at 10.1, 10.3. A rectangle of 9.7 by 8.9 in this grid leaves gaps of 0.4 and 1.4.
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
// Runs with 1000, 10,000 and 100,000 shapes.
BENCHMARK(BM_SaveSvg)->RangeMultiplier(10)->Range(1000, 100'000)->Unit(benchmark::kMillisecond);

void BM_OpenSvg(benchmark::State& state) {
  MakeDrawing(static_cast<int>(state.range(0)));
  // Written once before the loop, so that only the reading is timed.
  const std::string file = WriteSvg(OpenDrawing());
  for (auto _ : state) benchmark::DoNotOptimize(ReadSvg(file));
  state.counters["MB"] = static_cast<double>(file.size()) / 1e6;
}
BENCHMARK(BM_OpenSvg)->RangeMultiplier(10)->Range(1000, 100'000)->Unit(benchmark::kMillisecond);

// One outline of about 175 m on a page of 200 mm. The argument is how far its points scatter, in
// mm.
void BM_PaintLongOutline(benchmark::State& state) {
  // The standard fixes the numbers of this generator for a given seed, so the outline is the same
  // with each library. A distribution of the standard library would not promise that.
  std::mt19937 random(1);
  const auto reach = static_cast<unsigned>(state.range(0));
  std::string data = "M0 0C";
  // Six numbers make one cubic curve. The wider the points scatter, the fewer curves there are,
  // which keeps the total length about equal: 1000 curves for a reach of 200, and 20 for 10,000.
  for (unsigned i = 0; i < 6 * (200'000 / reach); ++i)
    data += std::to_string(random() % reach) + ' ';
  const ReadDrawing read = ReadSvg(
      "<svg width='200mm' height='200mm' viewBox='0 0 200 200'><path fill='none' stroke='red' d='" +
      data + "'/></svg>");
  // The drawing is already read here, so the time is that of painting and of encoding the PNG.
  for (auto _ : state)
    benchmark::DoNotOptimize(WritePng(*read.drawing, read.drawing->ActivePage(), 8));
}
BENCHMARK(BM_PaintLongOutline)->Arg(200)->Arg(10'000)->Unit(benchmark::kMillisecond);

}  // namespace
