// What a sign maker waits for: from "Apply" to the result on the screen, and from "OK" to the
// drawing.
#include <benchmark/benchmark.h>

#include "desk/ToolRun.h"
#include "host/IVGDocument.h"

namespace {

// Times the nesting tool through its window, as the user works it. The letters are drawn as curves
// and selected before the tool opens, and the size of the sheet is typed in last. NestingApply
// keeps one window open and presses "Apply" again and again, while NestingOk times only "OK".
void OpenWindow(ToolRun& run, int letters) {
  constexpr std::string_view kText = "SIGNSANDBANNERSCUTTODAY";
  run.Do([&] {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    for (int i = 0; i < letters; ++i) {
      const std::string letter(1, kText[i % kText.size()]);
      layer.CreateText(i % 25 * 150, i / 25 * 150, letter, "", 240 + i * 37 % 360)
          .ConvertToCurves();
    }
  });
  run.Select("all");
  run.Tool(0);
  run.Set("Media_Width", "3000");
  run.Set("Media_Height", "1500");
}

void NestingApply(benchmark::State& state) {
  ToolRun run;
  OpenWindow(run, static_cast<int>(state.range(0)));
  for (auto _ : state) run.Press("ButtonApply");
  run.Press("ButtonCancel");
}
BENCHMARK(NestingApply)->Arg(100)->Arg(500)->Unit(benchmark::kMillisecond)->UseRealTime();

void NestingOk(benchmark::State& state) {
  ToolRun run;
  OpenWindow(run, static_cast<int>(state.range(0)));
  for (auto _ : state) {
    state.PauseTiming();
    // "OK" should find a finished result, so the nesting is done beforehand with the clock
    // stopped.
    run.Press("ButtonApply");
    state.ResumeTiming();
    run.Press("ButtonOK");
    state.PauseTiming();
    // Opens the tool again, untimed, for the next pass. After the last pass this is the window
    // that "Cancel" closes.
    run.Tool(0);
    state.ResumeTiming();
  }
  run.Press("ButtonCancel");
}
BENCHMARK(NestingOk)->Arg(100)->Arg(500)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
