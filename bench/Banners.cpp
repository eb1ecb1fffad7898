// A very large banner with wind holes, and holes in large cast letters.
#include <benchmark/benchmark.h>

#include "bridge/Selection.h"
#include "drawing/binding/HostTest.h"
#include "letters/acrylic/LiquidAcrylic.h"
#include "letters/eyelets/Eyelets.h"

namespace letters {

namespace {

void BannerWithWindHoles(benchmark::State& state) {
  HostTest::NewDocument();
  const IVGShapeRange banner({ActiveDocument().ActiveLayer().CreateRectangle(0, 0, 20050, 5050)});
  Progress unseen;
  for (auto _ : state) {
    // The banner must be bare again for the next pass, so the eyelets are undone within the timed
    // loop and their undoing counts too. One Undo is enough only while the call leaves a single
    // undo step.
    GenerateEyelets(banner, {.wind = {.add = true, .pitch = {200, 200}}}, unseen);
    ActiveDocument().Undo();
  }
}
BENCHMARK(BannerWithWindHoles)->Unit(benchmark::kMillisecond);

void AcrylicHoles(benchmark::State& state) {
  HostTest::NewDocument();
  TZelkShapes word;  // Its capitals are 1 m high.
  AddShapeFromCDR(word, ActiveDocument().ActiveLayer().CreateText(0, 0, "SIGNSANDBANNERSTODAY",
                                                                  "DejaVu Sans", 3900));
  // The text is converted and prepared once, before the clock runs, so the loop times the search
  // for holes alone.
  const TZelkShapes pieces = PrepareAcrylicShapes(word, 0).shapes;
  const AcrylicHoleRows rows{.method = static_cast<HolesMethod>(state.range(0))};
  Progress unseen;
  // Each pass overwrites the counter, so the report shows the holes of one pass and not a sum.
  for (auto _ : state) state.counters["holes"] = AcrylicHolesIn(pieces, rows, unseen)->ShapeCount();
}
BENCHMARK(AcrylicHoles)->ArgName("method")->DenseRange(0, 1)->Unit(benchmark::kMillisecond);

}  // namespace

}  // namespace letters
