// Finger joints along long outlines, and changing their size.
#include <benchmark/benchmark.h>

#include <numbers>

#include "boxes/FingerJoint.h"
#include "boxes/FingerSize.h"
#include "boxes/walls/FingerShape.h"

namespace boxes {

namespace {

// One smooth wave of 110 m: quarter circles that bend left and right in turn.
void JointsAlongCurves(benchmark::State& state) {
  TZelkOnePath wave;
  for (int i = 0; i < 1000; ++i) {
    const double turn = (i % 2 == 0 ? 1 : -1) * std::numbers::pi / 2;
    wave.AddSegment(TZelkOneSegment::MakeARC({100.0 * i, 0}, {100.0 * (i + 1), 0}, turn));
  }
  TZelkShapes loaded;
  loaded.AddShapeFromPath(wave);
  for (auto _ : state) {
    benchmark::DoNotOptimize(GenerateFingerJoints(RegroupShapes(loaded, false), {}));
  }
  state.counters["metres"] = wave.Length() / 1000;
}
BENCHMARK(JointsAlongCurves)->Unit(benchmark::kMillisecond);

void ResizeFingers(benchmark::State& state) {
  TZelkShapes panels;
  for (int i = 0; i < 34; ++i) {  // A box has six.
    panels.AddShape(GenerateBox({.width = 600, .height = 400, .depth = 300}).Shape[0]);
  }
  for (auto _ : state) {
    TZelkShapes shapes = PrepareWorkingShapes(panels);
    ChangeFingerSize(shapes, DetectFingerSize(shapes).value(), 4);
    benchmark::DoNotOptimize(shapes);
  }
}
BENCHMARK(ResizeFingers)->Unit(benchmark::kMillisecond);

}  // namespace

}  // namespace boxes
