// Centre lines of a long text, from the click to the drawing, and of one outline of many strokes.
#include <benchmark/benchmark.h>

#include "centerline/CenterLine.h"
#include "desk/ToolRun.h"
#include "host/IVGDocument.h"

namespace centerline {

namespace {

void CenterLinesOfLetters(benchmark::State& state) {
  constexpr std::string_view kText = "SIGNSANDBANNERSCUTTODAY";
  ToolRun run;
  run.Do([&] {
    for (int i = 0; i < state.range(0); ++i) {
      const std::string letter(1, kText[i % kText.size()]);
      ActiveDocument().ActiveLayer().CreateText(i % 25 * 150, i / 25 * 150, letter, "", 400);
    }
  });
  run.Select("all");
  for (auto _ : state) {
    run.Tool(14);
    state.PauseTiming();
    run.Undo();
    state.ResumeTiming();
  }
}
BENCHMARK(CenterLinesOfLetters)
    ->Arg(200)
    ->Unit(benchmark::kMillisecond)
    ->MeasureProcessCPUTime()
    ->UseRealTime();

// A plate with so many round holes in each row and each column.
void CenterLineOfSieve(benchmark::State& state) {
  const int holes = static_cast<int>(state.range(0));
  TZelkOneCurve sieve;
  sieve.AddPathRectangle({-2, -2}, {holes * 10 + 2.0, holes * 10 + 2.0});
  for (int i = 0; i < holes * holes; ++i)
    sieve.AddPathCircle({i % holes * 10 + 5.0, i / holes * 10 + 5.0}, 3);
  for (auto _ : state) state.counters["paths"] = CenterLineOfCurve(sieve).PathCount();
}
BENCHMARK(CenterLineOfSieve)->Arg(10)->Arg(25)->Unit(benchmark::kMillisecond);

}  // namespace

}  // namespace centerline
