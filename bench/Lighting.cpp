// A wall of LED modules, and neon and LEDs in a long word.
#include <benchmark/benchmark.h>

#include "bridge/DocumentJob.h"
#include "drawing/binding/HostTest.h"
#include "lighting/led/Layout.h"
#include "lighting/neon/Generation.h"

namespace lighting {

namespace {

// Times the filling of shapes with LEDs and the making of neon tubes. Each benchmark opens a new
// document and selects its shape before the loop: one large rectangle for the modules, a long word
// for the rest. LedModules and NeonTubes write into the document and have to take that back in
// each pass, while LedFills only computes and leaves the document alone.
void SelectWord() {  // Its capitals are 1 m high.
  HostTest::NewDocument();
  const IVGLayer layer = ActiveDocument().ActiveLayer();
  IVGShapeRange({layer.CreateText(0, 0, "SIGNSANDBANNERSTODAY", "DejaVu Sans", 3900)}).Select();
}

void LedModules(benchmark::State& state) {
  HostTest::NewDocument();
  IVGShapeRange({ActiveDocument().ActiveLayer().CreateRectangle(0, 0, 4020, 3020)}).Select();
  TFilterLEDs filter;
  ChooseModule(filter, {.ID = 1, .Width = 30, .Height = 20, .Cn = 3, .Rn = 2});
  const FillSettings fill{.FillDX = 10, .FillDY = 10, .FillMatrixAngle = 10};
  Progress unseen;
  for (auto _ : state) {
    // The selection is read again in each pass, so reading is part of the time, unlike in
    // LedFills.
    TOneLEDArr placed = RunLEDFill(SelectedLetters(), filter, fill, unseen);
    // Colours are set on the placed modules before they are written, as writing takes them from
    // the same list.
    AssignLEDColors(placed, filter, true);
    WriteLEDsToDocument(placed, filter, unseen);
    state.counters["modules"] = placed.size();
    // Without this the modules of all passes would gather in the document and slow the later ones.
    ActiveDocument().Undo();
  }
}
BENCHMARK(LedModules)->Unit(benchmark::kMillisecond);

void LedFills(benchmark::State& state) {
  SelectWord();
  const Letters word = SelectedLetters();
  const FillSettings fill{.FillMethod = static_cast<FillWay>(state.range(0)),
                          .FillDX = 20,
                          .FillDY = 20,
                          .FillRandomMethod = RandomWay::kUniform};
  Progress unseen;
  for (auto _ : state)
    state.counters["LEDs"] = RunLEDFill(word, {.LEDWidth = 5, .LEDHeight = 5}, fill, unseen).size();
}
// The argument is cast to FillWay, so the values 0 to 5 time six fill methods on the same word.
BENCHMARK(LedFills)->ArgName("method")->DenseRange(0, 5)->Unit(benchmark::kMillisecond);

void NeonTubes(benchmark::State& state) {
  SelectWord();
  const TNeonParameters neon{.AutoSeparate = true,
                             .CreateBack = true,
                             .Clearence = 15,
                             .TubeCount = 3,
                             .RoundCorner = true};
  Progress unseen;
  for (auto _ : state) {
    // The job has to be a named object: it then lasts until the end of the pass and encloses the
    // generation, where a temporary would end at once. It is told to take back the tubes, so no
    // Undo call follows.
    const DocumentJob job(UndoName(), {.takeBack = true});
    GenerateNeonTubes(neon, unseen);
  }
}
BENCHMARK(NeonTubes)->Unit(benchmark::kMillisecond);

}  // namespace

}  // namespace lighting
