// Changing a selection of 100,000 shapes, as one range and as one group.
#include <benchmark/benchmark.h>

#include "drawing/Drawing.h"
#include "host/IVGDocument.h"

namespace {

constexpr int kShapes = 100'000;

IVGShapeRange ManyShapes() {
  ReplaceDrawing(std::make_unique<Drawing>());
  OpenDrawing().BeginGroup("many");
  const IVGLayer layer(OpenDrawing().ActiveLayer());
  IVGShapeRange shapes;
  for (int i = 0; i < kShapes; ++i) {
    const double x = i % 300 * 10, y = i / 300 * 10;
    shapes.Add(i % 2 ? layer.CreateRectangle(x, y, x + 8, y + 5) : layer.CreateEllipse(x, y, 4));
  }
  OpenDrawing().EndGroup();
  return shapes;
}

template <class Work>
void Measure(benchmark::State& state, const Work& work) {
  const IVGShapeRange shapes = ManyShapes();
  for (auto _ : state) {
    work(shapes);
    state.PauseTiming();
    OpenDrawing().Undo(1);
    state.ResumeTiming();
  }
  ReplaceDrawing(nullptr);
}

void CreateShapes(benchmark::State& state) {
  for (auto _ : state) ManyShapes();
  ReplaceDrawing(nullptr);
}
void MoveShapes(benchmark::State& state) {
  Measure(state, [](const IVGShapeRange& shapes) { shapes.Move(3, 4); });
}
void RotateShapes(benchmark::State& state) {
  Measure(state, [](const IVGShapeRange& shapes) { shapes.Rotate(30); });
}
void RotateGroupOfShapes(benchmark::State& state) {
  const IVGShape group = ManyShapes().Group();
  for (auto _ : state) group.Rotate(30);
  ReplaceDrawing(nullptr);
}
void RotateShapesOneByOne(benchmark::State& state) {
  Measure(state, [](const IVGShapeRange& shapes) {
    OpenDrawing().BeginGroup("one by one");
    for (const IVGShape shape : shapes) shape.Rotate(30);
    OpenDrawing().EndGroup();
  });
}
void BoxOfShapes(benchmark::State& state) {
  const IVGShapeRange shapes = ManyShapes();
  for (auto _ : state) benchmark::DoNotOptimize(shapes.Box());
  ReplaceDrawing(nullptr);
}

BENCHMARK(CreateShapes)->Unit(benchmark::kMillisecond);
BENCHMARK(MoveShapes)->Unit(benchmark::kMillisecond);
BENCHMARK(RotateShapes)->Unit(benchmark::kMillisecond);
BENCHMARK(RotateGroupOfShapes)->Unit(benchmark::kMillisecond);
BENCHMARK(RotateShapesOneByOne)->Unit(benchmark::kMillisecond);
BENCHMARK(BoxOfShapes)->Unit(benchmark::kMillisecond);

}  // namespace
