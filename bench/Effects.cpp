// The large jobs of the effects, each with its undo step in the drawing.
#include <benchmark/benchmark.h>

#include "base/Random.h"
#include "drawing/Drawing.h"
#include "effects/Shadows.h"
#include "effects/circles/DrawCircles.h"
#include "effects/puzzle/Puzzle.h"
#include "host/IVGDocument.h"

namespace effects {

namespace {

// Lines of twenty letters, whose capitals are about 100 mm high.
IVGShape Letters(int count) {
  // The drawing is replaced first, so the letters start on an empty one and the "shapes" counter
  // of Measure holds nothing from an earlier benchmark.
  ReplaceDrawing(std::make_unique<Drawing>());
  IVGShapeRange letters;
  // Whole lines only: 40 gives two lines, 200 gives ten, and a count below 20 gives none.
  for (int line = 0; line < count / 20; ++line) {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    letters.Add(layer.CreateText(0, 160 * line, "BakeryGroceries&Wine", {}, 400));
  }
  return letters.Group();
}

// Only the work is timed. Each pass takes back a single undo step, so the work must leave exactly
// one, or shapes would pile up from pass to pass. The drawing is dropped at the end, so a caller
// has to set up its own before each call.
template <class Work>
void Measure(benchmark::State& state, const Work& work) {
  SeedRandom(1);
  for (auto _ : state) {
    work();
    state.PauseTiming();
    // Counted before the undo, which takes the new shapes away again.
    state.counters["shapes"] = ActiveDocument().ActiveLayer().Shapes().Count();
    ActiveDocument().Undo(1);
    state.ResumeTiming();
  }
  ReplaceDrawing(nullptr);
}

// The type of the settings alone selects the effect, with its default values.
template <class Settings>
void EffectShadow(benchmark::State& state) {
  const IVGShape letters = Letters(static_cast<int>(state.range(0)));
  Measure(state, [&] { CastShadow(letters, Settings{}); });
}
BENCHMARK(EffectShadow<WallShadow>)->Arg(200)->Unit(benchmark::kMillisecond);
BENCHMARK(EffectShadow<FloorShadow>)->Arg(200)->Unit(benchmark::kMillisecond);
BENCHMARK(EffectShadow<Extrusion>)->Arg(40)->Unit(benchmark::kMillisecond);

void EffectBareExtrusion(benchmark::State& state) {
  const IVGShape letters = Letters(40);
  // The same 40 letters as for the full Extrusion, so the difference in time is what relief and
  // band cost.
  Measure(state, [&] { CastShadow(letters, Extrusion{.edge = {.relief = false, .band = false}}); });
}
BENCHMARK(EffectBareExtrusion)->Unit(benchmark::kMillisecond);

void EffectCircles(benchmark::State& state) {
  TZelkShapes discs;
  // Centres 250 apart with a radius of 110 leave gaps of 30 between the discs.
  for (int i = 0; i < 16; ++i) discs.AddShapeCircle({250.0 * i, 0}, 110);
  ReplaceDrawing(std::make_unique<Drawing>());
  Progress unseen;
  Measure(state, [&] {
    // A new filler for each pass, so its setup is part of the time.
    CircleFiller filler(discs);
    DrawCircles(filler, {}, unseen);
  });
}
BENCHMARK(EffectCircles)->Unit(benchmark::kMillisecond);

void EffectPuzzle(benchmark::State& state) {
  const int columns = static_cast<int>(state.range(0)), rows = static_cast<int>(state.range(1));
  // Pieces of 20 by 20: 40 columns and 25 rows make 800 by 500 with 1000 pieces.
  PuzzleSettings puzzle{20.0 * columns, 20.0 * rows, columns, rows};
  puzzle.separate = true;
  ReplaceDrawing(std::make_unique<Drawing>());
  Progress unseen;
  Measure(state, [&] { BuildPuzzle(puzzle, unseen); });
}
BENCHMARK(EffectPuzzle)->Args({40, 25})->Args({256, 256})->Unit(benchmark::kMillisecond);

}  // namespace

}  // namespace effects
