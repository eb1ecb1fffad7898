// A quote for 2,000 letters, from the start of the tool until its table stands.
#include <benchmark/benchmark.h>

#include "costing/catalog/Catalog.h"
#include "desk/ToolRun.h"
#include "host/IVGDocument.h"

namespace costing {

namespace {

void DrawLetters() {
  constexpr std::string_view kText = "BakeryGroceries&Wine";
  // Each letter is a text shape of its own, 50 to a row and 150 apart.
  for (std::size_t i = 0; i < 2000; ++i) {
    const auto x = static_cast<double>(i % 50 * 150), y = static_cast<double>(i / 50 * 150);
    ActiveDocument().ActiveLayer().CreateText(x, y, kText.substr(i % kText.size(), 1), "", 400);
  }
}

void Quote(benchmark::State& state, int tool) {
  ToolRun run;
  run.Do([] {
    DrawLetters();
    // Saved before any tool starts, with the first service charged by area and timed. This relies
    // on a new TCatalog having at least one service.
    TCatalog catalog;
    catalog.FServices[0].sCalculateAs = ServiceMeasure::kArea;
    catalog.FServices[0].sTakeTime = true;
    catalog.SaveToFile(kCatalogFolder);
  });
  run.Select("all");
  for (auto _ : state) {
    run.Tool(tool);
    state.PauseTiming();
    if (!run.Messages().empty()) state.SkipWithError("The tool has complained.");
    // The next pass starts the tool anew, so its windows are closed first, with the clock stopped.
    run.CloseWindows();
    state.ResumeTiming();
  }
}
// The number is the tool to start; all three quote the same drawing.
BENCHMARK_CAPTURE(Quote, Cost, 4)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(Quote, Time, 5)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(Quote, Volume, 55)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace

}  // namespace costing
